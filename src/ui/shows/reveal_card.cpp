/*
 * Shows revealed cards one at a time at the window's edge. `show_card` sends the present card away
 * and calls `_present`, at once or after a short gap. `_present` places a holder and sets timers
 * on it for the crest, the module and the end, and `_retire` takes it off again. `_holder` is the
 * card on show, `_leaving` what still fades out. A card's timers hang on its holder, so they do
 * not reach the card after it.
 */
#include "ui/shows/reveal_card.h"

#include "scene/tween.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/mastery_crest_fx.h"
#include "ui/effects/module_equip_fx.h"
#include "ui/shows/edge_cards.h"
#include "ui/shows/spell_card_corner.h"
#include "ui/toolkit/fx.h"

namespace qm {

RevealCard::RevealCard(SpellCardCorner& played) : _played(played) {
  name = "RevealCard";
  pointer = Pointer::ignore;
  cover();
  set_layer(LAYER);
  played.presented.connect(*this, [this](bool on_right) {
    // A played card that comes up on the same side takes the place of the revealed one.
    if (_on_right == on_right) _retire(1, true);
  });
}

void RevealCard::show_card(Request request) {
  constexpr double LEAST_PACE = 0.01;
  if (!in_tree()) return;
  request.pace = std::max(request.pace, LEAST_PACE);
  // Read before `_retire`, which empties `_holder`.
  const bool displaces = _holder.alive();
  _retire(request.pace, true);
  if (gap_time <= 0 || !Fx::tweens_on() || (!displaces && !_in_gap)) return _present(request);
  // Only the newest request waits: one that comes during the gap replaces the one before it, which
  // is then never shown. The timer already running serves both.
  _waiting = std::move(request);
  if (std::exchange(_in_gap, true)) return;
  after(gap_time * _waiting->pace, [this] {
    _in_gap = false;
    if (const auto next = std::exchange(_waiting, std::nullopt)) _present(*next);
  });
}

// Does not touch a request that waits out the gap; that card still comes.
void RevealCard::make_way(double pace) { _retire(pace, true); }

void RevealCard::clear() {
  _waiting.reset();
  // The timer that would reset this is stopped below. Left set, it would make later requests wait
  // for a timer that never fires.
  _in_gap = false;
  tasks().stop_all();
  Node::clear();
}

void RevealCard::_present(const Request& request) {
  const double pace = request.pace;
  const Rect screen{{}, size()};
  const Vec2 size = EdgeCards::card_size(screen.size.y);
  _on_right = EdgeCards::on_right_for(screen, request.scene);
  // Steps in beside a played card that already has this side.
  const float inward = _played.occupies(_on_right) ? size.x + GAP : 0;
  // With tweens the card comes without its module, which flies in later and is put on by
  // `_put_on_module`.
  Control& holder =
      adopt(EdgeCards::holder(request.card, size, Fx::tweens_on() ? nullptr : request.module, request.look));
  EdgeCards::light(holder, request.own);
  holder.set_position(EdgeCards::place(screen, size, _on_right, request.scene, inward).position);
  _holder = holder;
  history.push_back(request.card->name);

  if (CardFaceLab* face = ArtMotionHost::shown_face(&holder)) ArtMotionHost::play_on_face(*face, ArtMotionHost::REVEAL);

  // The steps below run on the card's holder and end with it.
  const double crest = MasteryCrestFx::duration_for(request.card, request.look);
  if (!Fx::tweens_on()) {
    _forge_crest(request);
    return holder.after(std::max(STAY * pace, crest), [this, pace] { _retire(pace, false); });
  }
  _slide_in(holder, pace);
  holder.after(IN_TIME * pace, [this, request] { _forge_crest(request); });
  double stay = STAY * pace;
  if (request.module) {
    stay = (IN_TIME + ModuleEquipFx::duration() + MODULE_AFTER) * pace;
    holder.after(IN_TIME * pace, [this, request] { _fly_module(request); });
  }
  // The crest starts only after the slide, so its time is added to that. The longer of the two
  // decides, so that neither is cut off.
  holder.after(std::max(stay, IN_TIME * pace + crest), [this, pace] { _retire(pace, false); });
}

void RevealCard::_forge_crest(const Request& request) {
  _crest = MasteryCrestFx::spawn(*this, request.card, MasteryCrestFx::face_source(*_holder),
                                 {.waits = true, .look = request.look});
}

void RevealCard::_slide_in(Control& holder, double pace) {
  constexpr float SLIDE = 60, SMALL = 0.8f;
  const double time = IN_TIME * pace;
  const Vec2 rest = holder.position();
  Tween& way = tween(holder);
  way.from_to(time * 0.6, alpha_of(holder), 0.0f, 1.0f);
  holder.set_alpha(0);
  if (!Fx::motion_on()) return;
  way.with()
      .from_to(time, position_of(holder), rest + Vec2(_on_right ? SLIDE : -SLIDE, 0), rest)
      .curve(Curve::back_out);
  way.with().from_to(time, zoom_of(holder), {SMALL, SMALL}, {1, 1}).curve(Curve::back_out);
}

void RevealCard::_fly_module(const Request& request) {
  const Rect card = _holder->global_rect();
  ModuleEquipFx::Flight flight;
  flight.host = card;
  flight.side = _on_right ? -1 : 1;  // toward the board
  flight.target = ModuleEquipFx::badge_point(card);
  flight.pace = request.pace;
  flight.on_land = [this, request, onto = _holder] {
    // The card may have been retired or replaced during the flight; then the landing changes
    // nothing.
    if (onto && onto == _holder) _put_on_module(request);
  };
  _module = ModuleEquipFx::play(*this, request.module, flight);
  if (_module) _module->set_layer(1);  // above its card, but below what takes the whole screen
}

void RevealCard::_put_on_module(const Request& request) {
  constexpr float POP = 1.04f;
  Control& holder = *_holder;
  holder.children().back()->free_later();  // the card without its module; the light stays
  holder.adopt(EdgeCards::face(request.card, holder.size(), request.module, request.look));
  if (CardFaceLab* face = ArtMotionHost::shown_face(&holder))
    ArtMotionHost::play_on_face(*face, ArtMotionHost::REVEAL, false);
  tween(holder)
      .to(0.09 * request.pace, zoom_of(holder), Vec2(POP, POP))
      .to(0.16 * request.pace, zoom_of(holder), Vec2(1, 1))
      .curve(Curve::back_out);
}

void RevealCard::_retire(double pace, bool quick) {
  constexpr float RISE = 22, SMALL = 0.94f;
  if (!_holder) return;
  Control& holder = *std::exchange(_holder, nullptr);
  if (_module) _module->free_later();
  if (_crest) _crest->leave();
  if (_leaving) _leaving->free_later();
  // These timers act on `_holder`, which may be the next card by the time they fire.
  holder.tasks().stop_all();
  const double time = FADE_TIME * pace * (quick ? 0.5 : 1);
  _leaving = Fx::tweens_on() ? Fx::shine_fade(holder, *this, time) : nullptr;
  // When the shine has taken over the fading, or flights are off, the holder can go at once.
  // Otherwise it rises and fades by itself, and `_leaving` lets the next call remove it early.
  if (_leaving || !Fx::flights_on()) return holder.free_later();
  _leaving = holder;
  tween(holder)
      .to(time, alpha_of(holder), 0.0f)
      .with()
      .to(time, position_of(holder), holder.position() - Vec2(0, RISE))
      .curve(Curve::quad_in)
      .with()
      .to(time, zoom_of(holder), Vec2(SMALL, SMALL))
      .call([&holder] { holder.free_later(); });
}

}  // namespace qm

// The cards that a playback shows large: played, revealed, reprisals, burnt, and the great ones that take the whole
// screen.

#include "base/platform.h"
#include "base/warm_memory.h"
#include "cardkit/kit_card_view.h"
#include "core/catalogue/card_db.h"
#include "core/texts/effect_text.h"
#include "scene/stage.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/slot_view.h"
#include "ui/cards/art_facts.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_figure.h"
#include "ui/cards/card_immersive.h"
#include "ui/cards/card_view.h"
#include "ui/cards/mastery_crest_fx.h"
#include "ui/effects/card_moment_fx.h"
#include "ui/effects/module_equip_fx.h"
#include "ui/shows/big_card_fx.h"
#include "ui/shows/cinematic_stage.h"
#include "ui/shows/edge_cards.h"
#include "ui/shows/play_takeover.h"
#include "ui/shows/reprisal_reveal.h"
#include "ui/shows/reveal_card.h"
#include "ui/shows/shows.h"
#include "ui/shows/spell_card_corner.h"
#include "ui/shows/spell_scene.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

class CardShows : public CardShowPart {
 public:
  using CardShowPart::CardShowPart;

  void build() override {
    BattleView& screen = _battle.screen;
    _scene = &screen.add<SpellScene>();
    _played = &screen.add<SpellCardCorner>();
    _revealed = &screen.add<RevealCard>(*_played);
    _reprisal = &screen.add<ReprisalReveal>();
    _big = &screen.add<Control>();
    _big->pointer = Pointer::ignore;
    _big->cover();
    _ahead = &screen.add<Control>();
    _ahead->hide();
    _hold_memory();
  }

  void prepare(const Events& events) override {
    _ahead->tasks().stop_all();
    _ahead->clear();
    _great.clear();
    _memory.hand_out();
    if (!no_display()) _ahead->start(_make_ready(events));
  }

  Task<> read() override {
    const double left = _read_at - Stage::get().time();
    if (left > 0) co_await seconds(left);
  }

  Task<> uncover(std::vector<Rect> places) override {
    const auto covers = [&places](const Control* card) {
      return card && std::any_of(places.begin(), places.end(),
                                 [area = Fx::rect_of(*card)](const Rect& place) { return area.overlaps(place); });
    };
    if (!covers(_revealed->current()) && !covers(_played->anchor())) co_return;
    Task<> reading = read();
    co_await reading;
    _make_way();
  }

  Rect shown() const override {
    const Control* card = _played->anchor() ? _played->anchor() : _revealed->current();
    return card ? Fx::rect_of(*card) : Rect();
  }

  void spell(CardRef card, bool own, const Rect& scene, std::function<void(Control&)> shown) override {
    const bool aims = !scene.empty();
    const auto begin = [this, own, aims, shown = std::move(shown)](Control& from) {
      if (aims) _scene->darken(own, _played->on_right(), _battle.pace());
      if (shown) shown(from);
    };
    _give_the_edges(own, 0);
    _played->enqueue({card, own, _battle.pace(), scene, begin, std::nullopt});
  }

  Task<bool> install(CardRef module, bool own, Ref<Control> target) override {
    const Completion<bool> landed;
    const auto place = [target] { return target ? Fx::rect_of(*target) : Rect(); };
    _give_the_edges(own, 0);
    _played->enqueue({module, own, _battle.pace(), target ? _battle.scene_at(*target) : Rect(), nullptr,
                      SpellCardCorner::Fly{place, [landed](bool well) { landed.finish(well); }}});
    co_return co_await landed;
  }

  void revealed(CardRef card, bool own, const Rect& scene, CardRef module) override {
    _give_the_edges(own, module ? RevealCard::IN_TIME + ModuleEquipFx::duration() : 0);
    std::optional<Look> look;  // the rival's cards wear what the rival has chosen
    if (!own && _battle.session) look = _battle.session->look_for(1 - _battle.local, card);
    _revealed->show_card({card, own, _battle.pace(), scene, module, look});
  }

  void mastery(CardRef card, Control& on) override {
    const CardFaceLab* face = ArtMotionHost::shown_face(&on);
    const auto where = [this, slot = Ref<SlotView>(dynamic_cast<SlotView*>(&on)),
                        flat = MasteryCrestFx::face_source(on)] {
      TablePart& table = *_battle.extras().table;
      return slot && table.is_attached() ? table.element_quad(*slot, MasteryCrestFx::ELEMENT) : flat();
    };
    MasteryCrestFx* crest = MasteryCrestFx::spawn(_battle.screen, card, where,
                                                  {.waits = true, .look = face ? face->options().look : std::nullopt});
    if (crest) crest->set_layer(Fx::OVER_CHROME_Z);
  }

  Task<> reprisal(CardRef card, const std::string& title, Vec2 from) override {
    return _reprisal->play(card, title, from, TurnPlayback::token("motion.reprisal.delay"), _battle.pace());
  }

  bool big(const BigCard& show) override {
    return BigCardFx::play(*_big,
                           {show.card, show.from, show.delay, _battle.pace(), show.shown, show.burning, show.gone});
  }

  // Neither starts while the other one runs.
  void full_screen(std::string_view preset, CardRef card, std::string_view moment, Control* target) override {
    BattleView& screen = _battle.screen;
    if (preset == "takeover" && !CinematicStage::shows(screen)) PlayTakeover::play(screen, card, _battle.pace());
    if (preset == "cinematic" && !PlayTakeover::shows(screen))
      CinematicStage::play(screen, card, {_battle.pace(), CardImmersive::scene_for, target});
  }

  void clear(End end) override {
    MasteryCrestFx::clear_in(_battle.screen);
    if (end == End::over) {
      _ahead->tasks().stop_all();
      _ahead->clear();
      _great.clear();
      _hold_memory();  // for the next turn, while the player plans
      _big->clear();
      PlayTakeover::dismiss(_battle.screen);
      CinematicStage::dismiss(_battle.screen);
    }
    _read_at = 0;
    _scene->clear();
    _revealed->clear();
    _reprisal->clear();
    _played->clear();
  }

 private:
  void _hold_memory() {
    constexpr size_t PICTURES_OF_A_TURN = size_t{64} << 20;
    if (!no_display()) _ahead->start(_memory.set_aside(PICTURES_OF_A_TURN));
  }

  // Only the current card stands beside the board. The player needs less time for their own.
  void _give_the_edges(bool own, double least) {
    constexpr double OWN = 0.8, RIVAL = 1.3;
    _make_way();
    _read_at = Stage::get().time() + std::max(own ? OWN : RIVAL, least) * _battle.pace();
  }

  void _make_way() {
    _played->make_way(_battle.pace());
    _revealed->make_way(_battle.pace());
  }

  // Reads pictures in steps and composes faces, which costs a frame each, before they are seen, in the order in which
  // the turn needs them.
  Task<> _make_ready(Events events) {
    co_await next_frame();  // the first one of a turn has enough to do
    for (const Event& event : events) {
      std::string preset;
      if (event.card) preset = CardMomentFx::value_for(event.card, text_of(event.kind)).preset;
      if (contains(CardMomentFx::FULL_SCREEN, preset)) {
        Task<std::vector<TextureRef>> reading = CardFigure::read_great(event.card);
        const std::vector<TextureRef> pictures = co_await reading;
        _great.insert(_great.end(), pictures.begin(), pictures.end());
      }
      if (preset == "cinematic") {
        Task<> measuring = ArtFacts::read_ahead(event.card);
        co_await measuring;
      }
      for (std::unique_ptr<Control>& face : _faces_of(event)) {
        const Control& ready = *_ahead->adopt(std::move(face)).as_control();
        co_await next_frame();
        for (KitCardView* view : ready.all<KitCardView>()) {
          while (!view->prepare_pictures(Texture::Pace::in_steps)) co_await next_frame();
          for (const TextureRef& layer : _moving_layers(view->card()))
            while (!layer->prepare(Texture::Pace::in_steps)) co_await next_frame();
          view->prepare();
          co_await next_frame();
        }
      }
    }
  }

  // Moving art is drawn from its layers, not as a part of the face.
  static std::vector<TextureRef> _moving_layers(KitCard& card) {
    std::vector<TextureRef> layers;
    if (ArtMotion::read(card.art_motion()).empty()) return layers;
    for (size_t i = 0; i < card.layers().size(); ++i)
      if (const TextureRef picture = card.layer_picture(i)) layers.push_back(picture);
    return layers;
  }

  // The cards that an event will show, in their sizes
  std::vector<std::unique_ptr<Control>> _faces_of(const Event& event) const {
    const float height = _battle.screen.size().y;
    std::vector<std::unique_ptr<Control>> faces;
    const auto add = [&faces](CardRef card, Vec2 size, CardRef module = nullptr) {
      faces.push_back(EdgeCards::face(card, size, module));
    };
    if (event.kind == EventKind::fatigue)
      add(FatigueCard::card_def(event.number("amount")), BigCardFx::card_size(height));
    else if (event.kind == EventKind::discard && event.snap && !event.snap->players[event.player].graveyard.empty())
      add(event.snap->players[event.player].graveyard.back(), BigCardFx::card_size(height));
    if (!event.card) return faces;
    if (event.kind == EventKind::reprisal) add(event.card, ReprisalReveal::card_size(height));
    const Vec2 size = EdgeCards::card_size(height);
    if (event.kind == EventKind::spell || event.kind == EventKind::install || event.kind == EventKind::order_reveal)
      add(event.card, size);
    if (const std::string module = event.word("equipment"); event.kind == EventKind::order_reveal && !module.empty()) {
      faces.push_back(ModuleEquipFx::card_holder(CardDB::equipment_named(module), size * ModuleEquipFx::SIDE_SCALE));
      add(event.card, size, CardDB::equipment_named(module));
    }
    if (CardMomentFx::value_for(event.card, text_of(event.kind)).preset == "takeover" &&
        !CardFigure(event.card).has_art())
      add(event.card, CardView::SIZE * (PlayTakeover::CARD_SCALE * EdgeCards::zoom()));
    return faces;
  }

  WarmMemory _memory;
  double _read_at = 0;  // game time
  std::vector<TextureRef> _great;
  SpellScene* _scene = nullptr;
  SpellCardCorner* _played = nullptr;
  RevealCard* _revealed = nullptr;
  ReprisalReveal* _reprisal = nullptr;
  Control *_big = nullptr, *_ahead = nullptr;
};

}  // namespace

std::unique_ptr<CardShowPart> make_cards(Battle& battle) { return std::make_unique<CardShows>(battle); }

}  // namespace qm

// The cards that a playback shows large: played, revealed, in answer to a lost life, burnt, and the great ones that
// take the whole screen.

#include "base/platform.h"
#include "base/text.h"
#include "cardkit/kit_card_view.h"
#include "scene/stage.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/turn_playback.h"
#include "ui/cards/card_figure.h"
#include "ui/cards/card_skins.h"
#include "ui/effects/card_moment_fx.h"
#include "ui/effects/module_equip_fx.h"
#include "ui/extras/big_card_fx.h"
#include "ui/extras/cinematic_stage.h"
#include "ui/extras/edge_cards.h"
#include "ui/extras/extras.h"
#include "ui/extras/play_takeover.h"
#include "ui/extras/reprisal_reveal.h"
#include "ui/extras/reveal_card.h"
#include "ui/extras/spell_card_corner.h"
#include "ui/extras/spell_scene.h"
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
  }

  void prepare(const Events& events) override {
    std::vector<CardRef> cards, great;
    for (const Event& event : events) {
      if (!event.card) continue;
      if (contains(SHOWN_LARGE, event.kind) && !contains(cards, event.card)) cards.push_back(event.card);
      if (CardMomentFx::value_for(event.card, event.kind).preset == "cinematic") great.push_back(event.card);
    }
    CardSkins::warm_art(_battle.screen, cards);
    _ahead->tasks().stop_all();
    _ahead->clear();
    if (!no_display()) _ahead->start(_make_ready(std::move(cards), std::move(great)));
  }

  Task<> read() override {
    const double left = _read_at - Stage::get().time();
    if (left > 0) co_await seconds(left);
  }

  void spell(CardRef card, bool own, std::optional<float> target_x, std::function<void(Control&)> shown) override {
    const bool aims = target_x.has_value();
    const auto begin = [this, own, aims, shown = std::move(shown)](Control& from) {
      if (aims) _scene->darken(own, _played->on_right(), _battle.pace());
      if (shown) shown(from);
    };
    _give_the_edges(own, 0);
    _played->enqueue({card, own, _battle.pace(), target_x, begin, std::nullopt});
  }

  Task<bool> install(CardRef module, bool own, Ref<Control> target) override {
    const Completion<bool> landed;
    const auto place = [target] { return target ? Fx::rect_of(*target) : Rect(); };
    std::optional<float> x;
    if (target) x = place().center().x;
    _give_the_edges(own, 0);
    _played->enqueue({module, own, _battle.pace(), x, nullptr,
                      SpellCardCorner::Fly{place, [landed](bool well) { landed.finish(well); }}});
    co_return co_await landed;
  }

  void revealed(CardRef card, bool own, std::optional<float> target_x, CardRef module) override {
    _give_the_edges(own, module ? RevealCard::IN_TIME + ModuleEquipFx::duration() : 0);
    _revealed->show_card({card, own, _battle.pace(), target_x, module});
  }

  Task<> reprisal(CardRef card, const std::string& title, Vec2 from) override {
    return _reprisal->play(card, title, from, TurnPlayback::token("motion.reprisal.delay"), _battle.pace());
  }

  bool big(const BigCard& show) override {
    return BigCardFx::play(*_big,
                           {show.card, show.from, show.delay, _battle.pace(), show.shown, show.burning, show.gone});
  }

  // Either gives way to the other one that runs.
  void full_screen(std::string_view preset, CardRef card, std::string_view moment, Control* target) override {
    BattleView& screen = _battle.screen;
    if (preset == "takeover" && !CinematicStage::shows(screen)) PlayTakeover::play(screen, card, _battle.pace());
    if (preset == "cinematic" && !PlayTakeover::shows(screen))
      CinematicStage::play(screen, card, {_battle.pace(), nullptr, target});
  }

  void clear(End end) override {
    if (end == End::over) {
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
  static constexpr std::array<std::string_view, 4> SHOWN_LARGE = {"spell", "install", "order_reveal", "reprisal"};

  // Only the card of what happens now stands beside the board. The player knows the own ones.
  void _give_the_edges(bool own, double least) {
    constexpr double OWN = 0.8, RIVAL = 1.3;
    const double pace = _battle.pace();
    _played->make_way(pace);
    _revealed->make_way(pace);
    _read_at = Stage::get().time() + std::max(own ? OWN : RIVAL, least) * pace;
  }

  // A face of a new size costs a whole frame, and so does a picture as large as the window: each gets one before it is
  // seen. Those pictures stay until the next turn.
  Task<> _make_ready(std::vector<CardRef> cards, std::vector<CardRef> great) {
    for (CardRef card : great)
      for (const auto layer : {CardFigure::Layer::figure, CardFigure::Layer::ground}) {
        _ahead->add<CardFigure>(card, layer, CardFigure::Detail::great).prepare();
        co_await next_frame();
      }
    const Vec2 size = EdgeCards::card_size(_battle.screen.size().y);
    for (CardRef card : cards) {
      Control& face = _ahead->adopt(EdgeCards::face(card, size));
      co_await next_frame();
      for (KitCardView* view : face.all<KitCardView>()) view->prepare();
      face.free_later();
      co_await next_frame();
    }
  }

  double _read_at = 0;  // game time
  SpellScene* _scene = nullptr;
  SpellCardCorner* _played = nullptr;
  RevealCard* _revealed = nullptr;
  ReprisalReveal* _reprisal = nullptr;
  Control *_big = nullptr, *_ahead = nullptr;
};

}  // namespace

std::unique_ptr<CardShowPart> make_cards(Battle& battle) { return std::make_unique<CardShows>(battle); }

}  // namespace qm

// A match and a row of lists over the player's hand: choosing an entry plays it, at any speed and with reduced effects.

#include "app/pages.h"
#include "base/json.h"
#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/presentation/keyword_looks.h"
#include "core/presentation/presentation_events.h"
#include "net/played_match.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/event_effects.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/slot_view.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

CardRef desk_card(std::string_view name) { return CardDB::card_named(name); }

class Desk : public Panel {
 public:
  explicit Desk(BattleView& screen) : _screen(screen), _battle(screen.battle()) {
    constexpr int ABOVE_ALL = 60;
    set_layer(ABOVE_ALL);
    set_anchors(0, 1, 1, 1);
    set_grow(Grow::end, Grow::begin);
    _row = &add<Margin>(Sides(12)).add<Flow>(12.0f, 12.0f);
    _add_lists();
    _add_button(
        [] { return std::string("speed: ") + std::string(TurnPlayback::SPEEDS[TurnPlayback::speed_index].name_key); },
        [this] { _battle.playback().cycle_speed(); });
    _add_button([] { return std::string(Fx::is_reduced() ? "reduced effects" : "full effects"); },
                [] { Fx::set_reduced(!Fx::is_reduced(), false); });
  }

 private:
  template <class Names>
  void _add_list(const char* title, const Names& names, std::function<void(const std::string&)> play) {
    auto& list = _row->add<DropDown>();
    list.set_minimum({210, 44});
    list.set_text(title);
    for (const auto& name : names) list.add_entry(std::string(name), std::string(name));
    list.on_selected.connect([&list, play = std::move(play)](int) { play(list.value()); });
  }
  void _add_button(std::string (*text)(), std::function<void()> change) {
    Button& button = _row->adopt(UITheme::button(text(), UITheme::BUTTON_SECONDARY));
    button.set_minimum({210, 44});
    button.on_pressed.connect([&button, text, change = std::move(change)] {
      change();
      button.set_text(text());
    });
  }

  void _add_lists() {
    _add_list("Event", PresentationEvents::KINDS, [this](const std::string& kind) { _play(_event(kind)); });
    std::vector<std::string> moments, looks;
    for (const CardMoments::Option& option : CardMoments::OPTIONS)
      for (std::string_view preset : option.presets)
        if (!preset.empty()) moments.push_back(std::string(option.kind) + " " + std::string(preset));
    for (const KeywordLook& look : KeywordLooks::all()) looks.push_back(look.id);
    _add_list("Moment", moments, [this](const std::string& moment) { _play_moment(moment); });
    _add_list("Spell effect", PresentationEvents::VFX, [this](const std::string& effect) {
      _battle.extras().spells->play(effect, _slot(), UITheme::HIGHLIGHT);
    });
    _add_list("Keyword look", looks, [this](const std::string& look) { _play_look(look); });
    _add_list("Finish", CardSkins::PRESET_FINISHES, [this](const std::string& finish) { _show_finish(finish); });
  }

  int _place() const {
    int slot = 0;
    while (!_battle.state()->living_at(1, slot)) ++slot;
    return slot;
  }
  SlotView& _slot() const { return *_battle.slot_view(1, _place()); }

  // An event with all fields that any kind may need
  Event _event(const std::string& kind) const {
    const int slot = _place();
    Event event(word_of(kind, EventKind::none), kind, 1, slot);
    event.card = kind == "spell"      ? desk_card("Trial by Steel")
                 : kind == "install"  ? desk_card("Iron Plate")
                 : kind == "reprisal" ? Characters::reprisal_cards().front()
                                      : desk_card("Storm Titan");
    event.snap = _battle.session->snapshot();
    event.add("amount", 3).add("from_player", 0).add("from_slot", -1).add("to_player", 1).add("to_slot", slot);
    event.add("life", 0).add("color", "red").add("reason", "gain").add("counter", "charge").add("threshold", 3);
    event.add("progress", Json::array({0, 1}));
    return event;
  }

  void _play(Event event) {
    constexpr double SEEN = 2;  // seconds until everything is cleared away
    if (!_battle.busy()) _screen.start(_battle.flow().preview({std::move(event)}, SEEN));
  }

  void _play_moment(const std::string& chosen) {
    const std::vector<std::string> words = split(chosen, " ");
    const std::string& preset = words.back();
    SlotView& view = _slot();
    const double pace = _battle.pace();
    if (contains(CardMomentFx::FULL_SCREEN, preset))
      return _battle.extras().cards->full_screen(preset, desk_card("Storm Titan"), words.front(), &view);
    if (words.front() == "land") view.pop_in(pace, preset);
    if (words.front() == "attack") view.lunge(view.global_rect().center() + Vec2(0, 300), pace, true, preset);
    view.play_moment({CardMomentFx::preset_sequence(preset)}, pace);
    _battle.effects().moment_extras(preset, view);
  }

  // Shows the look on a unit that has the keyword.
  void _play_look(const std::string& look) {
    SlotView& view = _slot();
    if (view.play_gain(look, KeywordLooks::GAIN_MOMENT)) return;
    for (CardRef def : CardDB::load_cards()) {
      if (!def->is_unit() || !contains(def->keywords, word_of(look, Keyword::none))) continue;
      SlotShow show;
      show.unit = BattleUnit::make(def, 1, _place(), _battle.layout);
      view.render(show);
      break;
    }
    const std::string id = look;
    view.keyword_acts({id});
  }

  void _show_finish(const std::string& finish) {
    constexpr float LARGE = 2.6f;
    constexpr double SEEN = 3;
    auto made = CardView::ghost_of(desk_card("Storm Titan"), {.look = Look{finish}});
    CardView& shown = _screen.adopt(std::move(made));
    shown.set_layer(layer());
    shown.set_scale({LARGE, LARGE});
    shown.set_position((_screen.size() - CardView::SIZE * LARGE) / 2);
    shown.after(SEEN, [&shown] { shown.free_later(); });
  }

  BattleView& _screen;
  Battle& _battle;
  Flow* _row;
};

std::unique_ptr<Control> make_spectacle_page() {
  NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{.with_orders = false}.play()});
  auto screen = std::make_unique<BattleView>();
  screen->after(0.3, [view = screen.get()] { view->add<Desk>(*view); });
  return screen;
}

const AddPages SPECTACLE_DESK_PAGES{
    {"spectacle", "every event, moment, spell effect, keyword look and finish at a press", make_spectacle_page, 2},
};

}  // namespace
}  // namespace qm

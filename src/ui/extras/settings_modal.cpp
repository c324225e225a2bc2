#include "ui/extras/settings_modal.h"

#include "core/i18n.h"
#include "platform/telemetry.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/game_over.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/cards/art_variant.h"
#include "ui/extras/extras.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

// ----- The dialog

Button& SettingsModal::_row(std::string_view node, std::string_view variant) {
  constexpr float HEIGHT = 52, TEXT = 20;
  Button& row = content->adopt(UITheme::button("", variant));
  row.name = node;
  row.set_minimum({0, HEIGHT});
  row.override_font_size("font_size", TEXT);
  return row;
}

Button& SettingsModal::_setting(std::string_view node, std::string (*text)(), void (*change)()) {
  Button& row = _row(node);
  row.set_text(text());
  row.on_pressed.connect([&row, text, change] {
    change();
    row.set_text(text());
  });
  return row;
}

SettingsModal::SettingsModal() : Modal({.least = {WIDTH, 0}, .gap = 10, .cancel = Cancel::first}) {
  name = "SettingsModal";
  add_head(tr("settings.title"), 28);
  speed_button = &_row("Speed");
  fx_button = &_row("Effects");
  fx_button->tooltip = tr("menu.reduced_effects_turn_off_screen");
  sound_button = &_setting("Sound", Sfx::level_text, Sfx::cycle_level);
  art_button = &_setting(
      "Art", [] { return tr(ArtVariant::label_key(ArtVariant::current())); }, [] { ArtVariant::cycle(); });
  glossary_button = &_row("Glossary");
  glossary_button->set_text(tr("common.glossary"));
  history_button = &_row("History");
  history_button->set_text(tr("history.title"));
  history_button->on_pressed.connect([this] { history_requested.emit(); });
  hints_button = &_setting("Hints", InputHub::hints_button_text, InputHub::cycle_hints_mode);
  usage_button = &_setting(
      "Usage", [] { return tr(Telemetry::usage_choice() == "yes" ? "settings.usage_on" : "settings.usage_off"); },
      [] { Telemetry::set_usage(Telemetry::usage_choice() != "yes"); });
  errors_button = &_setting(
      "Errors", [] { return tr(Telemetry::errors_on() ? "settings.errors_on" : "settings.errors_off"); },
      [] { Telemetry::set_errors(!Telemetry::errors_on()); });
  content->add<Separator>();
  menu_button = &_row("Menu");
  menu_button->set_text(tr("battle.back_menu"));
  forfeit_button = &_row("Forfeit", UITheme::BUTTON_DANGER);
  forfeit_button->set_text(tr("battle.forfeit"));
}

// ----- In the match

namespace {

class SettingsInMatch : public SettingsPart {
 public:
  using SettingsPart::SettingsPart;

  void build() override {
    _modal = &_battle.screen.add<SettingsModal>();
    _modal->speed_button->on_pressed.connect([this] { _battle.playback().cycle_speed(); });
    _modal->fx_button->on_pressed.connect([this] {
      Fx::set_reduced(!Fx::is_reduced());
      _battle.ui.board->set_motion(Fx::motion_on());
      refresh();
    });
    _leads_away(_modal->glossary_button->on_pressed, [this] { _battle.extras().detail->open_glossary(); });
    _leads_away(_modal->history_requested, [this] { _battle.log().open_history(); });
    _leads_away(_modal->menu_button->on_pressed, [this] { _battle.game_over().confirm_leave(); });
    _leads_away(_modal->forfeit_button->on_pressed, [this] { _battle.game_over().confirm_leave(true); });
    refresh();
  }
  void open() override {
    _modal->history_button->set_visible(_battle.extras().history->modal());
    _modal->open_view();
  }
  bool is_open() const override { return _modal->is_open(); }
  Control* modal() override { return _modal; }
  void refresh() override {
    if (!_modal) return;
    _modal->speed_button->set_text(tr("battle.speed_s", tr(TurnPlayback::SPEEDS[TurnPlayback::speed_index].name_key)));
    _modal->fx_button->set_text(tr("menu.effects_s", tr(Fx::is_reduced() ? "menu.reduced" : "menu.full")));
  }

 private:
  void _leads_away(Signal<>& pressed, std::function<void()> to) {
    pressed.connect([this, to = std::move(to)] {
      _modal->close_view();
      to();
    });
  }
  SettingsModal* _modal = nullptr;
};

}  // namespace

std::unique_ptr<SettingsPart> make_settings(Battle& battle) { return std::make_unique<SettingsInMatch>(battle); }

}  // namespace qm

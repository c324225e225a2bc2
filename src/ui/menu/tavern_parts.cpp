#include "ui/menu/tavern_parts.h"

#include <algorithm>

#include "base/json.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/menu/flying_spark.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_table.h"
#include "ui/menu/tavern_modes.h"
#include "ui/scenery/lamp_glow.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

bool TavernParts::is_upright() { return Stage::get().size().y > Stage::get().size().x; }

bool TavernParts::is_small() { return TouchKit::is_phone() || is_upright(); }

Label& TavernParts::add_label(Node& parent, std::string text, float size, Color color, float outline, int weight) {
  if (is_small()) size = std::max(size, PHONE_TEXT);
  Label& label = parent.adopt(UITheme::text_label(std::move(text), size, color, weight));
  label.pointer = Pointer::ignore;
  label.override_color("outline_color", {0, 0, 0, 0.75f});
  label.override_number("outline_size", outline);
  label.set_mark(TouchHub::FONT_SCALED, true);
  return label;
}

Panel& TavernParts::add_panel(Node& parent, const char* name, std::string_view look, const Sides& margins) {
  auto& panel = parent.add<Panel>(PanelArt::style("modal", look, "normal", margins));
  panel.name = name;
  return panel;
}

void TavernParts::lead_to(std::string_view entry, Panel& plate, MainMenu& menu) {
  Control& face = plate.add<Control>();  // for the pointer only; keys use the entry itself
  face.cursor = Cursor::hand;
  face.on_input.connect([&menu, entry = std::string(entry)](InputEvent& event) {
    if (event.type != InputEvent::Type::mouse_button || event.button != MouseButton::left || !event.pressed) return;
    event.take();
    menu.entry(entry)->press();
  });
}

Column& TavernParts::add_lines(Node& parent, float gap) {
  auto& lines = parent.add<Column>(gap);
  lines.pointer = Pointer::ignore;
  lines.set_align(Align::center);
  return lines;
}

PictureBox& TavernParts::add_shade(Node& parent, bool vertical, bool from_end, float strength) {
  constexpr Color NIGHT{0.02f, 0.025f, 0.05f};
  const float first = from_end ? 0 : strength, last = from_end ? strength : 0;
  auto& shade =
      parent.add<PictureBox>(linear_gradient({{0, NIGHT.with_alpha(first)}, {1, NIGHT.with_alpha(last)}}, vertical),
                             PictureBox::Mode::stretch);
  shade.pointer = Pointer::ignore;
  return shade;
}

// ---- Entries ----

void TavernParts::dress_plaque(Button& button, const std::string& line, bool primary, Vec2 size) {
  constexpr size_t LONG_TITLE = 14;
  UIMotion::attach(button);
  UITheme::style_button(button, primary ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_SECONDARY);
  for (const char* color : {"font_color", "font_hover_color", "font_pressed_color", "font_hover_pressed_color",
                            "font_focus_color", "font_disabled_color", "outline_color"})
    button.override_color(color, {0, 0, 0, 0});  // the plaque has labels of its own
  button.set_minimum(size);
  button.set_mark(TouchHub::FONT_SCALED, true);
  if (Node* old = button.child("Plaque")) old->free_later();

  const bool phone = is_small();  // phones have larger text
  auto& row = button.add<Row>(phone ? 10.0f : 14.0f);
  row.name = "Plaque";
  row.pointer = Pointer::ignore;
  row.cover(phone ? Sides{18, 0, 8, 0} : Sides{22, 0, 14, 0});
  auto& emblem =
      row.add<MenuTable::Emblem>(button.name, primary ? Color(0.22f, 0.13f, 0.02f) : Color(0.98f, 0.83f, 0.48f));
  emblem.set_minimum({52, 52});
  emblem.fit(Fit::fill, Fit::center);
  Column& lines = add_lines(row, -2);
  lines.expand(true, false);
  const Color ink = primary ? INK : Color(0.98f, 0.95f, 0.86f);
  const float letters = length(button.text()) >= LONG_TITLE ? 23 : is_upright() ? 36 : 28;
  add_label(lines, upper(button.text()), letters, ink, primary ? 0 : 5, BOLD).set_clip_text(true);
  if (line.empty()) return;
  add_label(lines, line, 18, primary ? ink.darkened(0.1f) : UITheme::MUTED, primary ? 0 : 3).set_clip_text(true);
}

std::string TavernParts::line_of(std::string_view entry) {
  if (entry == "PlayButton") return tr("menu.tavern_play");
  if (entry == "ShopButton") return tr("menu.tavern_shop");
  if (entry == "GlossaryButton") return tr("menu.tavern_glossary");
  const auto today = static_cast<int>(missions_of_today().size());
  return entry == "MissionsButton" && today > 0 ? tr("menu.tavern_missions_n", today) : "";
}

void TavernParts::tell_missions(MainMenu& menu) {
  Button* plaque = menu.entry("MissionsButton");
  if (plaque) dress_plaque(*plaque, line_of(plaque->name), false, plaque->custom_minimum());
}

std::vector<Json> TavernParts::missions_of_today() {
  std::vector<Json> found;
  for (const Json& mission : get_list(Economy::missions, "missions"))
    if (get_text(mission, "distribution") == "DAILY" && get_text(mission, "state") != "CLAIMED")
      found.push_back(mission);
  return found;
}

// ---- The Battle button ----

BattleButton::BattleButton(MainMenu& menu, float title_size, float mode_size) : _menu(menu) {
  name = "TavernBattle";
  UITheme::style_button(*this, UITheme::BUTTON_PRIMARY);
  UIMotion::attach(*this);
  on_pressed.connect([this] { _menu.modes_menu->launch(); });
  Column& lines = TavernParts::add_lines(*this, -6);
  lines.cover();
  const auto add_line = [&](const char* own_name, const std::string& text, float size, int weight) {
    Label& label = TavernParts::add_label(lines, text, size, TavernParts::INK, 0, weight);
    label.name = own_name;
    label.set_align(Align::center);
    label.set_clip_text(true);
    return &label;
  };
  add_line("TavernBattleTitle", tr("menu.tavern_battle"), title_size, TavernParts::BOLD);
  Label* mode =
      add_line("TavernBattleMode", TavernModes::title_of(_menu.modes_menu->selected()), mode_size, TavernParts::MEDIUM);
  _menu.modes_menu->mode_chosen.connect([this, mode](const std::string& id) {
    mode->set_text(TavernModes::title_of(id));
    _point_here(*_menu.modes_menu->row(id));
  });
}

// The list only selects a mode, this button starts it. A spark flies over from the list, then the button stays lit. It
// also takes the focus from the list.
void BattleButton::_point_here(const Control& chosen) {
  if (!_menu.modes_menu->visible()) next_frame_call([this] { FocusKit::grab(this); });
  FlyingSpark::fly(_menu, chosen.global_rect().center(), global_rect().center(), [this] { _light(); });
}

void BattleButton::_light() {
  constexpr Vec2 LARGE{1.06f, 1.06f}, PLAIN{1, 1};
  constexpr Color LIT{1.5f, 1.5f, 1.5f}, UNLIT{1, 1, 1};
  light_up(*this);
  if (!UIMotion::enabled()) return;
  tween(*this).to(0.15, zoom_of(*this), LARGE).to(0.4, zoom_of(*this), PLAIN).curve(Curve::cubic_out);
  Tween& light = tween(*this).to(0.15, tint_of(*this), LIT).to(0.4, tint_of(*this), UNLIT);
  for (int again = 0; again < 2; ++again)  // softer, for players who look over late
    light.to(0.5, tint_of(*this), LIT.mixed(UNLIT, 0.6f))
        .curve(Curve::sine_in_out)
        .to(0.5, tint_of(*this), UNLIT)
        .curve(Curve::sine_in_out);
}

}  // namespace qm

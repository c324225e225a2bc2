/*
 * Shows the loadout of the active deck on three buttons and reads it afresh from the deck store at
 * each refresh(). The constructor makes the buttons without text and fills them through refresh(),
 * which runs again whenever the picker in the dialog reports a change. Whoever changes the active
 * deck or its equipment elsewhere has to call refresh() too.
 */
#include "ui/menu/menu_loadout.h"

#include "core/i18n.h"
#include "ui/choices/loadout_picker.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

MenuLoadout& MenuLoadout::add_to(Control& menu, Node& parent, std::function<void()> open_editor) {
  return parent.add<MenuLoadout>(menu, std::move(open_editor));
}

MenuLoadout::MenuLoadout(Control& menu, std::function<void()> open_editor) : Flow(10, 8) {
  name = NAME;
  set_align(Align::center);
  picker = &menu.add<LoadoutDialog>();
  picker->picker->changed.connect(*this, [this] { refresh(); });
  const auto add_button = [this](std::function<void()> pressed) {
    Button& button = adopt(UITheme::button("", UITheme::BUTTON_GHOST, std::move(pressed)));
    button.set_minimum({0, TouchKit::scaled(44)});
    button.override_font_size("font_size", TouchKit::readable(TouchKit::scaled_whole(17)));
    button.set_mark(TouchHub::FONT_SCALED, true);
    return &button;
  };
  character_button = add_button([this] { open_picker(); });
  reprisal_button = add_button([this] { open_picker(); });
  // The callback is moved away here, so it can't be used further down.
  modules_button = add_button(std::move(open_editor));
  modules_button->tooltip = tr("menu.loadout_modules_tip");
  refresh();
}

void MenuLoadout::refresh() {
  const DeckData data = DeckStore::load_data();
  const Loadout loadout = DeckStore::loadout_of(data, data.active);
  const Character* character = Characters::character(loadout.character);
  // Only the first reprisal is shown. Without one, no_card() stands in, so that the lines below
  // can read its name and `raw` without a check for null.
  const CardRef reprisal = loadout.reprisals.empty() ? no_card() : Characters::reprisal(loadout.reprisals.front());
  const auto name_or_dash = [](bool known, const std::string& english) {
    return known ? I18n::card_name(english) : std::string("-");
  };
  // The character may be null when its id is unknown; the button then shows a dash.
  character_button->set_text(tr("menu.loadout_character_s", name_or_dash(character, character ? character->name : "")));
  character_button->tooltip = Characters::lives_text(Characters::lives_of(loadout.character));
  reprisal_button->set_text(tr("menu.loadout_reprisal_s", name_or_dash(!reprisal->empty(), reprisal->name)));
  reprisal_button->tooltip = reprisal->raw ? I18n::card_text(*reprisal->raw) : "";
  // The equipment of a preset deck is part of the deck and not counted.
  const size_t modules = DeckStore::is_preset(data.active) ? 0 : DeckStore::equipment_of(data, data.active).size();
  modules_button->set_text(tr("menu.loadout_modules_n", static_cast<int>(modules)));
}

// The active deck is looked up at the press, as it may have changed since the last refresh.
void MenuLoadout::open_picker() { picker->open(DeckStore::load_data().active); }

}  // namespace qm

/*
 * Builds a button for each known board and keeps the marks in step with the stored choice. A press
 * goes to choose, which saves the id, reads the saved board back and marks its entry before it
 * tells listeners, so they find storage and picker already agreeing. Code that changed the stored
 * board elsewhere calls show_choice to catch up.
 */
#include "ui/choices/board_picker.h"

#include "core/battle/board_layout.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "ui/choices/board_schematic.h"
#include "ui/detail/picker_parts.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

BoardPicker::BoardPicker() : Column(10) {
  name = "BoardPicker";
  for (const std::string& id : BoardLayout::all_ids()) _entries[id] = _build_entry(id);
  show_choice();
}

BoardPicker::Entry BoardPicker::_build_entry(const std::string& id) {
  constexpr float DRAWING_ZOOM = 1.2f;
  Button& button = adopt(choice_button());
  button.name = "Board_" + id;
  // The handler keeps its own copy of the id, because the one passed in need not outlive the
  // constructor's loop.
  button.on_pressed.connect([this, id] { choose(id); });
  auto& row = button.add<Row>(18.0f);
  row.add<BoardSchematic>(BoardLayout::get_layout(id), DRAWING_ZOOM).fit(Fit::begin, Fit::center);
  auto& texts = row.add<Column>(0.0f);
  texts.expand(true, false);
  texts.fit(Fit::fill, Fit::center);
  Label& title = texts.adopt(UITheme::text_label(BoardLayout::display_name(id), 22, UITheme::TEXT, 800));
  title.override_number("outline_size", 4);
  title.override_color("outline_color", {0, 0, 0, 0.75f});
  Label& about =
      texts.adopt(UITheme::text_label(BoardLayout::display_description(id), 16, UITheme::MUTED.lightened(0.35f)));
  about.set_wrap(Wrap::words);
  fill_button(button, row, {20, 12, 20, 12}, ENTRY_HEIGHT);
  return {&button, &title};
}

void BoardPicker::choose(const std::string& id) {
  // An unknown id changes neither the stored board nor the marks, and sends no signal.
  if (!BoardLayout::is_valid_id(id)) return;
  MatchConfig::save_board(id);
  show_choice();
  chosen(id);
}

void BoardPicker::show_choice() {
  _selected = MatchConfig::saved_board();
  _mark();
}

void BoardPicker::_mark() {
  for (const auto& [id, entry] : _entries) {
    // Entries that were not chosen are set too, which releases the previous one.
    entry.button->set_pressed(id == _selected);
    entry.title->override_color("font_color", id == _selected ? UITheme::ACCENT : UITheme::TEXT);
  }
}

Button* BoardPicker::entry_button(std::string_view id) const {
  const auto found = _entries.find(id);
  return found == _entries.end() ? nullptr : found->second.button;
}

std::string BoardPicker::button_text() {
  return tr("board.picker_button_s", BoardLayout::display_name(MatchConfig::saved_board()));
}

}  // namespace qm

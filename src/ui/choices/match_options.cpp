/*
 * Offers the next match's board, objectives and turn mode as three buttons. The first two are read
 * from MatchConfig, while the turn mode is a static value shared by all instances and never saved
 * here. Each change ends in refresh(), which writes the drawing and texts from the current values,
 * so the buttons hold no copies of them.
 */
#include "ui/choices/match_options.h"

#include "base/platform.h"
#include "core/battle/board_layout.h"
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "ui/choices/board_modal.h"
#include "ui/choices/board_picker.h"
#include "ui/choices/board_schematic.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float OPTION_GAP = 8, FONT_SIZE = 20;
// Its value does not matter: initializing it registers the callback that turns the mode off again
// at a reset.
const bool kept_for_the_run = (on_reset([] { MatchOptions::turn_mode = false; }), true);

}  // namespace

MatchOptions::MatchOptions(BoardModal& boards, std::string_view variant, float height) : Flow(OPTION_GAP, OPTION_GAP) {
  constexpr float DRAWING_ZOOM = 0.87f, BOARD_WIDTH = 350;
  name = "MatchOptions";
  board_button = &_add("BoardButton", variant, height, [&boards] { boards.open(); });
  board_button->set_minimum({BOARD_WIDTH, height});
  auto& middle = board_button->add<Center>();
  middle.cover();
  auto& row = middle.add<Row>(16.0f);
  _drawing = &row.add<BoardSchematic>(BoardLayout::classic(), DRAWING_ZOOM, true);
  _drawing->fit(Fit::center, Fit::center);
  const Color words = variant == UITheme::BUTTON_GHOST ? UITheme::MUTED.lightened(0.3f) : UITheme::TEXT;
  _board = &row.adopt(UITheme::text_label("", FONT_SIZE, words, 700));
  // The drawing and the words cover the button, so they must let presses through to it.
  middle.set_pointer_below(Pointer::ignore);
  // Choosing happens in the modal, which is not owned here, so the connection is tied to this
  // object and the new board is shown when the signal arrives.
  boards.chosen.connect(*this, [this](const std::string&) { refresh(); });

  objectives_button = &_add("ObjectivesButton", variant, height, [this] {
    MatchConfig::save_objectives(!MatchConfig::saved_objectives());
    refresh();
  });
  turn_mode_button = &_add("TurnModeButton", variant, height, [this] {
    turn_mode = !turn_mode;
    refresh();
  });
  // The buttons were made without text. This has to come last, as it uses all three of them and
  // the drawing.
  refresh();
}

Button& MatchOptions::_add(const char* name, std::string_view variant, float height, std::function<void()> pressed) {
  Button& button = adopt(UITheme::button("", variant, std::move(pressed)));
  button.name = name;
  button.override_font_size("font_size", FONT_SIZE);
  button.set_minimum({0, height});
  button.expand(true, false);  // they fill each line
  return button;
}

void MatchOptions::refresh() {
  _drawing->show_layout(BoardLayout::get_layout(MatchConfig::saved_board()));
  _board->set_text(BoardPicker::button_text());
  objectives_button->set_text(tr(MatchConfig::saved_objectives() ? "menu.objectives_on" : "menu.objectives_off"));
  turn_mode_button->set_text(tr(turn_mode ? "menu.turn_mode_on" : "menu.turn_mode_off"));
}

}  // namespace qm

/*
 * Lets the player pick a mode from a list, shows its options beside or below, and starts it
 * through the signals of the PlayModal. choose() saves the mode and closes the list if there is
 * nothing to set; launch() later sends the signal for what is selected. `_selected` and
 * `_expanded` hold the state, and _mark() derives colours, visible parts and size from them, so it
 * has to run after either changes. The layout follows the room: _turn() decides between side by
 * side and stacked, and _fit_options() limits the height on small screens.
 */
#include "ui/menu/tavern_modes.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/settings.h"
#include "net/protocol.h"
#include "ui/choices/ai_setup.h"
#include "ui/choices/board_modal.h"
#include "ui/choices/match_options.h"
#include "ui/choices/menu_badges.h"
#include "ui/choices/online_modes.h"
#include "ui/choices/play_modal.h"
#include "ui/detail/picker_parts.h"
#include "ui/menu/tavern_parts.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

struct Mode {
  std::string_view id, title, about;
  bool has_options;
};
// The order is that of the rows. The ids are also what is saved in the settings and compared in
// _mark(), toggle() and launch(), so a changed id has to change there too, and an old saved one is
// no longer found.
constexpr Mode MODES[] = {
    {"campaign_button", "campaign.title", "menu.tavern_campaign", false},
    {"ai_button", "menu.play_vs_ai", "menu.tavern_ai", true},
    {"online_button", "online.play_online", "menu.tavern_online", true},
    {"expedition_tile", "expedition.title", "menu.tavern_expedition", false},
    {"daily_tile", "daily.title", "menu.tavern_daily", false},
    {"local_button", "menu.play_2_players_local", "menu.tavern_local", true},
    {"tutorial_tile", "campaign.tutorial", "menu.tavern_tutorial", false},
};

const Mode* mode_named(std::string_view id) {
  const auto found = std::find_if(std::begin(MODES), std::end(MODES), [id](const Mode& mode) { return mode.id == id; });
  return found == std::end(MODES) ? nullptr : found;
}

constexpr float ROW_GAP = 12;
constexpr Sides LIST_MARGIN{14, 12, 14, 12}, OPTIONS_MARGIN{22, 16, 22, 16};
constexpr Color ROW_IVORY{0.99f, 0.95f, 0.84f}, ROW_INK{0.16f, 0.09f, 0.01f};

Panel& add_panel(Node& into, const char* name, const Sides& margins) {
  auto& panel = into.add<Panel>(PanelArt::style("modal", "steel", "normal", margins));
  panel.name = name;
  panel.fit(Fit::fill, Fit::begin);
  return panel;
}

}  // namespace

// Building

TavernModes::TavernModes(PlayModal& chooser, Button& toggle, Control& screen)
    : Box(false, ROW_GAP), _chooser(chooser), _toggle(toggle), _selected(saved_mode()) {
  constexpr int BOARDS_LAYER = 105;
  name = "TavernModes";
  pointer = Pointer::ignore;
  listen(early);
  hide();
  _toggle.ignore_double_presses();  // else the second half closes what the first one has opened
  InputHub::set_hints(*this, {});   // the usual ones: here escape means something
  auto boards = std::make_unique<BoardModal>(BOARDS_LAYER);
  // Taken before the dialog moves to the screen, which owns it from then on. _build_options()
  // already needs it for the match options.
  _boards = boards.get();
  _build_list();
  _build_options();
  screen.adopt(std::move(boards));
  on_moved.connect([this] { _turn(); });
  screen.on_resized.connect(*this, [this] { next_frame_call([this] { _turn(); }); });
  // Waits for the next frame, then shrinks or grows the box to what its parts need.
  on_needs_changed.connect([this] { next_frame_call([this] { set_size(minimum_size()); }); });
  // Comes last, as it touches the rows and both panels.
  _mark();
}

void TavernModes::_build_list() {
  list_panel = &add_panel(*this, "ModeList", LIST_MARGIN);
  auto& list = list_panel->add<Column>(4.0f);
  FocusGrid::Items buttons;
  // By reference into MODES, which lives as long as the program: the button's action and `_lines`
  // both keep using it.
  for (const Mode& mode : MODES) {
    Button& button = list.adopt(UITheme::button("", UITheme::BUTTON_GHOST, [this, &mode] { choose(mode.id); }));
    button.name = "Mode_" + std::string(mode.id);
    button.set_minimum(ROW);
    auto& texts = button.add<Column>(-3.0f);
    texts.set_align(Align::center);
    Label& title = texts.adopt(UITheme::text_label(tr(mode.title), 20, ROW_IVORY, 800));
    title.set_uppercase(true);
    Label& about = texts.adopt(UITheme::text_label(tr(mode.about), 16, UITheme::MUTED));
    for (Label* label : {&title, &about}) label->override_color("outline_color", {0, 0, 0, 0.75f});
    fill_button(button, texts, {18, 4, 8, 4}, ROW.y);
    _lines.push_back({mode.id, &button, &title, &about});
    buttons.push_back(&button);
  }
  FocusGrid::column(buttons);
  for (Control* button : buttons) button->set_neighbour(Edge::right, "");  // to the options, or what else lies there
}

void TavernModes::_build_options() {
  options_panel = &add_panel(*this, "ModeOptions", OPTIONS_MARGIN);
  // On small screens the options can be taller than the window, so they get a scroll; elsewhere
  // `_scroll` stays null and the column sits in the panel itself.
  if (TavernParts::is_small()) _scroll = &options_panel->add<Scroll>();
  auto& column = (_scroll ? static_cast<Control&>(*_scroll) : *options_panel).add<Column>(12.0f);
  _options = &column;
  // Several changes in one step lead to a single fit at its end.
  column.on_needs_changed.connect([this] { once_at_end_of_step("fit", [this] { _fit_options(); }); });
  column.set_minimum({OPTIONS_WIDTH, 0});
  _opponent = &column.add<AISetup>();
  _online = &column.add<OnlineModes>(false);
  // What is asked for here leaves through the chooser's signals, like the modes in launch().
  _online->ranked.connect([this] { _chooser.ranked_requested(); });
  _online->requested.connect(
      [this](const std::string& mode, const std::string& code) { _chooser.online_requested(mode, code); });
  _match_options = &column.add<MatchOptions>(*_boards, UITheme::BUTTON_SECONDARY, 56.0f);

  // By position, up and down would lead from these to the list beside them.
  const std::vector<Button*>&levels = _opponent->difficulty.buttons, &styles = _opponent->personality.buttons;
  // Down from a level leads to the first style, up from a style to the first level, and down from
  // a style to the board button.
  for (Button* level : levels) FocusGrid::link(*level, Edge::bottom, *styles.front());
  for (Button* style : styles) {
    FocusGrid::link(*style, Edge::top, *levels.front());
    FocusGrid::link(*style, Edge::bottom, *_match_options->board_button);
  }
}

// Where the screen is too narrow for both, the options stand below the list.
void TavernModes::_turn() {
  // Counts the options even while they are hidden, so opening them does not turn the layout. The
  // sum is in this box's own units, hence the scale before it is compared with the parent.
  const float both = ROW.x + LIST_MARGIN.total().x + ROW_GAP + OPTIONS_WIDTH + OPTIONS_MARGIN.total().x;
  set_vertical(position().x + both * scale().x > parent_size().x);
}

// `room` is the space for a whole panel. Upright, the list takes its full width.
void TavernModes::fit_phone(Vec2 room) {
  _room = room;
  list_panel->set_minimum({TavernParts::is_upright() ? room.x : 0, 0});
  _fit_options();
}

void TavernModes::_fit_options() {
  // Nothing to do without a scroll, or before fit_phone() has told the room.
  if (!_scroll || _room.y <= 0) return;
  const Vec2 most = _room - OPTIONS_MARGIN.total();
  const float width = TavernParts::is_upright() ? most.x : OPTIONS_WIDTH;
  // As tall as the content, up to the room: with 600 available, content of 450 gets 450, while
  // content of 900 gets 600 and scrolls.
  _scroll->set_minimum({width, std::min(_options->minimum_height(width), most.y)});
}

// Choosing

std::string TavernModes::saved_mode() { return Settings::text(KEY); }

// Empty for an unknown id, such as when nothing has been saved yet.
std::string TavernModes::title_of(std::string_view id) {
  const Mode* mode = mode_named(id);
  return mode ? tr(mode->title) : "";
}

Button* TavernModes::row(std::string_view mode) const {
  for (const Line& line : _lines)
    if (line.mode == mode) return line.button;
  return nullptr;
}

// Selects and saves, but starts nothing. An unknown id changes nothing. A mode with options keeps
// the list open to show them; the others close it before `mode_chosen` is sent.
void TavernModes::choose(std::string_view id) {
  const Mode* mode = mode_named(id);
  if (!mode) return;
  _selected = id;
  _expanded = mode->has_options;
  Settings::save(KEY, _selected);
  _mark();
  if (!mode->has_options) close();
  mode_chosen(_selected);
}

void TavernModes::_mark() {
  for (const Line& line : _lines) {
    const bool chosen = line.mode == _selected;
    UITheme::style_button(*line.button, chosen ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_GHOST);
    line.title->override_color("font_color", chosen ? ROW_INK : ROW_IVORY);
    line.about->override_color("font_color", chosen ? ROW_INK : UITheme::MUTED);
    for (Label* label : {line.title, line.about}) label->override_number("outline_size", chosen ? 0 : 4);
  }
  // `_expanded` is asked first, because mode_named() gives null for an empty or unknown saved
  // mode. choose() sets it to true only for a mode it has found.
  options_panel->set_visible(_expanded && mode_named(_selected)->has_options);
  // A small screen shows one panel at a time: the list gives way to the options.
  list_panel->set_visible(!options_panel->visible() || !TavernParts::is_small());
  _opponent->set_visible(_selected == "ai_button");
  _online->set_visible(_selected == "online_button");
  _match_options->set_visible(_selected == "ai_button" || _selected == "local_button");
  _online->forget_problem();
  if (options_panel->visible() && _opponent->visible()) _opponent->refresh();
  _match_options->refresh();
  // After the visibility is settled, since hidden and shown parts change the minimum.
  set_size(minimum_size());
}

// Opening and closing

void TavernModes::toggle() {
  if (visible()) return close();
  // Opens with the list alone, even when the selected mode has options; these appear once a row is
  // pressed.
  _expanded = false;
  _mark();
  MenuBadges::mark_waiting(*row("daily_tile"), *row("tutorial_tile"));
  show();
  move_to(-1);
  UIMotion::enter(*this, 0, 14);
  // Without touch, the focus goes to the selected row, a frame later, when the list is shown.
  if (!TouchKit::is_touch()) next_frame_call([this] { FocusKit::grab(row(_selected)); });
}

void TavernModes::close() {
  // A second call does nothing, so it does not pull the focus back to the toggle.
  if (!visible()) return;
  hide();
  if (!TouchKit::is_touch()) next_frame_call([this] { FocusKit::grab(&_toggle); });
}

void TavernModes::launch() {
  // Closes before any signal goes out, so whoever answers finds the list gone. The selection
  // stays.
  close();
  if (_selected == "campaign_button") return _chooser.conquest_requested();
  if (_selected == "ai_button") return _chooser.ai_started();
  if (_selected == "expedition_tile") return _chooser.expedition_requested();
  if (_selected == "daily_tile") return _chooser.daily_requested();
  if (_selected == "local_button") return _chooser.local_started();
  // What is left is the tutorial, the online mode and an empty or unknown selection. The last two
  // ask for a quick match, without the code of a room.
  const std::string_view mode = _selected == "tutorial_tile" ? Protocol::MODE_TUTORIAL : Protocol::MODE_QUICK;
  _chooser.online_requested(std::string(mode), "");
}

// A press beside the list closes it and still reaches what is seen there: one press on Battle closes and starts.
void TavernModes::early_input(InputEvent& event) {
  // While the board dialog is open, escape and presses beside the list are meant for that dialog.
  if (!shown() || (_boards && _boards->is_open())) return;
  if (GameInput::is_cancel(event)) {
    close();
    // Keeps the same escape from also acting on something behind the list.
    event.take();
  } else if (event.left_press()) {
    const auto within = [&event](const Control& control) {
      return control.shown() && control.global_rect().contains(event.position);
    };
    // A hidden options panel does not count as inside. The toggle does: if its press closed the
    // list here, a toggle() from the same press would open it again. Closing waits for the end of
    // the step, so the press is handled first.
    if (!within(*list_panel) && !within(*options_panel) && !within(_toggle)) at_end_of_step([this] { close(); });
  }
}

}  // namespace qm

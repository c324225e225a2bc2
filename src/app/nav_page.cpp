// Two screens and a modal to try with mouse, keys and gamepad, for developers: how screens change, where the focus
// goes, how buttons answer and what the hint bar says.
#include "app/pages.h"
#include "scene/widgets.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/music_agent.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

Button& add_button(Node& parent, std::string text, std::string_view variant, std::function<void()> pressed) {
  return parent.adopt(UITheme::button(std::move(text), variant, std::move(pressed)));
}

// A question that holds the focus until it is answered.
class Question : public Modal {
 public:
  explicit Question(std::function<void()> yes)
      : Modal({.least = {620, 0}, .margin = {28, 24}, .gap = 22, .dark = 0.6f}) {
    name = "Question";
    content->adopt(UITheme::title_label("Leave this hall?", 30)).fit(Fit::center, Fit::begin);
    auto& text = content->add<Label>("Only what stands in this frame takes the focus. It returns to where it was.");
    text.set_wrap(Wrap::words);
    text.set_align(Align::center);
    auto& answers = content->add<Row>(16.0f);
    answers.set_align(Align::center);
    Button& go = add_button(answers, "Leave", UITheme::BUTTON_PRIMARY, std::move(yes));
    _stay = &add_button(answers, "Stay", UITheme::BUTTON_SECONDARY, [this] { close_view(); });
    for (Button* button : {&go, _stay}) button->set_minimum({200, 56});
  }

 protected:
  Control* first_focus() override { return _stay; }

 private:
  Button* _stay;
};

class NavScreen : public Screen {
 public:
  static constexpr std::string_view HALL = "scenes/dev/nav_hall", YARD = "scenes/dev/nav_yard";

  explicit NavScreen(bool yard) : _yard(yard) {}
  void ready() override {
    dress();
    auto& middle = add<Center>();
    middle.cover();
    auto& column = middle.add<Column>(26.0f);
    column.adopt(UITheme::title_label(_yard ? "The yard" : "The hall")).fit(Fit::center, Fit::begin);
    _add_grid(column);
    _add_ways(column);
    ScreenHeader::attach(*this, middle, _yard ? "Yard" : "Hall",
                         _yard ? [this] { _leave(); } : std::function<void()>());
    question = &add<Question>([this] { _leave(); });
    UIMotion::enter_buttons(*this);
    FocusKit::grab(_change);
    MusicAgent::ask("menu");
  }
  bool cancelled() override {
    if (!_yard) return false;
    _leave();
    return true;
  }
  Question* question = nullptr;

 private:
  void _add_grid(Node& column) {
    constexpr int ROWS = 3, COLUMNS = 4;
    auto& grid = column.add<Grid>(COLUMNS, 14.0f, 14.0f);
    grid.fit(Fit::center, Fit::begin);
    std::vector<FocusGrid::Items> rows(ROWS);
    for (int i = 0; i < ROWS * COLUMNS; ++i) {
      Button& button = add_button(grid, "Place " + std::to_string(i + 1), UITheme::BUTTON_SECONDARY,
                                  [this, i] { UIMotion::count_to(*_count, (i + 1) * 100, "Gold: %d"); });
      button.set_minimum({190, 64});
      button.set_disabled(i == 6);
      rows[i / COLUMNS].push_back(&button);
    }
    FocusGrid::grid(rows);
    _count = &column.add<Label>("Gold: 0");
    _count->set_mark(UIMotion::COUNT_MARK, 0);
    _count->fit(Fit::center, Fit::begin);
  }
  void _add_ways(Node& column) {
    auto& ways = column.add<Row>(16.0f);
    ways.set_align(Align::center);
    _change =
        &add_button(ways, _yard ? "Into the hall" : "Into the yard", UITheme::BUTTON_PRIMARY, [this] { _leave(); });
    Button& ask = add_button(ways, "Ask first", UITheme::BUTTON_SECONDARY, [this] { question->open_view(); });
    Button& hints = add_button(ways, InputHub::hints_button_text(), UITheme::BUTTON_GHOST, nullptr);
    hints.on_pressed.connect([&hints] {
      InputHub::cycle_hints_mode();
      hints.set_text(InputHub::hints_button_text());
    });
    Button& sound = add_button(ways, Sfx::level_text(), UITheme::BUTTON_GHOST, nullptr);
    sound.on_pressed.connect([&sound] {
      Sfx::cycle_level();
      sound.set_text(Sfx::level_text());
    });
    for (Button* button : {_change, &ask, &hints, &sound}) button->set_minimum({230, 64});
  }
  void _leave() { go(_yard ? HALL : YARD); }

  bool _yard;
  Label* _count = nullptr;
  Button* _change = nullptr;
};

std::unique_ptr<NavScreen> make_screen() {
  for (const bool yard : {false, true})
    ScreenNav::add_screen(yard ? NavScreen::YARD : NavScreen::HALL,
                          [yard] { return std::make_unique<NavScreen>(yard); });
  return std::make_unique<NavScreen>(false);
}

std::unique_ptr<Control> make_nav_page() { return make_screen(); }

std::unique_ptr<Control> make_nav_modal_page() {
  auto screen = make_screen();
  screen->next_frame_call([screen = screen.get()] { screen->question->open_view(); });
  return screen;
}

std::unique_ptr<Control> make_nav_change_page() {
  auto screen = make_screen();
  screen->next_frame_call([] { ScreenNav::go(NavScreen::YARD); });
  return screen;
}

const AddPages NAV_PAGES{
    {"nav", "two screens and a modal, to try with mouse, keys and gamepad", make_nav_page},
    {"nav-modal", "the same with the modal open", make_nav_modal_page},
    {"nav-change", "the same on the way from one screen to the other", make_nav_change_page, 0.2},
};

}  // namespace
}  // namespace qm

#include "ui/battle/result_overlay.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/player/economy.h"
#include "scene/stage.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float GAP = 20, LEAST_ROOM = 240;
constexpr Vec2 TAB{152, 44};
constexpr float OTHER_TAB = 0.6f;  // opacity
constexpr float BUTTON_REACH = 7;  // how far frames reach beyond their buttons

Button& button(Row& row, std::string_view variant, Vec2 least) {
  Button& made = static_cast<Button&>(row.adopt(UITheme::button("", variant)));
  made.set_minimum(least);
  return made;
}

}  // namespace

ResultOverlay::ResultOverlay() {
  name = "ResultOverlay";
  hide();
  _build();
  cover();
  FocusGrid::row({primary, secondary}, false);
  for (Button* choice : {primary, secondary}) choice->set_neighbour(Edge::top, "");  // by position: tabs or summary
  FocusKit::attach_modal(*this, [this] { return _advised; });
  InputHub::ask_hints(*this, [this] { return InputHub::default_hints(secondary->visible()); });
  InputHub::device_changed().connect(*this, [this] {
    if (is_open() && InputHub::bar_visible()) fit();  // nothing moves for who takes up the mouse
  });
}

void ResultOverlay::_build() {
  _stand = &add<Center>();
  _stand->pointer = Pointer::ignore;
  const StyleRef frame = UITheme::modal_box()->copy();
  frame->content = MARGIN;
  frame->content.bottom += BUTTON_REACH;
  panel = &_stand->add<Panel>(frame);
  panel->set_minimum({LEAST_WIDTH, 0});

  _column = &panel->add<Column>(GAP);
  title = &add_line(*_column, "", 34, UITheme::ACCENT, {.align = Align::center, .across = Align::center, .wrap = true});
  UITheme::style_title(*title, 34);
  body = &add_line(*_column, "", 18, UITheme::TEXT, {.align = Align::center, .across = Align::center, .wrap = true});
  _tab_bar = &_column->add<Row>(10);
  _tab_bar->set_align(Align::center);
  const auto tab_button = [this](const char* node, const char* text, const char* tab) {
    Button& made = static_cast<Button&>(
        _tab_bar->adopt(UITheme::button(tr(text), UITheme::BUTTON_SECONDARY, [this, tab] { select_tab(tab); })));
    made.name = node;
    made.set_minimum(TAB);
    made.override_font_size("font_size", 18);
    made.override_color("font_pressed_color", UITheme::ACCENT);
    made.override_color("font_hover_pressed_color", UITheme::ACCENT);
    made.set_toggle(true);
    return &made;
  };
  _tab_rewards = tab_button("TabRewards", "result.tab_rewards", "rewards");
  _tab_stats = tab_button("TabStats", "result.tab_stats", "stats");
  _rewards = &_column->add<Scroll>();
  _rewards->name = "RewardsScroll";
  _summary = &_column->add<Margin>();
  _summary->pointer = Pointer::ignore;

  Row& buttons = _column->add<Row>(16);
  buttons.set_align(Align::center);
  primary = &button(buttons, UITheme::BUTTON_PRIMARY, {260, 56});
  secondary = &button(buttons, UITheme::BUTTON_SECONDARY, {200, 56});
  for (Button* each : {primary, secondary}) each->override_font_size("font_size", 20);
  // An action may reopen the overlay and replace itself, so it runs from a copy.
  primary->on_pressed.connect(*this, [this] {
    if (const auto action = _first.action; action && !_held) action();
  });
  secondary->on_pressed.connect(*this, [this] {
    if (const auto action = _second.action; action && !_held) action();
  });
  _sync_tabs();
}

Vec2 ResultOverlay::room() const { return size() * Vec2{1 - _free.x, 1} / Screen::zoom_of(*this); }

void ResultOverlay::keep_free(std::function<Vec2()> share) {
  _share = std::move(share);
  _place();
}

void ResultOverlay::_place() {
  constexpr float MOST_WIDTH = 1240;
  _free = _share ? _share() : Vec2();
  const float zoom = Screen::zoom_of(*this);
  _stand->set_scale({zoom, zoom});
  const float summary = _summary->children().empty() ? 0 : std::min(0.92f * room().x, MOST_WIDTH);
  panel->set_minimum({std::max(LEAST_WIDTH, summary), 0});
  fit();
}

void ResultOverlay::open(const std::string& heading, const std::string& text, Choice first, Choice second,
                         bool opaque) {
  close_others();
  Stage::get().cancel_drag();  // a rival can end the match at any time
  title->set_text(heading);
  body->set_text(text);
  _first = std::move(first);
  _second = std::move(second);
  _opaque = opaque;
  _held = false;
  UITheme::style_button(*primary, UITheme::BUTTON_PRIMARY);
  UITheme::style_button(*secondary, UITheme::BUTTON_SECONDARY);
  primary->set_text(_first.text);
  secondary->set_text(_second.text);
  secondary->set_visible(!_second.text.empty());
  _rewards->clear();
  _summary->clear();
  keep_free(nullptr);
  _tab = Economy::signed_member() ? "rewards" : "stats";
  _sync_tabs();
  redraw();
  _advised = primary;
  show();
  FocusKit::grab(primary);
}

void ResultOverlay::close_others() {
  for (Modal* dialog : parent()->all<Modal>()) dialog->close_view();
  for (Screen* other : parent()->all<Screen>()) other->free_later();
}

void ResultOverlay::advise_against_first() {
  UITheme::style_button(*primary, UITheme::BUTTON_DANGER);
  UITheme::style_button(*secondary, UITheme::BUTTON_PRIMARY);
  _advised = secondary;
  FocusKit::grab(secondary);
}

bool ResultOverlay::back() {
  if (!secondary->visible()) return false;
  if (const auto action = _second.action; action && !_held) action();
  return true;
}

void ResultOverlay::hold(double seconds) {
  _held = true;
  after(seconds, [this] { _held = false; });
}

// ----- What stands between text and buttons

void ResultOverlay::show_summary(std::unique_ptr<Control> summary) {
  if (!summary) return;
  _summary->adopt(std::move(summary));
  _place();
  _sync_tabs();
}

void ResultOverlay::show_rewards(std::unique_ptr<Control> rewards) {
  if (!rewards) return;
  Control& added = static_cast<Control&>(_rewards->adopt(std::move(rewards)));
  added.on_needs_changed.connect(*this, [this] { fit(); });
  _sync_tabs();
}

void ResultOverlay::select_tab(std::string_view tab) {
  _tab = tab;
  _sync_tabs();
}

// An empty tab gives way to the other one until it has content.
void ResultOverlay::_sync_tabs() {
  const bool rewards = !_rewards->children().empty(), summary = !_summary->children().empty();
  const bool shows_rewards = rewards && (_tab == "rewards" || !summary);
  _tab_bar->set_visible(rewards && summary);
  _tab_rewards->set_pressed(shows_rewards);
  _tab_stats->set_pressed(!shows_rewards);
  for (Button* tab : {_tab_rewards, _tab_stats}) tab->set_alpha(tab->pressed() ? 1 : OTHER_TAB);
  _rewards->set_visible(shows_rewards);
  _summary->set_visible(summary && !shows_rewards);
  fit();
}

// Long rewards and summaries get the room that the other parts leave.
void ResultOverlay::fit() {
  if (!in_tree()) return;
  constexpr float FOOT = 22, HINTS = 44;
  const bool below = _free.y > 0;  // the scene
  const float foot = !below ? 0 : InputHub::bar_visible() ? HINTS : FOOT;
  const Vec2 place{room().x, room().y * (1 - _free.y) - foot};
  float others = panel->theme_style("panel")->minimum_size().y;
  int parts = 1;
  for (const auto& child : _column->children()) {
    auto* part = static_cast<Control*>(child.get());
    if (!part->visible() || part == _rewards || part == _summary) continue;
    const float height = part->size().y;  // none before the first layout
    others += height > 0 ? std::min(height, 140.0f) : 40;
    ++parts;
  }
  const float height = place.y * (below ? 1 : 0.94f);
  const float room = std::max(height - others - GAP * parts, LEAST_ROOM);
  if (!_rewards->children().empty()) {
    const auto* content = static_cast<const Control*>(_rewards->children().front().get());
    _rewards->set_minimum({0, std::min(content->minimum_size().y, room)});
  }
  if (!_summary->children().empty())
    _summary->set_minimum({0, std::min(std::clamp(0.72f * this->room().y, 300.0f, 820.0f), room)});
  const float one_line = TouchKit::is_phone() ? 700 : 900;  // from this width on, the summary begins beside the tabs
  const bool beside = _tab_bar->visible() && this->room().x >= one_line;
  _summary->set_margin({0, beside ? -_tab_bar->size().y - GAP : 0, 0, 0});
  _stand->set_rect({_free * size(), place});  // last: it is never smaller than the panel
  if (std::exchange(_fit_again, true)) return;
  next_frame_call([this] {  // only then do the parts have their heights
    fit();
    _fit_again = false;
  });
}

void ResultOverlay::draw(Canvas& canvas) { canvas.rect({{}, size()}, _opaque ? OPAQUE : SHADE); }

}  // namespace qm

/*
 * A button that shows the selected entry and opens a list of all entries above the stage. Opening
 * it adds a List as its child, which makes a button for each entry and places itself by the room
 * around the owner. A pressed entry calls back into `_pick`, which closes the list, takes the
 * focus back, selects and only then emits. Cancel, back or a press beside the entries closes the
 * list without a change of selection.
 */
#include <algorithm>

#include "scene/stage.h"
#include "scene/widgets.h"

namespace qm {

// The open list. It covers the stage, so that a press beside it closes it and reaches nothing else.
class DropDown::List : public CanvasLayer {
 public:
  static constexpr int ORDER = 100;  // above the screens and their dialogs
  explicit List(DropDown& owner) : CanvasLayer(ORDER), _owner(owner) {
    name = "DropDownList";
    pointer = Pointer::stop;
    keeps_focus = true;
    listen(early);
  }

  void fill(const std::vector<Entry>& entries, int selected) {
    auto& panel = add<Panel>();
    panel.kind = "PopupPanel";
    auto& scroll = panel.add<Scroll>();
    auto& column = scroll.add<Column>(0);
    for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
      auto& entry = column.add<Button>(entries[i].text, [this, i] { _owner._pick(i); });
      entry.kind = "PopupEntry";
      entry.set_text_align(Align::begin);
      if (i == selected) entry.set_toggle(true), entry.set_pressed(true);
      // With nothing selected, -1 becomes 0 and the first entry gets the focus.
      if (i == std::max(selected, 0)) _first = entry;
    }
    _place(panel, scroll, column);
    next_frame_call([this] {
      if (_first) _first->grab_focus();
    });
  }

  void early_input(InputEvent& event) override {
    if (!Actions::pressed(event, "ui_cancel") && event.type != InputEvent::Type::back) return;
    // Taking the event keeps the same key press from also closing what lies below the list.
    event.take();
    _owner.close();
    _owner.grab_focus();
  }
  void input(InputEvent& event) override {
    if (event.type == InputEvent::Type::mouse_button && event.pressed) event.take(), _owner.close();
  }

 private:
  // Below the button, or above it where there is more room; at least as wide as it.
  void _place(Panel& panel, Scroll& scroll, Column& column) {
    constexpr float GAP = 4;
    const Rect button = _owner.global_rect();
    const Vec2 stage = Stage::get().size();
    // One gap separates the list from the button, the other from the edge of the stage.
    const float below = stage.y - button.bottom() - 2 * GAP, above = button.top() - 2 * GAP;
    const Vec2 frame = panel.theme_style("panel")->content.total();
    const float width = std::max(button.size.x, panel.minimum_width());
    const float wanted = column.minimum_height(width - frame.x) + frame.y;
    // On a stage 600 high with a button from 500 to 540, 52 are free below and 492 above. A list
    // of 200 goes up, with its top at 500 - 4 - 200 = 296.
    const bool up = wanted > below && above > below;
    const float height = std::min(wanted, up ? above : below);
    // A list cut to the free room is higher inside than this, and scrolls.
    scroll.set_minimum({0, height - frame.y});
    // The inner max keeps the upper limit from falling below the lower one, which clamp forbids. A
    // list wider than the stage starts at its left edge.
    panel.set_rect({std::clamp(button.left(), 0.0f, std::max(0.0f, stage.x - width)),
                    up ? button.top() - GAP - height : button.bottom() + GAP, width, height});
  }

  DropDown& _owner;    // holds this list
  Ref<Button> _first;  // gets the focus
};

DropDown::DropDown() {
  kind = "DropDown";
  set_text_align(Align::begin);
  on_pressed.connect([this] { is_open() ? close() : open(); });
}

void DropDown::add_entry(std::string text, std::string value) {
  _entries.push_back({std::move(text), std::move(value)});
  needs_changed();
  // The entry has to be stored by now, since `select` checks the index against the count.
  if (_selected < 0) select(0);
}

void DropDown::clear_entries() {
  close();
  _entries.clear();
  select(-1);
  needs_changed();
}

// An index out of range selects nothing and empties the text. No signal is emitted here, so only a
// user's pick reports itself.
void DropDown::select(int index) {
  _selected = index >= 0 && index < count() ? index : -1;
  set_text(_selected < 0 ? "" : _entries[_selected].text);
}

// The first of equal values wins; an unknown value leaves the selection as it was.
void DropDown::select_value(std::string_view value) {
  for (int i = 0; i < count(); ++i)
    if (_entries[i].value == value) return select(i);
}

std::string DropDown::value() const { return _selected < 0 ? "" : _entries[_selected].value; }

void DropDown::open() {
  if (is_open() || _entries.empty() || !in_tree()) return;
  List& list = add<List>(*this);
  _list = Ref<Control>(list);
  list.fill(_entries, _selected);
}

void DropDown::close() {
  // Freed later because the call may come from the list's own input or from one of its buttons,
  // which are still running.
  if (_list) _list->free_later();
  _list = nullptr;
}

void DropDown::_pick(int index) {
  close();
  grab_focus();
  select(index);
  on_selected.emit(index);
}

// As wide as its widest entry, so that it keeps its size whatever is selected.
float DropDown::content_width() const {
  float widest = 0;
  const TextStyle style = theme_text();
  for (const Entry& entry : _entries)
    if (style.font) widest = std::max(widest, style.font->width(entry.text, style.size));
  return std::max(Button::content_width(), theme_style("normal")->content.total().x + widest + room_beside_text());
}

float DropDown::room_beside_text() const {
  const TextureRef arrow = theme_icon("arrow");
  return theme_number("arrow_margin", 10) + (arrow ? arrow->width() : theme_font_size() * 0.6f);
}

void DropDown::draw(Canvas& canvas) {
  Button::draw(canvas);
  const TextureRef arrow = theme_icon("arrow");
  const float side = arrow ? arrow->width() : theme_font_size() * 0.6f;
  const Vec2 middle{size().x - theme_style("normal")->content.right - side / 2, size().y / 2};
  if (arrow) return canvas.picture(arrow, {middle - arrow->size() * 0.5f, arrow->size()});
  const Vec2 wide{side / 2, 0}, high{0, side / 4};
  const Color color = theme_color(disabled() ? "font_disabled_color" : hovered() ? "font_hover_color" : "font_color");
  canvas.polyline({middle - wide - high, middle + high, middle + wide - high}, color, side / 6);
}

}  // namespace qm

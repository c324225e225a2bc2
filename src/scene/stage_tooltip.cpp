// The box that explains what the pointer rests on.
#include "base/platform.h"
#include "scene/input_state.h"
#include "scene/stage_impl.h"
#include "scene/widgets.h"

namespace qm {

namespace {

// Beside the source, or beside the pointer if the source is too wide; the pointer is never covered. On touch devices it
// is above the source or well below it, where the finger doesn't cover it.
Vec2 tooltip_place(const Control& source, Vec2 size, Vec2 pointer) {
  constexpr float GAP = 12, EDGE = 12, TOO_WIDE = 400;
  const Vec2 BESIDE_POINTER{14, 20}, room = Stage::get().size() - size - Vec2{EDGE, EDGE};
  const Rect part = source.tooltip_about(), about = part.empty() ? source.global_rect() : part;
  if (is_touch_device()) {
    constexpr float FINGER = 56;
    const float above = pointer.y - FINGER - size.y;
    return {std::clamp(pointer.x - size.x / 2, EDGE, std::max(EDGE, room.x)),
            above < EDGE ? pointer.y + FINGER : above};
  }
  Vec2 at = pointer + BESIDE_POINTER;
  if (about.size.x <= TOO_WIDE && about.right() + GAP <= room.x)
    at = {about.right() + GAP, about.top()};
  else if (about.size.x <= TOO_WIDE && about.left() - GAP - size.x >= EDGE)
    at = {about.left() - GAP - size.x, about.top()};
  else if (at.y > room.y)
    at.y = pointer.y - size.y - BESIDE_POINTER.x;
  return {std::max(EDGE, std::min(at.x, room.x)), std::max(EDGE, std::min(at.y, room.y))};
}

// The units of a tall window are smaller, and so would be the text.
float tooltip_zoom() {
  constexpr float READ_AT = 1000, MOST = 3;
  const Vec2 size = Stage::get().size();
  return size.y > size.x ? std::clamp(size.x / READ_AT, 1.0f, MOST) : 1;
}

}  // namespace

void InputState::tooltip_frame(double dt) {
  if (tooltip_source || tooltip) {
    const auto here = tooltip_here();
    // One control may explain several things in the same words, such as the slots of a table.
    const auto is_another = [this] {
      return !tooltip_about.empty() && !tooltip_about.contains(tooltip_source->tooltip_about().center());
    };
    if (!here || here->first.control != tooltip_source || here->second != tooltip_text || is_another()) hide_tooltip();
  }
  rested += dt;
  if (tooltip || !tooltip_due || buttons || drag.running || rested < Stage::get().tooltip_delay) return;
  tooltip_due = false;
  if (const auto here = tooltip_here()) show_tooltip(*here->first.control, here->second);
}

// The nearest control outward from the pointer that has something to say. A single blank counts.
std::optional<std::pair<InputState::Step, std::string>> InputState::tooltip_here() {
  for (const Step& step : outward(hover.empty() ? nullptr : hover.front().get(), pointer)) {
    std::string text = step.control->tooltip_at(step.at);
    if (!text.empty()) return std::pair(step, std::move(text));
  }
  return std::nullopt;
}

void InputState::show_tooltip(Control& source, const std::string& text) {
  hide_tooltip();
  std::unique_ptr<Control> content = source.tooltip_maker ? source.tooltip_maker(text) : source.make_tooltip(text);
  Label* plain = nullptr;
  if (!content) {
    auto label = std::make_unique<Label>(text);
    label->kind = "TooltipLabel";
    plain = label.get();
    content = std::move(label);
  }

  Stage& stage = Stage::get();
  auto frame = std::make_unique<Panel>();
  frame->kind = "TooltipPanel";
  for (const Control* above = &source; above && !frame->theme(); above = above->ancestor<Control>())
    frame->set_theme(above->theme());
  frame->adopt(std::move(content));
  frame->set_pointer_below(Pointer::ignore);

  CanvasLayer& layer = stage.root().add<CanvasLayer>(TOOLTIP_LAYER);
  layer.name = "TooltipLayer";
  tooltip_layer = layer, tooltip = frame.get(), tooltip_source = source, tooltip_text = text;
  tooltip_about = source.tooltip_about();
  layer.adopt(std::move(frame));
  const float widest = std::min(640.0f, stage.size().x * 0.85f);
  if (plain && plain->minimum_width() > widest)  // in its own font, which it has only now
    plain->set_wrap(Wrap::words), plain->set_minimum({widest, 0});
  const float width = tooltip->minimum_width(), zoom = tooltip_zoom();
  const Vec2 size{width, tooltip->minimum_height(width)};
  tooltip->set_scale({zoom, zoom});
  tooltip->set_rect({tooltip_place(source, size * zoom, pointer), size});
}

void InputState::hide_tooltip() {
  if (tooltip_layer) tooltip_layer->free_later();
  tooltip_layer = tooltip = tooltip_source = nullptr;
}

// ---- Stage: tooltips ----

Control* Stage::tooltip() const { return _impl->input->tooltip.get(); }

void Stage::hide_tooltip() {
  _impl->input->hide_tooltip();
  _impl->input->tooltip_due = false;
}

}  // namespace qm

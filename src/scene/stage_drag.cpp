// Drag and drop: the source, the preview at the pointer, and the target.
#include "scene/input_state.h"
#include "scene/stage_impl.h"

namespace qm {

// Asks the pressed control, then its parents outward, and the first to give data starts the drag.
// `asked` stays set until the next first press, so a refused drag isn't asked for again on each
// motion.
void InputState::ask_for_drag() {
  drag.asked = true;
  // Set before anyone is asked, so that set_drag_preview works inside drag_data; with no data yet,
  // it stores its preview as the waiting one.
  drag.running = true;
  drag.data.reset();
  for (const Step& step : outward(captor.get(), drag.press)) {
    if (!step.control.in_tree() || step.control->pointer == Pointer::ignore) continue;
    std::any data = step.control->drag_data(step.at);
    if (drag.data.has_value()) return;  // the control has called start_drag itself
    if (data.has_value()) return begin_drag(std::move(data), std::move(drag.waiting_preview), drag.grip);
    // A preview from a control that gave no data must not pass to its parent.
    drag.waiting_preview = nullptr;
  }
  drag.running = false;
}

void InputState::begin_drag(std::any data, std::unique_ptr<Control> preview, Vec2 grip) {
  drag.running = true;
  drag.data = std::move(data);
  hide_tooltip();
  show_preview(std::move(preview), grip);
  // Ends the press without a click, since the release goes to a point far away.
  lose_press();
  move_drag();
}

void InputState::show_preview(std::unique_ptr<Control> preview, Vec2 grip) {
  if (drag.layer) drag.layer->free_later();
  drag.layer = drag.preview = nullptr;
  if (!preview) return;
  // Otherwise the preview would itself be found under the pointer, in front of every target.
  preview->set_pointer_below(Pointer::ignore);
  drag.grip = grip;
  drag.preview = preview.get();
  CanvasLayer& layer = Stage::get().root().add<CanvasLayer>(DRAG_LAYER);
  layer.name = "DragLayer";
  drag.layer = layer;
  layer.adopt(std::move(preview));
  // With the pointer at (500, 300) and a grip of (20, 10), the preview lies at (480, 290).
  drag.preview->set_position(pointer - grip);
}

void InputState::move_drag() {
  if (drag.preview) drag.preview->set_position(pointer - drag.grip);
  // A copy, as accepts_drop may cancel the drag, which empties `drag.data`.
  const std::any data = drag.data;
  drag.wanted_here = false;
  for (const Step& step : all_under(pointer)) {
    if (!drag.running) return;
    if (step.control.in_tree() && step.control->accepts_drop(step.at, data)) {
      drag.wanted_here = true;
      return;
    }
  }
}

// Drops the data on the front-most control that accepts it, whatever is in front of that control.
void InputState::end_drag(bool here) {
  const std::any data = drag.data;
  bool accepted = false;
  if (here) {
    // Versions of the tree start at 1, so 0 forces a new draw order.
    order_version = 0;
    for (const Step& step : all_under(pointer)) {
      if (!step.control.in_tree() || !step.control->accepts_drop(step.at, data)) continue;
      step.control->dropped(step.at, data);
      accepted = true;
      break;
    }
  }
  // A control called above may have cancelled the drag; the nested call has then told everyone.
  if (!drag.running) return;
  drag.running = drag.wanted_here = false;
  show_preview(nullptr, {});

  // Collected first, because drag_ended may change the tree.
  std::vector<Ref<Control>> all{Stage::get().root()};
  Stage::get().root().each_below([&](Node& node) {
    if (auto* control = dynamic_cast<Control*>(&node)) all.emplace_back(control);
  });
  for (const Ref<Control>& control : all)
    if (control.in_tree()) control->drag_ended(accepted);
  // Kept until here for drag_ended to read, and left alone if one of them has begun a new drag.
  if (!drag.running) drag.data.reset();
}

// ---- Stage: drag and drop ----

void Stage::start_drag(std::any data, std::unique_ptr<Control> preview, Control* source) {
  InputState& state = *_impl->input;
  // Running without data means that drag_data is calling this, so there is no older drag to end.
  if (state.drag.running && state.drag.data.has_value()) state.end_drag(false);
  if (source && !state.captor) state.captor = source;  // begin_drag ends its press
  state.drag.asked = true;
  state.begin_drag(std::move(data), std::move(preview), {});
}

void Stage::set_drag_preview(std::unique_ptr<Control> preview, Vec2 grip) {
  InputState& state = *_impl->input;
  if (!state.drag.running) return;
  if (state.drag.data.has_value()) return state.show_preview(std::move(preview), grip);
  state.drag.waiting_preview = std::move(preview);
  state.drag.grip = grip;
}

void Stage::cancel_drag() {
  InputState& state = *_impl->input;
  if (state.drag.running && state.drag.data.has_value()) state.end_drag(false);
}

bool Stage::dragging() const { return _impl->input->drag.running; }

const std::any& Stage::drag_data() const { return _impl->input->drag.data; }

}  // namespace qm

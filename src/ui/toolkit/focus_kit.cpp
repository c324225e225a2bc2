/*
 * Decides which control may have the focus and keeps it inside an open modal. attach_modal() ties
 * trap() to a modal's appearing and release() to its hiding or leaving the tree; marks on the
 * modal carry what release() must restore. The list of open modals is shared with can_focus(),
 * which also turns away controls made behind a modal later. The focus is given through grab(),
 * which does nothing while the pointer is in use.
 */
#include "ui/toolkit/focus_kit.h"

#include <algorithm>
#include <vector>

#include "scene/stage.h"
#include "scene/widgets.h"
#include "ui/toolkit/effect_target.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Marks on a modal: the control that had the focus before, the controls that it keeps from the focus, and the function
// that picks its first one.
constexpr std::string_view BEFORE = "focus_before", BLOCKED = "focus_blocked", PREFERRED = "focus_preferred";
using Blocked = std::vector<Ref<Control>>;
using Preferred = std::function<Control*()>;

std::vector<Ref<Control>>& open_modals() {  // in the order in which they were opened
  static std::vector<Ref<Control>> all;
  return all;
}

// By the end of the step other changes of this step have been made, and grab() then checks whether
// the control can still take the focus.
void grab_later(Control& control) {
  control.at_end_of_step([&control] { FocusKit::grab(&control); });
}

Control* preferred_in(const Control& modal) {
  const auto preferred = modal.mark<Preferred>(PREFERRED);
  return preferred ? preferred() : nullptr;
}

void trap(Control& modal) {
  // The mark shows that the trap is already set. Both the visibility signal and the deferred check
  // in attach_modal() can get here, and a second pass would replace the remembered focus and the
  // list of blocked controls.
  if (modal.has_mark(BLOCKED)) return;
  Stage& stage = Stage::get();
  modal.set_mark(BEFORE, Ref<Control>(stage.focused()));
  Blocked blocked;
  for (Control* control : stage.focusable())
    if (control != &modal && !control->is_below(modal)) blocked.emplace_back(control);
  for (const Ref<Control>& control : blocked) control->focus_mode = FocusMode::none;
  modal.set_mark(BLOCKED, std::move(blocked));
  std::erase_if(open_modals(), [](const Ref<Control>& gone) { return !gone; });
  open_modals().emplace_back(modal);
  // Waits so that the code that opens the modal can choose a control itself or hide the modal
  // again.
  modal.at_end_of_step([&modal] {
    const Control* chosen = Stage::get().focused();  // by the code that opened the modal
    if (!modal.visible() || (chosen && chosen->is_below(modal))) return;
    Control* first = preferred_in(modal);
    // A preferred control outside the modal is ignored, since the focus would escape through it.
    FocusKit::grab(first && first->is_below(modal) ? first : FocusKit::first_inside(modal));
  });
}

void release(Control& modal) {
  if (!modal.has_mark(BLOCKED)) return;
  Stage::get().end_double_press();
  // The references may have become null, as controls can disappear while the modal is open.
  for (const Ref<Control>& control : modal.mark<Blocked>(BLOCKED))
    if (control) control->focus_mode = FocusMode::all;
  modal.remove_mark(BLOCKED);
  // Searches the whole list, since modals needn't close in the reverse order of opening. This must
  // precede the deferred grab below, which asks can_focus() and so open_modal().
  std::erase_if(open_modals(), [&modal](const Ref<Control>& open) { return !open || open.get() == &modal; });
  Control* focused = Stage::get().focused();
  if (focused && (focused == &modal || focused->is_below(modal))) Stage::get().clear_focus();
  // The earlier control may be gone or out of the tree; then nothing is focused here.
  if (const auto before = modal.mark<Ref<Control>>(BEFORE); before.in_tree()) grab_later(*before);
}

// Rings a card just outside its outline, since the card covers the inside. Other controls get the theme's ring.
void draw_ring(Control& control, Canvas& canvas) {
  constexpr float GLOW = 12, LINE = 4, BEYOND = 3;
  if (!control.has_focus() || !InputHub::keys_active()) return;  // no ring before the first key press
  const auto* card = dynamic_cast<const EffectTarget*>(&control);
  const Polygon outline = card ? card->card_polygon() : Polygon();
  if (outline.empty()) return canvas.style(*UITheme::focus_box(), {{}, control.size()});
  // The wide, half transparent line goes first, so that the narrow one lies on top of its glow.
  for (const Polygon& ring : shapes::grown(outline, BEYOND)) {
    canvas.polyline(ring, UITheme::ACCENT.with_alpha(0.5f), GLOW, true);
    canvas.polyline(ring, Palette::FOCUS, LINE, true);
  }
}

}  // namespace

// ---- Finding ----

bool FocusKit::can_focus(const Control& control) {
  // Hidden controls and those that trap() has set to none stop here.
  if (control.focus_mode != FocusMode::all || !control.shown()) return false;
  // Controls made behind an open modal aren't among those that it keeps from the focus.
  if (const Control* modal = open_modal(); modal && &control != modal && !control.is_below(*modal)) return false;
  if (const auto* button = dynamic_cast<const Button*>(&control)) return !button->disabled();
  const auto* field = dynamic_cast<const TextField*>(&control);
  return !field || !field->read_only();
}

Control* FocusKit::first_focusable(int least_z) {
  // The modal's own choice comes first, if it is high enough and can take the focus; otherwise the
  // search below decides.
  if (const Control* modal = open_modal()) {  // it opened while no keys were in use
    Control* first = preferred_in(*modal);
    if (first && effective_z(*first) >= least_z && can_focus(*first)) return first;
  }
  Control* highest = nullptr;
  int at = 0;
  for (Control* control : Stage::get().focusable()) {
    const int z = effective_z(*control);
    // The highest control wins, and among equals the first in the stage's order: with z of 0, 5
    // and 5 it is the second. can_focus() comes last, so it runs only for controls that would win.
    if (z >= least_z && (!highest || z > at) && can_focus(*control)) highest = control, at = z;
  }
  return highest;
}

Control* FocusKit::first_inside(Node& node) {
  for (Control* control : Stage::get().focusable())
    if ((control == &node || control->is_below(node)) && can_focus(*control)) return control;
  return nullptr;
}

Control* FocusKit::open_modal() {
  const auto& all = open_modals();
  // Searched from the back, so the latest modal that is shown wins; hidden ones may still be in
  // the list.
  const auto last = std::find_if(all.rbegin(), all.rend(), [](const Ref<Control>& modal) { return modal.shown(); });
  return last == all.rend() ? nullptr : last->get();
}

// ---- Giving ----

void FocusKit::grab(Control* control) {
  // With the pointer in use no control is focused from here, so a modal can be open without any
  // focus inside.
  if (!control || !can_focus(*control) || InputHub::source() == InputHub::Source::pointer) return;
  control->grab_focus();
}

void FocusKit::attach_modal(Control& modal, std::function<Control*()> preferred) {
  modal.keeps_focus = true;
  modal.set_mark(PREFERRED, std::move(preferred));
  modal.on_visibility_changed.connect([&modal] {
    if (!modal.visible())
      release(modal);
    else if (modal.in_tree())
      trap(modal);
  });
  // A modal can leave the tree while still visible. If it was hidden before, release() finds no
  // mark and does nothing.
  modal.on_left.connect([&modal] { release(modal); });
  modal.at_end_of_step([&modal] {  // it may have been built visible
    if (modal.shown()) trap(modal);
  });
}

// Gives a plain control the focus, the ring and the accept key of a button. It handles no pointer
// presses.
void FocusKit::make_pressable(Control& control, std::function<void()> on_press) {
  control.focus_mode = FocusMode::all;
  control.on_draw.connect([&control](Canvas& canvas) { draw_ring(control, canvas); });
  control.on_input.connect([on_press = std::move(on_press)](InputEvent& event) {
    if (!Actions::pressed(event, "ui_accept")) return;
    // Taken first, so that the press is used up whatever on_press does.
    event.take();
    on_press();
  });
}

}  // namespace qm

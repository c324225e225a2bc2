#include "ui/toolkit/modal.h"

#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/modal_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

Modal::Modal(Vec2 least, const Sides& margin, float dark) {
  constexpr Color BACKDROP{0.02f, 0.025f, 0.04f};
  cover();
  hide();
  set_layer(LAYER);
  listen(late);
  auto& backdrop = add<ColorBox>(BACKDROP.with_alpha(dark));
  backdrop.cover();
  backdrop.on_input.connect([this](InputEvent& event) {
    if (event.left_press()) close_view();
  });
  auto& middle = add<Center>();
  middle.cover();
  middle.pointer = Pointer::ignore;
  panel = &middle.adopt(UITheme::modal_panel(least));
  content = &panel->add<Margin>(margin);
  ModalMotion::attach(*this, *panel);
  FocusKit::attach_modal(*this, [this] { return first_focus(); });
}

void Modal::open_view() { ModalMotion::open(*this); }

void Modal::close_view() {
  ModalMotion::close(*this, [this] {
    hide();
    closed();
  });
}

void Modal::late_input(InputEvent& event) {
  if (!shown() || !GameInput::is_cancel(event)) return;
  event.take();
  close_view();
}

}  // namespace qm

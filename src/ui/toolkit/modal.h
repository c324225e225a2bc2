// A dialog over its screen: the screen is dimmed, a panel in the middle holds what the dialog shows. It keeps the focus
// while it is open, and closes on escape, the pad's B or a press beside the panel. Built hidden; its screen owns it.
#pragma once

#include "scene/widgets.h"

namespace qm {

class Modal : public Control {
 public:
  static constexpr int LAYER = 100;  // above all parts of a screen
  // `least` size of the panel, and the room between it and its content. `dark`: how much of the screen is hidden.
  explicit Modal(Vec2 least = {}, const Sides& margin = 22, float dark = 0.82f);

  void open_view();
  void close_view();  // nothing while it is hidden or closing already
  Signal<> closed;    // it is hidden again

  Panel* panel;
  Margin* content;  // what the dialog shows goes in here

  void late_input(InputEvent& event) override;

 protected:
  virtual Control* first_focus() { return nullptr; }  // null: the first that can have it
};

}  // namespace qm

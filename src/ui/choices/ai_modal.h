// The computer as an opponent in a dialog of its own, for screens that lead to a match against it.
#pragma once

#include "ui/toolkit/modal.h"

namespace qm {

class AISetup;

class AIModal : public Modal {
 public:
  AIModal();
  void open();
  Signal<> started;  // the dialog is hidden by then; `closed` is only sent when the player leaves without starting
  AISetup* chooser;
  Button* start_button;

 protected:
  Control* first_focus() override { return start_button; }
};

}  // namespace qm

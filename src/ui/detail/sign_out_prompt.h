// The question before the player signs out on this device. Who holds it does the signing out.
#pragma once

#include "ui/toolkit/modal.h"

namespace qm {

class SignOutPrompt : public Modal {
 public:
  SignOutPrompt();
  void open(bool guest);  // a guest could not come back to the account
  Signal<> confirmed;

  Button *sign_out_button, *stay_button;

 protected:
  Control* first_focus() override { return stay_button; }

 private:
  Label* _text;
};

}  // namespace qm

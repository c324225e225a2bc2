// Asks before a player signs out. Its owner does the signing out.
#pragma once

#include "ui/toolkit/modal.h"

namespace qm {

class SignOutPrompt : public Modal {
 public:
  static constexpr std::string_view TEXT = "auth.sign_out_device_you_can", GUEST_TEXT = "auth.you_playing_as_guest_if";
  SignOutPrompt();
  void open(bool guest);  // a guest would lose the account
  Signal<> confirmed;

 protected:
  Control* first_focus() override { return _stay; }

 private:
  Label* _message;
  Button* _stay;
};

}  // namespace qm

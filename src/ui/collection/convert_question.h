// Asks before all copies above the deck limits become dust, and tells what that brings.
#pragma once

#include "ui/toolkit/modal.h"

namespace qm {

class ConvertQuestion : public Modal {
 public:
  explicit ConvertQuestion(std::function<void()> confirmed);

  struct Extras {
    int cards = 0;
    int64_t dust = 0;
  };
  static Extras preview();  // our own sum; what the player gets is the server's

 protected:
  Control* first_focus() override;

 private:
  Button *_cancel, *_confirm;
};

}  // namespace qm

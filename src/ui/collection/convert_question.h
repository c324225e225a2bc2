// Asks before all copies above the deck limits become dust, and says how much they bring.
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
  static Extras preview();  // our own sum; the server decides what the player gets

 protected:
  Control* first_focus() override;

 private:
  Button *_cancel, *_confirm;
};

}  // namespace qm

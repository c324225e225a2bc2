// Asks a member for the name that others will see. There is no way past it: the present name may be kept, but it has to
// be confirmed.
#pragma once

#include <string>

#include "ui/toolkit/modal.h"

namespace qm {

class NamePrompt : public Modal {
 public:
  NamePrompt();
  void ready() override;
  Task<bool> confirm();  // true: the name is kept, and the prompt is gone
  Signal<> confirmed;

 protected:
  Control* first_focus() override { return _name; }

 private:
  void _check();
  void _tell(const std::string& text, bool error);
  void _submit();
  TextField *_name, *_password;
  Label* _status;
  Button* _confirm;
  bool _busy = false;
};

}  // namespace qm

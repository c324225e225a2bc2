// The ways to meet another player: ranked, the next one who waits, a room of one's own, or a friend's by its code.
#pragma once

#include <string>

#include "scene/widgets.h"

namespace qm {

class OnlineModes : public Column {
 public:
  explicit OnlineModes(bool with_quick);  // a button for a quick match, where nothing else starts one
  Signal<> ranked;
  Signal<std::string, std::string> requested;  // a mode of `Protocol`, and the code of a room or nothing
  void forget_problem();

  Button *ranked_button, *quick_button = nullptr, *create_button, *join_button;
  TextField* code_field;
  Label* status_label;

 private:
  Button& _add(Node& into, const char* name, std::string text, std::string_view variant, std::function<void()> pressed);
  void _join();
};

}  // namespace qm

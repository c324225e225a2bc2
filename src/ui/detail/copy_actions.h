// Trades copies of one item for dust and back, or invests them in its mastery. The compact form, under a card that the
// player lacks, only crafts.
#pragma once

#include <string>

#include "base/listeners.h"
#include "core/player/economy.h"
#include "ui/detail/server_request.h"

namespace qm {

class CopyActions : public Column {
 public:
  explicit CopyActions(std::string item, bool compact = false);
  static bool applies(const std::string& item);  // whether the item can be traded
  static bool wants_craft(const std::string& item, int usable, int limit);
  Signal<> changed;  // an action succeeded

  // Null where there is none
  Button *craft_button = nullptr, *convert_button = nullptr, *invest_button = nullptr;

 private:
  using Action = std::function<Task<EconomyOutcome>()>;
  Button* _add_button(Container& row, const char* node_name, std::string text, std::string_view variant, Action action);
  void _show();
  void _tell(const std::string& problem);
  Task<> _act(Task<EconomyOutcome> action);

  const std::string _item;
  const bool _compact;
  ServerRequest _request{[this](const std::string& refusal) { _tell(refusal); }, [this] { _show(); }};
  Label *_copies = nullptr, *_problem;
  Listening _collection_changes;
};

}  // namespace qm

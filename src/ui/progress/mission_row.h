// One mission: its reward, its goals with the player's progress, and the buttons to claim or swap it.
#pragma once

#include <string>

#include "base/json.h"
#include "scene/widgets.h"

namespace qm {

class MissionRow : public Panel {
 public:
  struct Options {
    bool busy = false;      // an action is under way: nothing can be claimed
    bool may_swap = false;  // on this tab, today
    bool narrow = false;    // a tall window
  };
  MissionRow(const Json& mission, Color color, const Options& options);

  const Json mission;
  Button *claim = nullptr, *swap = nullptr;  // null where there is none

 private:
  void _add_objectives(Column& in);
  void _add_actions(Row& in, const Options& options);
  bool _is(std::string_view state) const { return get_text(mission, "state") == state; }
};

}  // namespace qm

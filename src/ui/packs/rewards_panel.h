// What a match has earned: coins, dust and packs on a rail, and beside them bars of experience that fill. New cards and
// packs are also revealed over the whole screen.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "scene/widgets.h"
#include "ui/packs/reward_delta.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

class RewardReveal;

class RewardsPanel : public Column {
 public:
  static constexpr size_t MAX_MASTERY_ROWS = 3;

  RewardsPanel() : Column(12) { name = "RewardsPanel"; }
  void show_delta(const RewardDelta& delta);  // replaces what the panel showed before
  void show_note(const std::string& text);
  void lead_with(std::function<std::unique_ptr<Control>()> part);  // a part above all others, from now on
  RewardReveal* celebrate(const RewardDelta& delta);               // null when there is nothing to reveal or no display
  void resized() override;

 private:
  void _count(const RewardDelta& delta);
  std::function<std::unique_ptr<Control>()> _lead;
  std::optional<RewardDelta> _counted;
  TouchKit::Form _built_for{};
  std::string _note;
  void _add_progress(Column& in, const RewardDelta& delta);
  void _add_things(Column& in, const RewardDelta& delta);
  void _open_cards(const std::vector<std::string>& items);
};

}  // namespace qm

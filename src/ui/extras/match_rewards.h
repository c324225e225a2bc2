// What an online match has earned. The game server counts it after the match: until then, and for players who earn
// nothing, a note says so.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/json.h"
#include "scene/widgets.h"

namespace qm {

class MatchRewards : public Column {
 public:
  static constexpr int ATTEMPTS = 4;
  static constexpr double FIRST_WAIT = 1.5, WAIT = 2;  // seconds before each look at the collection

  MatchRewards();
  void ready() override;

  static std::unique_ptr<Label> note(const std::string& text);
  static std::vector<std::string> gains(const Json& before, const Json& after);  // between two collections, as lines

 private:
  Task<> _ask();
  void _show_note(std::string_view key);
};

}  // namespace qm

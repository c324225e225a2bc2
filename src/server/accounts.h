// What the match server asks the account service. Without one, only guests can play.
#pragma once

#include <string>

namespace qm {

struct Account {
  std::string id;      // stays the same for good
  std::string name;    // shown to the rival
  double rating = 0;   // in the ranked queue
  bool guest = false;  // owns nothing, so that nothing is limited
};

class Accounts {
 public:
  virtual ~Accounts() = default;
  enum class Answer { known, invalid, unavailable };
  virtual Answer find(const std::string& token, Account& account) = 0;
};

}  // namespace qm

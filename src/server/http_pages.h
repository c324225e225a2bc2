// Answers the HTTP requests that come through the match server's door; the account service is one of these.
//
// All that came in between two looks at the sockets is one round. Its answers leave only after `commit`, so that one
// commit serves them all, and nobody hears of a change that did not last.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/door.h"

namespace qm {

class HttpPages {
 public:
  virtual ~HttpPages() = default;

  // Answers now or in any later round, once.
  using Answer = std::function<void(PageReply reply)>;
  virtual void take(const PageRequest& request, const Answer& answer) = 0;

  virtual std::vector<std::string> logins() const { return {}; }  // ways to sign in that work here

  // Ends every round, also one without requests. False: nothing of this round lasts, and its answers become refusals.
  virtual bool commit() { return true; }
};

}  // namespace qm

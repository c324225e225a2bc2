// A newcomer's first match on this device: a lent deck against the weakest opponent, the same deal every time.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace qm {

class LocalSession;

struct TutorialMatch {
  static std::shared_ptr<LocalSession> make_local_session(int64_t seed);  // below 0: another deal each time
  static void prepare_local();                                            // makes it the next match
  static std::string rival_name();                                        // also where a server runs it
};

}  // namespace qm

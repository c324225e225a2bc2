// Part of every benchmark program. It gives the program a user folder of its own: a benchmark changes none of the
// player's settings, decks and saved games, and none of them changes what it measures. Nor does luck: each run draws
// the same numbers.
#include <unistd.h>

#include <cstdlib>
#include <string>

#include "base/files.h"

namespace qm {
namespace {

const struct OwnFolder {
  const std::string path = "/tmp/quillmark-bench-" + std::to_string(getpid());
  OwnFolder() {
    setenv("QUILLMARK_USER_DIR", path.c_str(), 1);
    setenv("QUILLMARK_SEED", "1", 0);
  }
  ~OwnFolder() { delete_folder(path); }
} own_folder;

}  // namespace
}  // namespace qm

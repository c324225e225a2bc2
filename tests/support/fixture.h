// What the tests of every room share: each test starts from a fresh process state, with an empty user folder of its own
// and clocks that stand until the test moves them.
//
//   class DeckStoreTest : public qm::Fixture {};
//   TEST_F(DeckStoreTest, ...) { write_user_file("decks.json", "{}"); ... advance(2.0); }
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>
#include <string_view>

#include "base/clock.h"
#include "base/digest.h"
#include "base/files.h"
#include "base/platform.h"
#include "base/task.h"

namespace qm {

// A test that needs no fixture must not find or leave files in the developer's own user folder either.
inline const int NO_REAL_USER_FOLDER =
    setenv("QUILLMARK_USER_DIR", (testing::TempDir() + "quillmark-tests").c_str(), 1);

class Fixture : public testing::Test {
 protected:
  static constexpr double START = 1'800'000'000;  // the unix time at which every test begins, 2027-01-15

  Fixture() : _folder(testing::TempDir() + "quillmark-" + to_hex(random_bytes(8))) {
    reset_process_state();
    set_user_folder(_folder);
    set_device_locale("en_US");
    set_unix_time(START);
    set_steady_ms(0);
  }
  ~Fixture() override {
    reset_process_state();
    delete_folder(_folder);
  }

  // Files of the player
  bool write_user_file(std::string_view name, std::string_view content) { return write_file(user_path(name), content); }
  std::string read_user_file(std::string_view name) { return read_file(user_path(name)); }

  // Time: both clocks and the scheduler move together, frame by frame.
  void advance(double seconds, double frame = 1.0 / 60) {
    for (double left = seconds; left > 1e-9; left -= frame) {
      const double dt = left < frame ? left : frame;
      _passed += dt;
      set_unix_time(START + _passed);
      set_steady_ms(static_cast<int64_t>(_passed * 1000 + 0.5));
      Scheduler::main().end_step();
      Scheduler::main().step(dt);
    }
  }

 private:
  std::string _folder;
  double _passed = 0;
};

}  // namespace qm

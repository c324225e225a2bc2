// Fixture for tests of the player's files: each test starts with an empty user folder of its own and a fresh process
// state.
#pragma once

#include <gtest/gtest.h>

#include "base/files.h"
#include "base/platform.h"

namespace qm {

class PlayerFolder : public testing::Test {
 public:
  PlayerFolder() {
    reset_process_state();
    _folder = testing::TempDir() + "quillmark_" + testing::UnitTest::GetInstance()->current_test_info()->name();
    delete_folder(_folder);
    set_user_folder(_folder);
  }
  ~PlayerFolder() override {
    delete_folder(_folder);
    reset_process_state();
  }

 private:
  std::string _folder;
};

}  // namespace qm

// The whole game without a display, wired as the program wires it.
#pragma once

#include "ui/install_game.h"
#include "ui/toolkit/play.h"

namespace qm {

class GameTest : public PlayTest {
 protected:
  explicit GameTest(bool motion = false) : PlayTest(motion) { install_game(); }
};

}  // namespace qm

// The screens of the game and what its rooms ask of each other, wired together. The program calls it once at start-up,
// tests of the way from screen to screen each time.
#pragma once

namespace qm {

void install_game();  // after install_agents

}  // namespace qm

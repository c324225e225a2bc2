// The nodes that give telemetry and the Steam client their share of every frame. They live for the whole run.
#pragma once

namespace qm {

class Stage;

void install_platform_agents(Stage& stage);  // before the first screen

}  // namespace qm

// The nodes that live for the whole run and serve every screen: sound, music, input, touch, fonts.
#pragma once

namespace qm {

class Stage;

void install_agents(Stage& stage);  // before the first screen

}  // namespace qm

/*
 * Adds the lasting nodes to the stage's root, then routes messages about saved files to the
 * player. The nodes are children of the root, not of a screen.
 */
#include "ui/toolkit/agents.h"

#include "base/config_file.h"
#include "core/i18n.h"
#include "core/player/deck_store.h"
#include "core/player/saved_record.h"
#include "core/settings.h"
#include "scene/stage.h"
#include "ui/toolkit/font_installer.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/music_agent.h"
#include "ui/toolkit/sfx_agent.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

// Picks up decks that another window of the game has saved, before the player changes them in this one.
class OtherWindows : public Node {
 public:
  OtherWindows() {
    name = "OtherWindows";
    updates(true);
    // Without this, decks saved in another window would go unnoticed during a pause.
    run_while_paused(true);
  }
  void update(double) override { DeckStore::hear_others(); }
};

}  // namespace

void install_agents(Stage& stage) {
  stage.set_unit_scale(TouchKit::unit_scale);
  Node& root = stage.root();
  root.add<SfxAgent>();
  root.add<MusicAgent>();
  root.add<InputHub>();
  root.add<TouchHub>();
  root.add<FontInstaller>();
  root.add<OtherWindows>();
  // Has to be set before the loop below, which reports each damaged file through it.
  tell_of_saved_file = InputHub::show_toast;
  Settings::on_unsaved = tell_unsaved;
  for (const std::string& kept : ConfigFile::take_damaged()) tell_of_saved_file(tr("saves.damaged_s", kept));
}

}  // namespace qm

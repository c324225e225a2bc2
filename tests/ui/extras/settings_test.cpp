#include "core/settings.h"
#include "cardkit/kit_card.h"
#include "platform/telemetry.h"
#include "ui/battle/turn_playback.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/character_avatar.h"
#include "ui/extras/around.h"
#include "ui/extras/settings_modal.h"
#include "ui/toolkit/sfx.h"

namespace qm {
namespace {

class SettingsTest : public Around {
 protected:
  ~SettingsTest() override { TurnPlayback::speed_index = 0; }
  SettingsModal& modal() { return *widget<SettingsModal>(); }
  void open_settings() {
    open_played();
    stage.click(*ui().settings_button);
    stage.settle();
  }
};

TEST_F(SettingsTest, TheSpeedIsKeptForTheRunAndNeverSaved) {
  open_settings();
  const std::string normal = modal().speed_button->text();
  stage.click(*modal().speed_button);
  stage.click(*modal().speed_button);
  EXPECT_EQ(battle().playback_speed, 2.2);
  open_settings();
  EXPECT_EQ(battle().playback_speed, 2.2) << "the next match of the run";
  stage.click(*modal().speed_button);
  EXPECT_EQ(modal().speed_button->text(), normal);
}

TEST_F(SettingsTest, EveryChoiceIsSavedAtOnceAndOtherKeysStay) {
  Settings::save("ai_personality", "tempo");
  open_settings();
  const int level = Sfx::level_index();
  KitCard& card = *ui().hand_box->all<KitCard>().front();
  const CharacterAvatar& portrait = *screen().all<CharacterAvatar>().front();
  EXPECT_TRUE(card.layer_file(0) != "" && portrait.has_art());
  for (Button* row : {modal().fx_button, modal().sound_button, modal().art_button, modal().hints_button,
                      modal().usage_button, modal().errors_button}) {
    const std::string before = row->text();
    stage.click(*row);
    EXPECT_NE(row->text(), before) << row->name;
  }
  EXPECT_TRUE(Fx::is_reduced());
  EXPECT_NE(Sfx::level_index(), level);
  EXPECT_EQ(Telemetry::usage_choice(), "yes");
  EXPECT_FALSE(Telemetry::errors_on());
  EXPECT_TRUE(Settings::flag("reduce_effects"));
  EXPECT_EQ(Settings::level("sound_level"), Sfx::level_index());
  EXPECT_EQ(Settings::text("hints"), "always");
  EXPECT_EQ(Settings::text("variant"), ArtVariant::current());
  EXPECT_TRUE(card.layer_file(0) == "" && !portrait.has_art()) << "what is on the screen changes too";
  EXPECT_EQ(Settings::text("ai_personality"), "tempo");
  Fx::set_reduced(false);
}

TEST_F(SettingsTest, EscapeClosesItAloneAndTheWaysOutAsk) {
  open_settings();
  press(Key::escape);
  EXPECT_FALSE(modal().is_open());
  EXPECT_FALSE(ui().result->is_open());
  for (Button* way : {modal().menu_button, modal().forfeit_button}) {
    stage.click(*ui().settings_button);
    stage.click(*way);
    EXPECT_FALSE(modal().is_open());
    EXPECT_TRUE(ui().result->is_open());
    press(Key::escape);
    EXPECT_FALSE(ui().result->is_open());

    stage.click(*ui().settings_button);
    press(Key::down);
    way->grab_focus();
    press(Key::enter), press(Key::enter);
    EXPECT_TRUE(ui().result->is_open()) << "the second press is no answer";
    press(Key::escape);
    stage.run_for(0.5);
  }
}

}  // namespace
}  // namespace qm

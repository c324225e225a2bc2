/*
 * Plays effects and music and reads back what the agents hold: the last recording of an effect,
 * the number of sounding voices, the music's track and volume. Effects go through Sfx to the
 * installed agent and music through MusicAgent::ask. Both follow the one saved level that Sfx
 * steps through, so a change of level also reaches the music.
 */
#include "core/catalogue/event_kind.h"
#include "core/settings.h"
#include "ui/toolkit/music_agent.h"
#include "ui/toolkit/play.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/sfx_agent.h"

namespace qm {
namespace {

class SoundTest : public PlayTest {
 protected:
  int last(std::string_view effect) { return agent.last_variant(effect); }
  int playing() {
    int count = 0;
    for (const Voice& voice : agent.voices()) count += voice.playing();
    return count;
  }
  // Bound after the base constructor has installed the agents; Sfx::agent has to be set by then.
  SfxAgent& agent = *Sfx::agent;
};

TEST_F(SoundTest, TheLevelIsSavedAndGoesRound) {
  std::string way;
  // Starts at index 1 and goes 2, 3, 0, 1. The fifth step leaves it at 2, or 30%, so the boom
  // below can be heard.
  for (int i = 0; i < 5; ++i) {
    way += Sfx::level_text() + "/" + std::to_string(Settings::level("sound_level")) + " ";
    Sfx::cycle_level();
  }
  EXPECT_EQ(way, "Sound: 60%/1 Sound: 30%/2 Sound: off/3 Sound: 100%/0 Sound: 60%/1 ");
  Sfx::play("boom");
  EXPECT_GT(playing(), 0);
  // An index past the end is held at the last one, 3, which is off.
  Sfx::set_level_index(7);
  EXPECT_EQ(Sfx::level_index(), 3);
  EXPECT_EQ(playing(), 0) << "off is silent at once, without a click";
}

TEST_F(SoundTest, EveryEffectHasItsRecordings) {
  for (const SfxBank::Effect& effect : SfxBank::EFFECTS) {
    for (int i = 1; i <= effect.variants; ++i) EXPECT_TRUE(SfxBank::stream(effect.name, i)) << effect.name << i;
    // The number after the last must have no file, or the table would count one recording too few.
    EXPECT_EQ(SfxBank::path_of(effect.name, effect.variants + 1), "") << effect.name;
  }
  EXPECT_TRUE(SfxBank::stream("last_blow", 1));
  MusicAgent& music = *stage.root().child_as<MusicAgent>("MusicAgent");
  for (const auto& [track, file] : MusicAgent::TRACKS) EXPECT_TRUE(music.stream_of(track)) << file;
  EXPECT_FALSE(music.stream_of("siege"));
}

TEST_F(SoundTest, VoicesTakeTurnsAndNoRecordingComesTwice) {
  // 0 stands for an effect not played yet, so the first round passes with any recording.
  for (int i = 0, before = 0; i < 30; ++i, before = last("hit")) {
    Sfx::play("hit");
    EXPECT_NE(last("hit"), before);
  }
  // No time passes between the thirty hits, so none of them ends; voices are reused and their
  // number stays at the limit.
  EXPECT_EQ(playing(), SfxAgent::VOICES);
  Sfx::play_event(EventKind::summon);
  Sfx::play_event(EventKind::moon_phase);
  Sfx::play_moment("reward");
  EXPECT_TRUE(last("deploy") && last("chime"));
  EXPECT_EQ(Sfx::effect_of(EventKind::life_lost), "heavy_hit");
}

TEST_F(SoundTest, ButtonsClickUnlessTheySoundThemselves) {
  Button& silent = button(stage.root(), {0, 0, 100, 50}, "silent");
  silent.set_mark("silent", true);
  stage.click(silent);
  EXPECT_EQ(last("click"), 0);
  Button& other = button(stage.root(), {0, 100, 100, 50}, "other");
  stage.settle();
  stage.move_pointer({50, 125});
  stage.press_pointer();
  EXPECT_NE(last("click"), 0) << "as it goes down";
  stage.release_pointer();
  other.free_later();
}

TEST_F(SoundTest, OneTrackPlaysOnUntilAnotherIsAskedFor) {
  // The music starts only when a display is assumed. Once the flag is set again at the end, a
  // track still becomes current but stays silent.
  set_no_display(false);
  MusicAgent& music = *stage.root().child_as<MusicAgent>("MusicAgent");
  MusicAgent::ask("menu");
  EXPECT_TRUE(music.player().playing());
  EXPECT_NEAR(music.player().volume_db(), -13.44f, 0.01f);
  Sfx::set_level_index(3);
  stage.frame();
  // Off turns the volume down to -80 dB and lets the track run on.
  EXPECT_EQ(music.player().volume_db(), -80);
  EXPECT_TRUE(music.player().playing());
  // There is no recording of this name, so asking for it stops the track before.
  MusicAgent::ask("siege");
  EXPECT_FALSE(music.player().playing());
  set_no_display(true);
  MusicAgent::ask("battle");
  EXPECT_EQ(music.current(), "battle");
  EXPECT_FALSE(music.player().playing());
}

}  // namespace
}  // namespace qm

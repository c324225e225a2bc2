/*
 * Checks how WAV and Vorbis files are loaded and how a voice runs from play() to its finished
 * signal. The WAV files are built in memory by wav(), written to the user folder and loaded from
 * there by path. Playback is timed first against a steady clock set by hand, with a stage.frame()
 * after each step of it, then against the real clock on a device that makes no sound.
 */
#include "scene/audio.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "scene/stage.h"
#include "support/fixture.h"

namespace qm {
namespace {

std::string wav(int rate, int bytes_a_sample, int frames) {
  std::string file;
  const auto put = [&](uint32_t value, int bytes) {
    for (int i = 0; i < bytes; ++i) file += static_cast<char>(value >> (8 * i));
  };
  const int length = frames * bytes_a_sample;
  file += "RIFF", put(36 + length, 4), file += "WAVEfmt ";
  // One channel of PCM: with rate 8000 and 2 bytes a sample, a second takes 16000 bytes, a frame 2
  // bytes and a sample 16 bits.
  put(16, 4), put(1, 2), put(1, 2), put(rate, 4), put(rate * bytes_a_sample, 4), put(bytes_a_sample, 2),
      put(bytes_a_sample * 8, 2);
  file += "data", put(length, 4), file.append(length, '\0');
  return file;
}

class AudioTest : public Fixture {
 protected:
  SoundRef sound(const std::string& name, const std::string& bytes) {
    write_user_file(name, bytes);
    return Sound::load(user_path(name));
  }
  SoundRef tone() { return Sound::load(std::filesystem::absolute("tests/scene/long_tone.ogg")); }
  Stage stage{{.display = false}};
};

TEST_F(AudioTest, ReadsWavAndVorbisAndShrugsAtTheRest) {
  EXPECT_EQ(Sound::load(user_path("missing.ogg")), nullptr);
  EXPECT_EQ(sound("broken.ogg", "OggS and nothing more"), nullptr);
  // The header alone is 44 bytes long, so 30 bytes end inside the format chunk.
  EXPECT_EQ(sound("cut.wav", wav(8000, 2, 800).substr(0, 30)), nullptr);
  for (const int bytes : {1, 2, 3, 4}) {
    const SoundRef loaded = sound(std::to_string(bytes) + ".wav", wav(8000, bytes, 800));
    ASSERT_NE(loaded, nullptr);
    EXPECT_DOUBLE_EQ(loaded->seconds(), 0.1);
  }
  const SoundRef vorbis = tone();
  ASSERT_NE(vorbis, nullptr);
  EXPECT_NEAR(vorbis->seconds(), 13, 0.1);
  EXPECT_EQ(vorbis, tone()) << "shared by path";
}

TEST_F(AudioTest, ASilentVoiceTakesItsTime) {
  set_steady_ms(1000);
  Voice voice;
  int finished = 0;
  voice.on_finished.connect([&] { ++finished; });
  voice.play(nullptr);
  EXPECT_FALSE(voice.playing());
  // One second of sound played at 2 lasts half a second: begun at 1000, it still plays at 1400 and
  // is over at 1500.
  voice.play(sound("a.wav", wav(8000, 2, 8000)), 0, 2);
  set_steady_ms(1400);
  stage.frame();
  EXPECT_TRUE(voice.playing());
  set_steady_ms(1500);
  stage.frame();
  EXPECT_FALSE(voice.playing());
  EXPECT_EQ(finished, 1);
  voice.play(sound("a.wav", wav(8000, 2, 8000)));
  voice.stop();
  set_steady_ms(9000);
  stage.frame();
  EXPECT_EQ(finished, 1) << "not after stop";
}

// The sound library's own silent output plays in real time.
TEST_F(AudioTest, PlaysAndStreamsOnADevice) {
  setenv("ALSOFT_DRIVERS", "null", 1);
  set_no_display(false);
  use_system_clocks();
  Voice effect, music, loop;
  std::string finished;
  effect.on_finished.connect([&] { finished += "effect "; });
  music.on_finished.connect([&] {
    finished += "music ";
    effect.stop();
  });
  loop.on_finished.connect([&] { finished += "loop "; });
  effect.play(sound("a.wav", wav(8000, 2, 400)));
  // The tone of 13 seconds takes about 0.22 seconds at 60, the effect 400 / 8000 = 0.05. That
  // fixes the order of their signals and the 0.15 below.
  music.play(tone(), -6, 60);
  loop.set_loops(true);
  loop.play(tone(), -80, 60);
  const double start = steady_seconds();
  while (steady_seconds() - start < 5 && (effect.playing() || music.playing())) stage.frame(0.001);
  EXPECT_EQ(finished, "effect music ");
  EXPECT_GT(steady_seconds() - start, 0.15) << "it really played";
  EXPECT_TRUE(loop.playing());
  stop_all_sound();
  EXPECT_FALSE(loop.playing());
}

}  // namespace
}  // namespace qm

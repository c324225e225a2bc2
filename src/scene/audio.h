// Sounds from Ogg Vorbis and WAV files, and the voices that play them. A missing file is silent, never an error.
// Without a sound device or a display, voices are silent too, but still end when the sound would have ended.
#pragma once

#include <memory>
#include <string>

#include "scene/signal.h"

namespace qm {

class Sound {
 public:
  // From the game's data or an absolute path; shared by path; null when missing or broken.
  static std::shared_ptr<Sound> load(const std::string& path);
  double seconds() const;
  ~Sound();

  struct Data;
  Data& data() const { return *_data; }

 private:
  Sound();
  std::unique_ptr<Data> _data;
};
using SoundRef = std::shared_ptr<Sound>;

// Plays one sound at a time; a new one replaces it.
class Voice {
 public:
  Voice();
  ~Voice();
  Voice(const Voice&) = delete;
  Voice& operator=(const Voice&) = delete;

  void play(SoundRef sound, float volume_db = 0, float pitch = 1);
  void stop();
  bool playing() const;
  void set_volume_db(float volume);
  float volume_db() const { return _volume; }
  void set_loops(bool on);  // without a gap or on_finished; applies from the next play() on
  Signal<> on_finished;     // the sound ended by itself, not by stop(). Sent from Stage's frame.

  bool poll();         // once a frame: fills the stream; true when the sound has ended. Stage calls it.
  void lose_device();  // before it is closed; Stage calls it

 private:
  struct Player;
  std::unique_ptr<Player> _player;
  float _volume = 0;
  bool _loops = false;
};
void stop_all_sound();

}  // namespace qm

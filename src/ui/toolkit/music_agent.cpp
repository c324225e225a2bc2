/*
 * Keeps a single voice looping and matches its loudness to the sound settings at each update.
 * `ask` looks the agent up in the stage tree, and `play` stops the old sound before it starts the
 * new one. If the part "music" is absent, `play` notes the wish and `update` starts that track
 * once the part is there.
 */
#include "ui/toolkit/music_agent.h"

#include <cmath>

#include "base/files.h"
#include "base/platform.h"
#include "scene/stage.h"
#include "ui/toolkit/sfx.h"

namespace qm {

MusicAgent::MusicAgent() {
  name = "MusicAgent";
  run_while_paused(true);
  updates(true);
  _player.set_loops(true);
}

void MusicAgent::ask(std::string_view track) {
  Node* agent = Stage::exists() ? Stage::get().at_path("/root/MusicAgent") : nullptr;
  if (auto* music = dynamic_cast<MusicAgent*>(agent)) music->play(track);
}

void MusicAgent::play(std::string_view track) {
  if (track == _current && _player.playing()) return;
  _current = track;
  _waits = !has_part("music");
  _player.stop();
  const SoundRef sound = no_display() ? nullptr : stream_of(track);
  if (sound) _player.play(sound, _volume_db());
}

void MusicAgent::stop() {
  _current.clear();
  _player.stop();
}

SoundRef MusicAgent::stream_of(std::string_view track) {
  if (const auto found = _streams.find(track); found != _streams.end()) return found->second;
  for (const auto& [name, file] : TRACKS)
    if (name == track && has_part("music")) {
      const std::string path = data_path(std::string(DIR) + std::string(file));
      // A missing file is remembered as null, but an absent part is not, so a later call can still
      // load.
      return _streams[std::string(track)] = file_exists(path) ? Sound::load(path) : nullptr;
    }
  return nullptr;
}

float MusicAgent::_volume_db() {
  // The floor keeps log10 finite at level 0; level 0.5 gives about -15 dB.
  return Sfx::is_on() ? BASE_DB + 20 * std::log10(std::max(Sfx::level(), 0.0001f)) : SILENT_DB;
}

void MusicAgent::update(double) {
  if (_waits && has_part("music")) play(std::string(_current));
  if (!_current.empty()) _player.set_volume_db(_volume_db());
}

}  // namespace qm

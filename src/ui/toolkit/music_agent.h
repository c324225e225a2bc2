// Plays one piece of music without end: "menu" or "battle". Screens ask for theirs as they open, and the same one plays
// on without a break. Lives for the whole run at "/root/MusicAgent".
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "scene/audio.h"
#include "scene/node.h"

namespace qm {

class MusicAgent : public Node {
 public:
  static constexpr std::string_view DIR = "assets/audio/music/";
  static constexpr std::pair<std::string_view, std::string_view> TRACKS[] = {{"menu", "menu_loop.ogg"},
                                                                             {"battle", "battle_loop.ogg"}};
  static constexpr float BASE_DB = -9, SILENT_DB = -80;

  MusicAgent();
  static void ask(std::string_view track);  // of the agent of this run, if there is one

  void play(std::string_view track);  // an unknown one stops the music
  void stop();
  const std::string& current() const { return _current; }  // asked for last; empty when stopped
  const Voice& player() const { return _player; }
  SoundRef stream_of(std::string_view track);
  void update(double dt) override;

 private:
  static float _volume_db();
  Voice _player;
  std::string _current;
  bool _waits = false;                                    // a page has not fetched its music yet
  std::map<std::string, SoundRef, std::less<>> _streams;  // null: the file is missing
};

}  // namespace qm

// Plays the sound effects, and lets every button of every screen click when it goes down. A button with the mark
// "silent" has a sound of its own. Lives for the whole run; screens call Sfx.
#pragma once

#include <array>
#include <map>
#include <string>

#include "base/random.h"
#include "scene/audio.h"
#include "scene/node.h"
#include "ui/toolkit/sfx_bank.h"

namespace qm {

class SfxAgent : public Node {
 public:
  static constexpr int VOICES = 10;  // the eleventh sound cuts off the oldest one
  static constexpr std::string_view SILENT = "silent";

  SfxAgent();
  void entered() override;
  void left() override;

  // For Sfx
  void play(const SfxBank::Effect& effect, float volume_db, float pitch);
  void apply_level();

  const std::array<Voice, VOICES>& voices() const { return _voices; }
  int last_variant(std::string_view effect) const;  // 0: not played yet

 private:
  int _pick_variant(const SfxBank::Effect& effect);
  std::array<Voice, VOICES> _voices;
  int _next = 0;
  std::map<std::string, int, std::less<>> _last;
  Rng _rng;
};

}  // namespace qm

/*
 * Plays effects on a fixed ring of voices, each time with a chosen recording and a random shift of
 * pitch. The node registers itself as Sfx::agent on entering the tree, and its button clicks take
 * the way through Sfx::play, so they follow the player's level too.
 */
#include "ui/toolkit/sfx_agent.h"

#include "scene/widgets.h"
#include "ui/toolkit/sfx.h"

namespace qm {

SfxAgent::SfxAgent() : _rng(Rng::random()) {
  name = "SfxAgent";
  run_while_paused(true);
  Button::any_down.connect(*this, [](Button& button) {
    if (!button.has_mark(SILENT)) Sfx::play("click");
  });
}

void SfxAgent::entered() { Sfx::agent = this; }
void SfxAgent::left() {
  // Another agent may have entered since; its registration must stay.
  if (Sfx::agent == this) Sfx::agent = nullptr;
}

int SfxAgent::last_variant(std::string_view effect) const {
  const auto found = _last.find(effect);
  return found == _last.end() ? 0 : found->second;
}

// Never the same recording twice in a row.
int SfxAgent::_pick_variant(const SfxBank::Effect& effect) {
  int variant = _rng.range(1, effect.variants);
  int& last = _last.try_emplace(std::string(effect.name), 0).first->second;
  // A repeat moves on to the next recording and wraps: of 3, variant 3 becomes 3 % 3 + 1 = 1. An
  // effect with a single recording stays at 1.
  if (variant == last) variant = variant % effect.variants + 1;
  return last = variant;
}

void SfxAgent::play(const SfxBank::Effect& effect, float volume_db, float pitch) {
  const SoundRef sound = SfxBank::stream(effect.name, _pick_variant(effect));
  if (!sound) return;
  Voice& voice = _voices[_next];
  // Moves on only after a sound was found, so a missing recording cuts off no voice.
  _next = (_next + 1) % VOICES;
  const float spread = effect.pitch_spread * static_cast<float>(_rng.real(-1, 1));
  voice.play(sound, volume_db + effect.volume_db, pitch * (1 + spread));
}

void SfxAgent::apply_level() {
  if (Sfx::is_on()) return;
  for (Voice& voice : _voices) voice.stop();
}

}  // namespace qm

/*
 * Finds effects in the fixed tables and loads their recordings on demand. stream() ties the steps
 * together: it checks the name, looks for the file and keeps the result, found or not, for later
 * calls.
 */
#include "ui/toolkit/sfx_bank.h"

#include <map>

#include "base/files.h"

namespace qm {

std::vector<std::string_view> SfxBank::names() {
  std::vector<std::string_view> all;
  for (const Effect& effect : EFFECTS) all.push_back(effect.name);
  return all;
}

const SfxBank::Effect* SfxBank::find(std::string_view name) {
  for (const Effect& effect : EFFECTS)
    if (effect.name == name) return &effect;
  // Found by name like the others, but absent from names(), which lists only EFFECTS.
  return name == LAST_BLOW.name ? &LAST_BLOW : nullptr;
}

std::string SfxBank::path_of(std::string_view effect, int variant) {
  const std::string name = std::string(DIR) + std::string(effect) + "_" + std::to_string(variant);
  // An .ogg file wins over a .wav of the same name.
  for (const char* ending : {".ogg", ".wav"})
    if (const std::string path = data_path(name + ending); file_exists(path)) return path;
  return "";
}

SoundRef SfxBank::stream(std::string_view effect, int variant) {
  static std::map<std::pair<std::string_view, int>, SoundRef> loaded;  // by the name in the table; null: there is none
  const Effect* row = find(effect);
  if (!row) return nullptr;
  // The key views the name in the constant table, not the caller's text, which may be gone by the
  // next call.
  const auto [place, is_new] = loaded.try_emplace({row->name, variant});
  if (!is_new) return place->second;
  const std::string path = path_of(effect, variant);
  // The empty entry is removed so that a later call looks again; left in, it would keep the effect
  // silent for good.
  if (path.empty() && !has_part("match")) return loaded.erase(place), nullptr;  // the file is still on its way
  if (!path.empty()) place->second = Sound::load(path);
  return place->second;
}

}  // namespace qm

/*
 * Turns events, moments and effect names into calls to the sound agent at the player's level.
 * Events and moments are first looked up in tables that give an effect name; both then go through
 * play(), which drops the request when sound is off, the name is unknown or no agent is there. The
 * level is read from the settings on first use and then kept in a static until it is changed or
 * reset.
 */
#include "ui/toolkit/sfx.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/platform.h"
#include "core/catalogue/event_kind.h"
#include "core/i18n.h"
#include "core/settings.h"
#include "ui/toolkit/sfx_agent.h"

namespace qm {

std::string Sfx::settings_path;

namespace {

constexpr int UNREAD = -1;

int& current_level() {
  // The reset handler is registered once, with the first call. It may call current_level() itself
  // because it runs later, when the static already exists.
  static int level = [] {
    on_reset([] {
      current_level() = UNREAD;
      Sfx::settings_path.clear();
    });
    return UNREAD;
  }();
  return level;
}

std::string settings_file() { return Sfx::settings_path.empty() ? Settings::path() : Sfx::settings_path; }

constexpr std::pair<EventKind, std::string_view> EVENTS[] = {
    {EventKind::deploy, "deploy"},
    {EventKind::summon, "deploy"},
    {EventKind::hit, "hit"},
    {EventKind::clash, "hit"},
    {EventKind::recoil, "hit"},
    {EventKind::spell_hit, "hit"},
    {EventKind::poison, "hit"},
    {EventKind::burn, "hit"},
    {EventKind::base_damage, "heavy_hit"},
    {EventKind::base_hit, "heavy_hit"},
    {EventKind::death_hit, "heavy_hit"},
    {EventKind::life_lost, "heavy_hit"},
    {EventKind::spell, "spell"},
    {EventKind::heal, "heal"},
    {EventKind::heal_base, "heal"},
    {EventKind::buff, "buff"},
    {EventKind::install, "buff"},
    {EventKind::shield, "buff"},
    {EventKind::evolve, "buff"},
    {EventKind::death, "death"},
    {EventKind::draw, "draw"},
    {EventKind::turn, "turn"},
    {EventKind::order_reveal, "reveal"},
    {EventKind::reveal, "reveal"},
    {EventKind::objective, "chime"},
};
constexpr std::pair<std::string_view, std::string_view> MOMENTS[] = {
    {"takeover", "slam"}, {"reveal", "whoosh"},       {"boom", "boom"},
    {"reward", "chime"},  {"pack_open", "open_pack"}, {"transition", "transition"},
};

template <class Table, class Name>
std::string_view look_up(const Table& table, const Name& name) {
  // Searched in order, so the first row with a key wins and a second one would never be reached.
  for (const auto& [key, effect] : table)
    if (key == name) return effect;
  return "";
}

}  // namespace

// ---- The level ----

int Sfx::level_index() {
  int& level = current_level();
  // Read only while UNREAD: a settings_path set after the first call does not change the level
  // already held.
  if (level == UNREAD) level = Settings::level(KEY, settings_file());
  return level;
}

std::string Sfx::level_text() {
  // Rounded because a factor such as 0.6f is not exact, so 100 times it need not be a whole
  // number.
  return is_on() ? tr("settings.sound_n", std::lround(level() * 100)) : tr("settings.sound_off");
}

// Wraps from off to full: (3 + 1) % 4 = 0.
void Sfx::cycle_level() { set_level_index((level_index() + 1) % static_cast<int>(std::size(LEVELS))); }

void Sfx::set_level_index(int index) {
  current_level() = std::clamp(index, 0, static_cast<int>(std::size(LEVELS)) - 1);
  Settings::save(KEY, level_index(), settings_file());
  if (agent) agent->apply_level();
  // Comes last, so the player hears the click at the new level, or nothing if that is off.
  play("click");
}

// ---- Playing ----

void Sfx::play(std::string_view effect, float volume_db, float pitch) {
  const SfxBank::Effect* found = SfxBank::find(effect);
  if (!is_on() || !found || !agent) return;
  // Turns the factor into decibels and adds it: 0.6 gives about -4.4 dB, 0.3 about -10.5 dB. The
  // is_on() check above keeps 0 out, whose logarithm is minus infinity.
  agent->play(*found, volume_db + 20 * std::log10(level()), pitch);
}

std::string_view Sfx::effect_of(EventKind kind) { return look_up(EVENTS, kind); }
std::string_view Sfx::moment_of(std::string_view moment) { return look_up(MOMENTS, moment); }
void Sfx::play_event(EventKind kind) { play(effect_of(kind)); }
void Sfx::play_moment(std::string_view moment) { play(moment_of(moment)); }

}  // namespace qm

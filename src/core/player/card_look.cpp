#include "core/player/card_look.h"

#include <algorithm>
#include <set>

#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/card_renames.h"
#include "core/settings.h"

namespace qm {

std::vector<std::string> (*CardLook::authored_variants)(const std::string&) = nullptr;

namespace {

struct State {
  bool loaded = false;
  std::string file;             // empty: the settings file
  Json looks = Json::object();  // by card name, as stored
};
State& state() {
  static State one;
  static const bool registered = (on_reset([] { state() = {}; }), true);
  (void)registered;
  return one;
}

std::string file() { return state().file.empty() ? Settings::path() : state().file; }

Json& looks() {
  if (state().loaded) return state().looks;
  state().loaded = true;
  Json read = Json::object();
  const Json stored = Settings::record("looks", file());
  for (const auto& [name, look] : stored.items())
    if (look.is_object()) read[name] = look;
  state().looks = CardRenames::keys(read);
  return state().looks;
}

// The looks to change. Reads them anew, since another window may have saved looks for other cards.
Json& looks_to_change(bool save) {
  if (save) state().loaded = false;
  return looks();
}

void write() { Settings::save("looks", looks(), file()); }

void save_if(bool wanted) {
  if (!wanted) return;
  write();
  if (CardLook::on_saved) CardLook::on_saved();
}

}  // namespace

// The player's choices

std::string CardLook::variant_of(std::string_view card_name) { return variant_in(get_record(looks(), card_name)); }

std::vector<std::string> CardLook::variants_of(const std::string& card_name) {
  return authored_variants ? authored_variants(card_name) : std::vector<std::string>{};
}

// Changing them

void CardLook::assign(const std::string& card_name, std::string_view variant, bool save) {
  if (!is_slug(variant)) return;
  Json& changed = looks_to_change(save);
  if (variant == DEFAULT_VARIANT)
    changed.erase(card_name);
  else
    changed[card_name] = {{"variant", variant}};
  save_if(save);
}

void CardLook::clear_many(const std::vector<std::string>& card_names, bool save) {
  Json& changed = looks_to_change(save);
  for (const std::string& name : card_names) changed.erase(name);
  save_if(save);
}

void CardLook::randomize_many(const std::vector<std::string>& card_names, Rng& rng, bool save) {
  looks_to_change(save);
  std::set<std::string> met;
  for (const std::string& name : card_names) {
    if (!met.insert(name).second) continue;
    std::vector<std::string> others = variants_of(name);
    others.erase(std::remove(others.begin(), others.end(), variant_of(name)), others.end());
    if (!others.empty()) assign(name, others[rng.range(0, static_cast<int>(others.size()) - 1)], false);
  }
  save_if(save);
}

// Sharing in a match

SharedLooks CardLook::shared_for(const std::vector<std::string>& card_names) {
  SharedLooks shared;
  for (const std::string& name : card_names) {
    if (shared.size() == MAX_SHARED) break;
    const Look look = look_of(name);
    if (look.variant != DEFAULT_VARIANT) shared.emplace(name, look);
  }
  return shared;
}

SharedLooks CardLook::sanitize_shared(const Json& value) {
  SharedLooks shared;
  if (!value.is_object()) return shared;
  for (const auto& [name, entry] : value.items()) {
    if (shared.size() == MAX_SHARED) break;
    if (name.empty() || length(name) > MAX_NAME) continue;
    const Look look{variant_in(entry), mastery_in(entry)};
    if (look != Look{}) shared.emplace(name, look);
  }
  return shared;
}

std::array<SharedLooks, 2> CardLook::shared_pair(const Json& value) {
  if (!value.is_array() || value.size() != 2) return {};
  return {sanitize_shared(value[0]), sanitize_shared(value[1])};
}

Json CardLook::shared_record(const SharedLooks& looks) {
  Json record = Json::object();
  for (const auto& [name, look] : looks) {
    record[name] = {{"variant", look.variant}};
    if (look.mastery > 0) record[name]["mastery"] = look.mastery;
  }
  return record;
}

Look CardLook::tagged(CardRef card, const SharedLooks& looks) {
  const auto found = looks.find(card->name);
  return found == looks.end() ? Look{} : found->second;
}

std::string CardLook::variant_in(const Json& look) {
  const std::string variant = get_text(look, "variant");
  return is_slug(variant) ? variant : std::string(DEFAULT_VARIANT);
}

int CardLook::mastery_in(const Json& look) {
  const int64_t level = get_int(look, "mastery");
  return level >= 1 && level <= MAX_MASTERY ? static_cast<int>(level) : 0;
}

// The copy on the player's account

Json CardLook::export_all() {
  Json all = Json::object();
  for (const auto& [name, look] : looks().items())
    if (variant_in(look) != DEFAULT_VARIANT) all[name] = {{"variant", variant_in(look)}};
  return all;
}

void CardLook::import_all(const Json& given) {
  looks() = Json::object();
  if (given.is_object())
    for (const auto& [name, look] : given.items())
      if (!name.empty() && variant_in(look) != DEFAULT_VARIANT) looks()[name] = {{"variant", variant_in(look)}};
  write();
}

void CardLook::reset_for_tests(const std::string& settings_file) {
  state() = {};
  state().file = settings_file;
}

}  // namespace qm

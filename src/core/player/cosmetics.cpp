#include "core/player/cosmetics.h"

#include <algorithm>
#include <cstdlib>
#include <map>

#include "base/files.h"
#include "base/log.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/vocab.h"
#include "core/i18n.h"
#include "core/player/progression_data.h"

namespace qm {

std::string Cosmetics::lab_backs_root;

namespace {

struct CardBack {
  std::string folder;
  Json manifest;
  BackColors colors;
};
struct Backs {
  bool scanned = false;
  std::map<std::string, CardBack, std::less<>> by_id;
};

Color color_or(const std::string& text, Color fallback) { return Color::parse(text).value_or(fallback); }

BackColors read_colors(const Json& manifest) {
  const Json* style = &get_record(manifest, "back_style");
  for (const Json& layer : get_list(manifest, "layers")) {
    const Json* design = find(layer, "back_design");
    if (!design || !design->is_object()) continue;
    style = design;
    break;
  }
  const BackColors usual;
  const bool own_base = find(manifest, "base_color") != nullptr;
  return {color_or(own_base ? get_text(manifest, "base_color") : get_text(*style, "color_a"), usual.base),
          color_or(get_text(*style, "color_b"), usual.line), color_or(get_text(*style, "accent"), usual.accent)};
}

void scan(const std::string& root, Backs& backs) {
  for (const std::string& id : list_folders(root)) {
    const std::string folder = root + "/" + id, manifest_file = folder + "/" + std::string(Cosmetics::LAB_MANIFEST);
    if (id[0] == '_' || id[0] == '.' || !file_exists(manifest_file)) continue;
    if (!is_slug(id)) {
      QM_WARN(fill("Cosmetics: card back folder '%s' skipped (the id must be a [a-z0-9_]{1,32} slug)", {id}));
      continue;
    }
    Json manifest = load_json(manifest_file);
    if (!manifest.is_object()) {
      QM_WARN(fill("Cosmetics: card back '%s' has no readable manifest", {id}));
      continue;
    }
    const BackColors colors = read_colors(manifest);
    backs.by_id.emplace(id, CardBack{folder, std::move(manifest), colors});
  }
}

Backs& held() {
  static Backs all;
  static const bool registered = (on_reset([] {
                                    all = {};
                                    Cosmetics::lab_backs_root.clear();
                                  }),
                                  true);
  (void)registered;
  return all;
}

const Backs& backs() {
  Backs& all = held();
  if (all.scanned) return all;
  all.scanned = true;
  if (!Cosmetics::lab_backs_root.empty()) {
    scan(Cosmetics::lab_backs_root, all);
  } else {
    for (const std::string& root : data_roots()) scan(root + "/" + std::string(Cosmetics::LAB_BACKS_ROOT), all);
  }
  return all;
}

const CardBack* find_back(const Json& id) {
  if (!id.is_string()) return nullptr;
  const auto found = backs().by_id.find(id.get_ref<const std::string&>());
  return found == backs().by_id.end() ? nullptr : &found->second;
}

const Avatar* find_avatar(const Json& id) {
  if (!id.is_string()) return nullptr;
  for (const Avatar& avatar : Cosmetics::AVATARS)
    if (avatar.id == id.get_ref<const std::string&>()) return &avatar;
  return nullptr;
}

const Json& at_seat(const Json& list, size_t seat) {
  static const Json nothing;
  return list.is_array() && seat < list.size() ? list[seat] : nothing;
}

// Characters that are invisible, or that change the direction of the text around them.
bool is_hidden(char32_t c) {
  return c < 0x20 || (c >= 0x7F && c <= 0x9F) || (c >= 0x200B && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) ||
         (c >= 0x2066 && c <= 0x2069) || c == 0xFEFF;
}

}  // namespace

// Card backs

std::vector<std::string> Cosmetics::back_ids() {
  std::vector<std::string> ids;
  for (const auto& back : backs().by_id) ids.push_back(back.first);
  std::stable_partition(ids.begin(), ids.end(), [](const std::string& id) { return id == DEFAULT_ID; });
  return ids;
}

bool Cosmetics::is_valid_card_back(const Json& id) { return find_back(id) != nullptr; }
std::string Cosmetics::lab_back_dir(std::string_view id) { return find_back(id) ? find_back(id)->folder : ""; }
BackColors Cosmetics::back_spec(const Json& id) {
  const CardBack* back = find_back(sanitize_card_back(id));
  return back ? back->colors : BackColors{};
}

std::string Cosmetics::back_name_key(const Json& id) { return "cosmetics.back." + sanitize_card_back(id); }

std::string Cosmetics::back_name(const Json& value) {
  const std::string id = sanitize_card_back(value), key = back_name_key(id);
  if (I18n::has_text(key)) return tr(key);
  const CardBack* back = find_back(id);
  return back ? lab_display_name(back->manifest, id, I18n::active_language()) : title_case(id);
}

std::string Cosmetics::lab_display_name(const Json& manifest, std::string_view id, std::string_view locale) {
  const Json* name = find(manifest, "name");
  if (name && name->is_object()) {
    for (std::string_view key : {locale, locale.substr(0, locale.find('_')), std::string_view("en")}) {
      const std::string text = get_text(*name, key);
      if (!trim(text).empty()) return std::string(trim(text));
    }
    for (const Json& value : *name)
      if (value.is_string() && !trim(value.get_ref<const std::string&>()).empty())
        return std::string(trim(value.get_ref<const std::string&>()));
  }
  const std::string text = get_text(manifest, "name");
  return trim(text).empty() ? title_case(id) : std::string(trim(text));
}

void Cosmetics::reload_lab_backs() { held() = {}; }

// Avatars

bool Cosmetics::is_valid_avatar(const Json& id) { return find_avatar(id) != nullptr; }
const Avatar& Cosmetics::avatar_spec(const Json& id) {
  const Avatar* avatar = find_avatar(id);
  return avatar ? *avatar : AVATARS[0];
}
std::string Cosmetics::avatar_name_key(const Json& id) { return "cosmetics.avatar." + std::string(avatar_spec(id).id); }
std::string Cosmetics::avatar_name(const Json& id) { return tr(avatar_name_key(id)); }

// Values from outside

std::string Cosmetics::sanitize_card_back(const Json& value) {
  return is_valid_card_back(value) ? value.get<std::string>() : std::string(DEFAULT_ID);
}
std::string Cosmetics::sanitize_avatar(const Json& value) { return std::string(avatar_spec(value).id); }

WornCosmetics Cosmetics::sanitize(const Json& record) {
  return {sanitize_card_back(get_text(record, "card_back")), sanitize_avatar(get_text(record, "avatar"))};
}

std::array<WornCosmetics, 2> Cosmetics::pair(const Json& list) {
  return {sanitize(at_seat(list, 0)), sanitize(at_seat(list, 1))};
}

std::string Cosmetics::sanitize_name(const Json& name) {
  if (!name.is_string()) return "";
  std::vector<char32_t> shown;
  for (char32_t c : code_points(name.get_ref<const std::string&>()))
    if (!is_hidden(c)) shown.push_back(c);
  const std::string text = from_code_points(shown);
  return std::string(trim(cut(trim(text), 0, MAX_NAME_LENGTH)));
}

std::array<std::string, 2> Cosmetics::names_pair(const Json& list) {
  return {sanitize_name(at_seat(list, 0)), sanitize_name(at_seat(list, 1))};
}

// Unlocks

int Cosmetics::unlock_level(std::string_view kind, std::string_view id) {
  const std::string reward = std::string(kind) + ":" + std::string(id);
  for (const auto& level : get_record(ProgressionData::config("account"), "level_rewards").items())
    if (level.value() == reward) return std::atoi(level.key().c_str());
  return 0;
}

std::string Cosmetics::source_text(std::string_view kind, std::string_view id) {
  const int level = unlock_level(kind, id);
  return level == 0 ? tr("cosmetics.source_free") : tr("cosmetics.source_level_n", level);
}

bool Cosmetics::is_unlocked(std::string_view kind, std::string_view id, const std::vector<std::string>& unlocks) {
  return unlock_level(kind, id) == 0 || contains(unlocks, std::string(kind) + ":" + std::string(id));
}

}  // namespace qm

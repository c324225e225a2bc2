#include "core/player/board_skins.h"

#include <algorithm>

#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/vocab.h"
#include "core/i18n.h"
#include "core/settings.h"

namespace qm {

bool (*BoardSkins::decodes)(std::string_view, std::string_view) = nullptr;

namespace {

std::array<std::string, 2>& worn_skins() {
  static std::array<std::string, 2> sides;
  static const bool registered = (on_reset([] { sides = {}; }), true);
  (void)registered;
  return sides;
}

const BoardSkin* built_in(std::string_view id) {
  for (const BoardSkin& skin : BoardSkins::SKINS)
    if (skin.id == id) return &skin;
  return nullptr;
}

// Only a slug names a picture: anything else could lead out of the folder.
std::string picture_name(std::string_view id) {
  if (!BoardSkins::is_image(id)) return "";
  id.remove_prefix(BoardSkins::IMAGE_PREFIX.size());
  return is_slug(id) ? std::string(id) : "";
}

std::string file_of(const std::string& name, std::string_view extension) {
  return BoardSkins::images_dir() + "/" + name + "." + std::string(extension);
}

bool is_known_picture(std::string_view bytes) {
  if (bytes.size() < 4) return false;
  const std::string_view start = bytes.substr(0, 2);
  return start == "\x89\x50" || start == "\xFF\xD8" || start == "RI";
}

std::string settings_or(const std::string& file) { return file.empty() ? Settings::path() : file; }

}  // namespace

// Skins

std::vector<std::string> BoardSkins::ids() {
  std::vector<std::string> all;
  for (const BoardSkin& skin : SKINS) all.emplace_back(skin.id);
  const auto pictures = image_ids();
  all.insert(all.end(), pictures.begin(), pictures.end());
  return all;
}

std::vector<std::string> BoardSkins::image_ids() {
  std::vector<std::string> pictures;
  for (const std::string& file : list_files(images_dir())) {
    const std::string name = file.substr(0, file.rfind('.'));
    if (is_slug(name) && contains(IMAGE_EXTENSIONS, extension(file)))
      pictures.push_back(std::string(IMAGE_PREFIX) + name);
  }
  std::sort(pictures.begin(), pictures.end());
  pictures.erase(std::unique(pictures.begin(), pictures.end()), pictures.end());
  return pictures;
}

bool BoardSkins::is_image(std::string_view id) { return starts_with(id, IMAGE_PREFIX); }

bool BoardSkins::is_valid(const Json& id) {
  return id.is_string() &&
         (built_in(id.get_ref<const std::string&>()) || !image_file(id.get_ref<const std::string&>()).empty());
}

std::string BoardSkins::sanitize(const Json& id) { return is_valid(id) ? id.get<std::string>() : std::string(NONE); }

const BoardSkin& BoardSkins::spec(std::string_view id) {
  if (is_image(id)) return PICTURE;
  const BoardSkin* skin = built_in(id);
  return skin ? *skin : SKINS[0];
}

std::string BoardSkins::display_name(std::string_view id) {
  return is_image(id) ? std::string(id.substr(IMAGE_PREFIX.size())) : tr("board_skin." + std::string(spec(id).id));
}

int BoardSkins::pattern_index(std::string_view id) {
  const auto found = std::find(PATTERNS.begin(), PATTERNS.end(), spec(id).pattern);
  return found == PATTERNS.end() ? 0 : static_cast<int>(found - PATTERNS.begin());
}

// What a rival may see

std::string BoardSkins::shared(const Json& id) {
  return id.is_string() && built_in(id.get_ref<const std::string&>()) ? id.get<std::string>() : std::string(NONE);
}

std::array<std::string, 2> BoardSkins::shared_pair(const Json& list) {
  if (!list.is_array() || list.size() != 2) return {std::string(NONE), std::string(NONE)};
  return {shared(list[0]), shared(list[1])};
}

// Pictures

BoardSkins::Import BoardSkins::import_image(const std::string& path) {
  const std::string kind = extension(path);
  if (!contains(IMAGE_EXTENSIONS, kind)) return {"format", ""};
  if (!file_exists(path)) return {"missing", ""};
  if (file_stamp(path).length > MAX_IMAGE_BYTES) return {"size", ""};
  const std::string bytes = read_file(path);
  if (!is_known_picture(bytes) || (decodes && !decodes(bytes, kind))) return {"unreadable", ""};

  const std::string file = path.substr(path.find_last_of("/\\") + 1);
  std::string name = slug(file.substr(0, file.rfind('.'))).substr(0, 32);
  if (name.empty()) name = "skin";
  if (!write_file(file_of(name, kind), bytes)) return {"write", ""};
  // The picture replaces one with the same name, whatever its format.
  for (std::string_view other : IMAGE_EXTENSIONS)
    if (other != kind) delete_file(file_of(name, other));
  return {"", std::string(IMAGE_PREFIX) + name};
}

void BoardSkins::delete_image(std::string_view id) {
  const std::string file = image_file(id);
  if (!file.empty()) delete_file(file);
}

std::string BoardSkins::image_file(std::string_view id) {
  const std::string name = picture_name(id);
  if (name.empty()) return "";
  for (std::string_view kind : IMAGE_EXTENSIONS)
    if (file_exists(file_of(name, kind))) return file_of(name, kind);
  return "";
}

std::string BoardSkins::images_dir() { return user_path("board_skins"); }

// The player's choice

std::string BoardSkins::saved(const std::string& settings_file) {
  return sanitize(Settings::text("board_skin", settings_or(settings_file)));
}

void BoardSkins::save(const Json& id, const std::string& settings_file, bool notify) {
  Settings::save("board_skin", sanitize(id), settings_or(settings_file));
  if (notify && on_saved) on_saved();
}

// What the two halves of the board wear

void BoardSkins::wear(int side, std::string_view id) {
  if (side == 0 || side == 1) worn_skins()[side] = id;
}

std::string BoardSkins::worn(int side) {
  if (side != 0 && side != 1) return std::string(NONE);
  const std::string& id = worn_skins()[side];
  if (!id.empty()) return sanitize(id);
  return side == 0 ? saved() : std::string(NONE);
}

void BoardSkins::reset_worn() { worn_skins() = {}; }

}  // namespace qm

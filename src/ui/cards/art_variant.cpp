/*
 * Turns a card into the path of a picture that can be drawn now. current() settles the variant,
 * path_for and part_path_for look up names in maps that are read on first use, and art_path and
 * part_path return a packed file, a fetched one, or nothing after asking ArtStore for it. A caller
 * left with nothing then uses when_ready or when_part_ready, in that order, since these accept a
 * callback only for a picture already being fetched. The choice, the maps and the results of file
 * checks share one State, which reset() empties.
 */
#include "ui/cards/art_variant.h"

#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/settings.h"
#include "ui/cards/art_store.h"

namespace qm {

bool ArtVariant::nothing_packed = false;
Signal<> ArtVariant::changed;

namespace {

constexpr std::string_view ART_FOLDER = "art/", LEGAL_FOLDER = "art/legal/", IA_FOLDER = "art/ia/";

// An empty optional means not read or chosen yet, so assigning a fresh State makes everything load
// again on its next use.
struct State {
  std::optional<std::string> current;
  std::optional<ArtVariant::Map> legal, ia;
  std::optional<ArtVariant::PartsMap> parts;
  std::map<std::string, bool, std::less<>> packed;
  std::string settings_file;
};
State& state() {
  static State one;
  // A static, so the reset handler is registered once, on the first use of the state.
  static const bool registered = (on_reset([] { ArtVariant::reset(); }), true);
  (void)registered;
  return one;
}

std::string settings_file() { return state().settings_file.empty() ? Settings::path() : state().settings_file; }

// Null also when no server is set, so callers need one test for both cases.
ArtStore* store() {
  ArtStore* shared = ArtStore::shared();
  return shared && shared->enabled() ? shared : nullptr;
}

template <class List>
bool names(const List& list, std::string_view name) {
  return std::find(list.begin(), list.end(), name) != list.end();
}

std::string from_arguments() {
  const std::vector<std::string>& words = arguments();
  for (size_t i = 0; i < words.size(); ++i) {
    std::string value;
    if (starts_with(words[i], "--art="))
      value = words[i].substr(6);
    else if (words[i] == "--art" && i + 1 < words.size())
      value = words[i + 1];
    // An empty value does not end the search: after "--art=" a later "--art=none" still counts.
    if (!value.empty()) return value;
  }
  return "";
}

std::string wanted_variant() {
  // A name from the command line is returned unchecked and hides the other sources. With
  // "--art=xyz" and "none" in the environment, current() finds "xyz" unknown and settles on "ia".
  if (std::string named = from_arguments(); !named.empty()) return named;
  const std::string file = settings_file();
  const std::string others[] = {environment(std::string(ArtVariant::ENV_VAR)),
                                build_setting_text(ArtVariant::PROJECT_SETTING),
                                Settings::has("variant", file) ? Settings::text("variant", file) : ""};
  // Here an unknown or empty name is passed over and the next source gets its turn: environment,
  // build setting, then settings file.
  for (const std::string& one : others)
    if (names(ArtVariant::VARIANTS, trim(one))) return std::string(trim(one));
  return "";
}

ArtVariant::Map read_map(const Json& record, std::string_view folder) {
  ArtVariant::Map map;
  if (!record.is_object()) return map;
  for (const auto& entry : record.items())
    if (entry.value().is_string() && starts_with(entry.value().get_ref<const std::string&>(), folder))
      map[entry.key()] = entry.value().get<std::string>();
  return map;
}
ArtVariant::PartsMap read_parts(const Json& record) {
  ArtVariant::PartsMap map;
  for (const auto& entry : get_record(record, "parts").items()) {
    const ArtVariant::Parts parts{get_text(entry.value(), "source"), get_text(entry.value(), "background"),
                                  get_text(entry.value(), "character")};
    // A layer entry counts only as a whole: if one of its three paths lies outside its folder, the
    // card is treated as having no layers.
    if (starts_with(parts.source, IA_FOLDER) && starts_with(parts.background, ArtVariant::PARTS_FOLDER) &&
        starts_with(parts.character, ArtVariant::PARTS_FOLDER))
      map[entry.key()] = parts;
  }
  return map;
}
Json read_data(std::string_view path) { return parse_json(read_file(data_path(path))); }

std::string entry_of(const ArtVariant::Map& map, const std::string& key) {
  const auto found = map.find(key);
  return found == map.end() ? "" : found->second;
}
const ArtVariant::Parts* parts_of(const std::string& key) {
  const auto found = ArtVariant::parts_map().find(key);
  if (found == ArtVariant::parts_map().end()) return nullptr;
  // Layers are used only while their source is the very picture that ia_map gives for this key. If
  // the map names another picture, the layers are ignored, so they cannot differ from the whole
  // picture.
  return found->second.source == entry_of(ArtVariant::ia_map(), key) ? &found->second : nullptr;
}

// Where the picture with this key is now; requests it when it is missing.
std::string fetched(const std::string& key) {
  ArtStore* art = store();
  if (!art) return "";
  std::string path = art->cached_path(key);
  if (path.empty()) art->request(key);
  return path;
}

bool is_part(std::string_view part) {
  return part == ArtVariant::PART_BACKGROUND || part == ArtVariant::PART_CHARACTER;
}

// A layer's own picture, if the build has it or the art server may have it.
std::string own_part(CardRef card, std::string_view part) {
  const std::string path = ArtVariant::part_path_for(card, part);
  if (path.empty() || ArtVariant::is_packed(path)) return path;
  // Until the store has a list, lacks() is false and the layer is taken as available. Once a list
  // without it arrives, the result turns empty and callers fall back to the whole picture.
  return store() && !store()->lacks(ArtVariant::part_key(card, part)) ? path : "";
}

}  // namespace

// ---- The variant in force ----

std::vector<std::string_view> ArtVariant::available() {
  if (has_feature("production")) return {SHIPPED_VARIANTS.begin(), SHIPPED_VARIANTS.end()};
  return {VARIANTS.begin(), VARIANTS.end()};
}

const std::string& ArtVariant::current() {
  std::optional<std::string>& chosen = state().current;
  if (!chosen) chosen = wanted_variant();
  // Catches the empty text of wanted_variant, an unknown name from the command line, and a variant
  // such as "fan" that a production build does not offer.
  if (!names(available(), *chosen)) chosen = DEFAULT_VARIANT;
  return *chosen;
}

void ArtVariant::set_variant(std::string_view name, bool save) {
  if (!names(available(), name)) return;
  // Set before the signal, because listeners look their pictures up again and must see the new
  // variant.
  state().current = name;
  if (save) Settings::save("variant", std::string(name), settings_file());
  changed.emit();
}

const std::string& ArtVariant::cycle() {
  const std::vector<std::string_view> all = available();
  const size_t now = static_cast<size_t>(std::find(all.begin(), all.end(), current()) - all.begin());
  // Wraps at the end: in a production build "none" is at index 1, and (1 + 1) % 2 = 0 leads back
  // to "ia". current() returns a name from this list, so the search finds it. The new choice is
  // saved as well.
  set_variant(all[(now + 1) % all.size()]);
  return current();
}

// ---- Names of pictures ----

std::string ArtVariant::art_key(CardRef card) {
  return card->raw ? get_text(*card->raw, "art_name", card->name) : card->name;
}

std::string ArtVariant::picture_key(CardRef card) {
  std::string key = art_key(card);
  const Json* other = card->raw ? find(*card->raw, "stand_in") : nullptr;
  if (other && other->is_string() && ia_map().count(key) == 0) return other->get<std::string>();
  return key;
}
std::string ArtVariant::part_key(CardRef card, std::string_view part) {
  return picture_key(card) + std::string(PART_SEPARATOR) + std::string(part);
}

// ---- Whole pictures ----

std::string ArtVariant::path_for(CardRef card) {
  const std::string& variant = current();
  const std::string own = card->raw ? get_text(*card->raw, "art") : "";
  if (variant == "fan") return own;
  std::string path = variant == "legal" ? entry_of(legal_map(), picture_key(card))
                     : variant == "ia"  ? entry_of(ia_map(), picture_key(card))
                                        : "";
  // An objective falls back to its own art under "ia" and even under "none". Under "legal" it
  // stays empty like other cards that the map lacks.
  if (path.empty() && variant != "legal" && card->raw && get_bool(*card->raw, "objective")) path = own;
  return path;
}

std::string ArtVariant::art_path(CardRef card) {
  const std::string path = path_for(card);
  if (path.empty() || is_packed(path)) return path;
  // Fetching is tied to the default variant; in the others a picture that is not packed is simply
  // absent.
  return current() == DEFAULT_VARIANT ? fetched(picture_key(card)) : "";
}

bool ArtVariant::art_pending(CardRef card) {
  if (current() != DEFAULT_VARIANT || !store()) return false;
  const std::string path = path_for(card);
  return !path.empty() && !is_packed(path) && store()->is_pending(picture_key(card));
}
bool ArtVariant::when_ready(CardRef card, Node& owner, Ready ready) {
  // On false the callback is dropped, not called. On true it may still stay silent, because the
  // store drops its waiters when a download fails.
  if (!art_pending(card)) return false;
  store()->notify_when_ready(picture_key(card), owner, std::move(ready));
  return true;
}

// ---- Layers ----

std::string ArtVariant::part_path_for(CardRef card, std::string_view part) {
  if (current() != DEFAULT_VARIANT || !is_part(part)) return "";
  const Parts* parts = parts_of(picture_key(card));
  return !parts ? "" : part == PART_BACKGROUND ? parts->background : parts->character;
}

std::string ArtVariant::part_path(CardRef card, std::string_view part) {
  const std::string own = own_part(card, part);
  // Without layers the whole picture serves as the background and the character stays empty, so
  // drawing both layers still shows the card once.
  if (own.empty()) return part == PART_BACKGROUND ? art_path(card) : "";
  return is_packed(own) ? own : fetched(part_key(card, part));
}

bool ArtVariant::part_pending(CardRef card, std::string_view part) {
  const std::string own = own_part(card, part);
  if (own.empty()) return part == PART_BACKGROUND && art_pending(card);
  return !is_packed(own) && store() && store()->is_pending(part_key(card, part));
}
bool ArtVariant::when_part_ready(CardRef card, std::string_view part, Node& owner, Ready ready) {
  // Follows the same fallback as part_path. The callback then receives the key of the whole
  // picture, not that of the layer.
  if (own_part(card, part).empty()) return part == PART_BACKGROUND && when_ready(card, owner, std::move(ready));
  if (!part_pending(card, part)) return false;
  store()->notify_when_ready(part_key(card, part), owner, std::move(ready));
  return true;
}

std::vector<std::pair<std::string, std::string>> ArtVariant::part_files() {
  std::vector<std::pair<std::string, std::string>> files;
  for (const auto& [key, entry] : parts_map()) {
    // Skips layers that parts_of rejects, so that warm_all does not fetch files no card would
    // show. The keys have the form of part_key, such as "name#background".
    if (!parts_of(key)) continue;
    const std::string start = key + std::string(PART_SEPARATOR);
    files.emplace_back(start + std::string(PART_BACKGROUND), entry.background);
    files.emplace_back(start + std::string(PART_CHARACTER), entry.character);
  }
  return files;
}

// ---- Loading ahead ----

void ArtVariant::prefetch(const std::vector<CardRef>& cards) {
  // Called for its side effect: art_path requests a picture that is neither packed nor cached.
  for (CardRef card : cards) art_path(card);
}
void ArtVariant::warm_all() {
  if (has_feature("web")) return;  // 60 MB that a visitor did not ask for would stay in the page's memory
  if (current() != DEFAULT_VARIANT || !store()) return;
  for (const auto& [key, path] : ia_map())
    if (!is_packed(path)) store()->request(key, false);
  for (const auto& [key, path] : part_files())
    if (!is_packed(path)) store()->request(key, false);
}

TextureRef ArtVariant::load_texture(const std::string& path) {
  if (path.empty()) return nullptr;
  if (path[0] != '/') return is_packed(path) ? Texture::load(path) : nullptr;  // our own data has relative paths
  // An absolute path is a fetched picture, and it loads only while the store is enabled.
  return store() ? store()->texture(path) : nullptr;
}
std::string ArtVariant::cache_folder() {
  // Must follow the same rule as ArtStore::_path, or this would name a folder the store does not
  // use.
  return ArtStore::cache_dir[0] == '/' ? ArtStore::cache_dir : user_path(ArtStore::cache_dir);
}

bool ArtVariant::is_packed(const std::string& path) {
  // Tested before the remembered results, so changing nothing_packed takes effect at once and
  // stores no wrong answer for later.
  if (path.empty() || path[0] == '/' || (nothing_packed && starts_with(path, ART_FOLDER))) return false;
  const auto known = state().packed.find(path);
  if (known != state().packed.end()) return known->second;
  // A missing file is remembered too, so one that appears during the run goes unnoticed until
  // reset().
  return state().packed.emplace(path, file_exists(data_path(path))).first->second;
}

// ---- Maps ----

const ArtVariant::Map& ArtVariant::legal_map() {
  // Read only if nothing is set, so a map given through use_legal_map beforehand is kept and the
  // file is not opened.
  if (!state().legal) use_legal_map(read_data(LEGAL_MAP));
  return *state().legal;
}
const ArtVariant::Map& ArtVariant::ia_map() {
  if (!state().ia) state().ia = read_map(read_data(IA_MAP), IA_FOLDER);
  return *state().ia;
}
const ArtVariant::PartsMap& ArtVariant::parts_map() {
  if (!state().parts) use_parts_map(read_data(PARTS_MAP));
  return *state().parts;
}
void ArtVariant::use_legal_map(const Json& map) { state().legal = read_map(map, LEGAL_FOLDER); }
void ArtVariant::use_parts_map(const Json& map) { state().parts = read_parts(map); }

void ArtVariant::reset(const std::string& file) {
  nothing_packed = false;
  state() = {};
  // Must follow the line above, which would otherwise wipe the file name again.
  state().settings_file = file;
}

}  // namespace qm

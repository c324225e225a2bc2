/*
 * Builds a table of pack wrappers on first use and answers lookups into it. finish_files() fills
 * it in a fixed order: a finish for each card back, then the entries of the finishes file, then
 * the kinds, whose lists may name only finishes already loaded. Names are translated while
 * loading, so a change of language rebuilds the table at the next lookup; pointers and references
 * into it last only until then or until reset(). An id that is not in the table goes through
 * sanitize(), which asks kind_default() for a substitute.
 */
#include "core/player/pack_finishes.h"

#include <algorithm>
#include <map>

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/vocab.h"
#include "core/i18n.h"
#include "core/player/cosmetics.h"

namespace qm {

// Read only while the table loads, so a new path needs a reset() to take effect once a lookup has
// been made.
std::string PackFinishes::config_path;

namespace {

struct Kind {
  std::string preferred;
  std::vector<std::string> allowed;  // empty: every finish
};
struct FinishFiles {
  std::string language;  // of the names; empty: not loaded yet
  std::vector<PackFinish> finishes;
  std::map<std::string, Kind, std::less<>> kinds;

  const PackFinish* find(std::string_view id) const {
    for (const PackFinish& finish : finishes)
      if (finish.id == id) return &finish;
    return nullptr;
  }
  // Replaces in place, so an entry of the file takes over the position of the card back with the
  // same id. find() points into this vector, which makes the pointer difference its index.
  void add(PackFinish finish) {
    if (const PackFinish* same = find(finish.id))
      finishes[same - finishes.data()] = std::move(finish);
    else
      finishes.push_back(std::move(finish));
  }
};

bool is_picture(const std::string& path) { return !path.empty() && file_exists(data_path(path)); }
std::string baked_picture(std::string_view id) {
  const std::string path = PackFinishes::art_path(id);
  return is_picture(path) ? path : "";
}

PackFinish from_card_back(const std::string& id, const std::string& back) {
  const BackColors colors = Cosmetics::back_spec(back);
  const Color accent = colors.accent;
  // Judged by the strongest channel: an accent of (0.30, 0.20, 0.35) peaks at 0.35 and is
  // lightened, one that reaches 0.38 stays as it is.
  const bool dim = std::max({accent.r, accent.g, accent.b}) < 0.38f;
  return {id,
          Cosmetics::back_name(back),
          baked_picture(id),
          (dim ? accent.lightened(0.22f) : accent).with_alpha(1),
          colors.base.darkened(0.18f).with_alpha(1),
          "card_back:" + back};
}

PackFinish from_file(const Json& entry) {
  const std::string id = get_text(entry, "id"), back = get_text(entry, "card_back");
  PackFinish finish;
  // A valid card back gives the entry a full base of name, picture and colors, which the fields
  // below override one by one.
  if (Cosmetics::is_valid_card_back(back)) {
    finish = from_card_back(id, back);
    finish.source = "config:" + back;
  } else {
    finish.id = id;
    finish.name = title_case(id);
    finish.source = "config";
  }
  const std::string name_key = get_text(entry, "name_key"), name = get_text(entry, "name"),
                    texture = get_text(entry, "texture");
  if (!name_key.empty())
    finish.name = tr(name_key);
  else if (!name.empty())
    finish.name = name;
  // A named texture that does not exist clears the picture, even one that came from the card back.
  // The baked picture is looked for only when the entry names no texture.
  if (!texture.empty())
    finish.texture = is_picture(texture) ? texture : "";
  else if (finish.texture.empty())
    finish.texture = baked_picture(id);
  // A color that does not parse leaves the one from the card back, or else the default of
  // PackFinish.
  finish.accent = Color::parse(get_text(entry, "accent")).value_or(finish.accent).with_alpha(1);
  finish.foil = Color::parse(get_text(entry, "foil")).value_or(finish.foil).with_alpha(1);
  return finish;
}

FinishFiles& read_files() {
  static FinishFiles one;
  // A static initializer runs once, so the callback is registered a single time however often the
  // table is read. On top of reset() it clears config_path.
  static const bool registered = (on_reset([] {
                                    PackFinishes::reset();
                                    PackFinishes::config_path.clear();
                                  }),
                                  true);
  (void)registered;
  return one;
}

const FinishFiles& finish_files() {
  FinishFiles& files = read_files();
  if (files.language == I18n::active_language()) return files;
  files = {};
  // Marks the table as loaded whatever the file turns out to hold; it is not read again until the
  // language changes or reset() runs.
  files.language = I18n::active_language();
  const Json config = load_json(PackFinishes::config_path.empty() ? data_path(PackFinishes::CONFIG_DEFAULT_PATH)
                                                                  : PackFinishes::config_path);
  // Card backs go in first, so that entries of the file can replace them and the kinds can name
  // them.
  for (const std::string& back : Cosmetics::back_ids()) files.add(from_card_back(back, back));
  for (const Json& entry : get_list(config, "finishes"))
    if (is_slug(get_text(entry, "id"))) files.add(from_file(entry));
  for (const auto& [name, rules] : get_record(config, "kinds").items()) {
    if (!rules.is_object()) continue;
    // The kind is created even if no id of its list is known. Its list is then empty, which offers
    // every finish, as if the file had given no list.
    Kind& kind = files.kinds[name];
    kind.preferred = get_text(rules, "default");
    for (const Json& id : get_list(rules, "finishes"))
      if (id.is_string() && files.find(id.get_ref<const std::string&>()) &&
          !contains(kind.allowed, id.get<std::string>()))
        kind.allowed.push_back(id);
  }
  return files;
}

// The id must be a loaded finish in any case; a kind without rules, or with an empty list, then
// accepts it.
bool offers(std::string_view kind, std::string_view id) {
  if (!finish_files().find(id)) return false;
  const auto rules = finish_files().kinds.find(kind);
  return rules == finish_files().kinds.end() || rules->second.allowed.empty() ||
         contains(rules->second.allowed, std::string(id));
}

}  // namespace

// All finishes, and those that a kind of pack offers

const std::vector<PackFinish>& PackFinishes::all() { return finish_files().finishes; }

std::vector<std::string> PackFinishes::ids() {
  std::vector<std::string> ids;
  for (const PackFinish& finish : all()) ids.push_back(finish.id);
  return ids;
}

std::vector<PackFinish> PackFinishes::for_kind(std::string_view kind) {
  const auto rules = finish_files().kinds.find(kind);
  if (rules == finish_files().kinds.end() || rules->second.allowed.empty()) return all();
  std::vector<PackFinish> offered;
  // find() cannot give null here: loading kept only ids that it had found, and finishes are not
  // removed one by one. The order is that of the kind's list in the file.
  for (const std::string& id : rules->second.allowed) offered.push_back(*finish_files().find(id));
  return offered;
}

// Tries the file's default for this kind, then the built-in one, then the first finish offered.
// Each candidate must be offered by the kind: "collection" gets "arcane" only if its list allows
// that. The result is empty only when no finish is loaded.
std::string PackFinishes::kind_default(std::string_view kind) {
  const auto rules = finish_files().kinds.find(kind);
  if (rules != finish_files().kinds.end() && offers(kind, rules->second.preferred)) return rules->second.preferred;
  const std::string_view usual = kind == "standard" ? "default" : kind == "collection" ? "arcane" : "";
  if (offers(kind, usual)) return std::string(usual);
  const auto offered = for_kind(kind);
  return offered.empty() ? "" : offered.front().id;
}

// A card back is a finish under its own id, so the player's back can serve directly as the id of
// the wrapper, if the kind offers it.
std::string PackFinishes::default_for(std::string_view kind, std::string_view card_back) {
  const std::string back = card_back.empty() ? "" : Cosmetics::sanitize_card_back(card_back);
  return offers(kind, back) ? back : kind_default(kind);
}

// One of them

PackFinish PackFinishes::entry(std::string_view id, std::string_view kind) {
  // sanitize() returns the id of a loaded finish whenever there is one, so the plain finish below
  // is reached only with an empty table.
  if (const PackFinish* finish = finish_files().find(sanitize(id, kind))) return *finish;
  PackFinish plain;
  plain.id = id;
  plain.name = title_case(id);
  plain.source = "fallback";
  return plain;
}

// A loaded finish passes unchanged even if this kind does not offer it; the kind matters only in
// the choice of a substitute.
std::string PackFinishes::sanitize(std::string_view id, std::string_view kind) {
  if (finish_files().find(id)) return std::string(id);
  const std::string usual = kind_default(kind);
  if (!usual.empty()) return usual;
  return all().empty() ? std::string(id) : all().front().id;
}

std::string PackFinishes::art_path(std::string_view id) { return fill("%s/%s%s.png", {ART_DIR, ART_PREFIX, id}); }

// Leaves config_path alone, so the next lookup reads the same file again.
void PackFinishes::reset() { read_files() = {}; }

}  // namespace qm

#include "core/i18n.h"

#include <charconv>
#include <memory>
#include <optional>
#include <unordered_map>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "base/platform.h"
#include "core/english_matcher.h"
#include "core/settings.h"

namespace qm {

namespace {

struct Hash {
  using is_transparent = void;
  size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};
template <class Value>
using TextMap = std::unordered_map<std::string, Value, Hash, std::equal_to<>>;

enum Language { SPANISH, ENGLISH, LANGUAGE_COUNT };  // as in I18n::LANGUAGES
struct Entry {
  std::string text[LANGUAGE_COUNT];
  std::string english;          // as the file has it, also where a touch wording is shown
  const Entry* keys = nullptr;  // the wordings for players with a keyboard or a gamepad
  const Entry* pad = nullptr;
};

constexpr int DEEPEST = 2;          // texts within texts within texts
constexpr size_t MOST_KEPT = 8192;  // translated sentences and unknown keys

struct Tables {
  std::string folder;
  bool touch = false;
  TextMap<Entry> entries;
  TextMap<const Entry*> by_english;
  std::vector<const Entry*> templates;
  std::unique_ptr<EnglishMatcher> matcher;  // made at the first sentence that needs it
  TextMap<std::string> translated[LANGUAGE_COUNT];

  void load();
  void read_table(Language language, const char* file);
  void link_wordings();
  const Entry* match(std::string_view sentence, std::vector<EnglishMatcher::Capture>& captures);
};

struct State {
  Tables tables;
  bool ready = false;
  bool chosen = false;  // by the player, in this run
  std::optional<Language> active;
  I18n::Device device = I18n::Device::pointer;
  TextMap<char> unknown;  // keys without a text, which are their own
};

State& state() {
  static State of_this_run;
  static const bool registered = (on_reset([] {
                                    state().ready = false;  // the tables stay: nearly every test needs the same
                                    state().chosen = false;
                                    state().active = std::nullopt;
                                    state().device = I18n::Device::pointer;
                                  }),
                                  true);
  (void)registered;
  return of_this_run;
}

State& ready_state() {
  if (!state().ready) I18n::setup();
  return state();
}

void Tables::load() {
  read_table(ENGLISH, "en.json");
  read_table(SPANISH, "es.json");
  link_wordings();
}

void Tables::link_wordings() {
  constexpr std::string_view KEYS = ".keys", PAD = ".pad";
  for (const auto& [key, entry] : entries) {
    const bool pad = ends_with(key, PAD);
    if (!pad && !ends_with(key, KEYS)) continue;
    const auto usual = entries.find(std::string_view(key).substr(0, key.size() - (pad ? PAD : KEYS).size()));
    if (usual != entries.end()) (pad ? usual->second.pad : usual->second.keys) = &entry;
  }
}

void Tables::read_table(Language language, const char* file) {
  JsonError error;
  const Json table = load_json(folder + "/" + file, &error);
  if (!table.is_object()) {
    QM_ERROR("i18n/" + std::string(file) + ", line " + std::to_string(error.line) + ": " + error.message);
    return;
  }
  for (const auto& [key, text] : table.get_ref<const Json::object_t&>()) {
    if (!text.is_string()) continue;
    Entry& entry = entries[key];
    entry.text[language] = text.get_ref<const std::string&>();
    if (language != ENGLISH) continue;
    entry.english = entry.text[ENGLISH];
    by_english[entry.english] = &entry;
  }
  if (!touch) return;
  for (const auto& [key, text] : table.get_ref<const Json::object_t&>()) {
    if (ends_with(key, ".touch") && text.is_string())
      entries[key.substr(0, key.size() - 6)].text[language] = text.get_ref<const std::string&>();
  }
}

const Entry* Tables::match(std::string_view sentence, std::vector<EnglishMatcher::Capture>& captures) {
  if (!matcher) {
    matcher = std::make_unique<EnglishMatcher>();
    for (const auto& [english, entry] : by_english) {
      matcher->add(static_cast<int>(templates.size()), english);
      templates.push_back(entry);
    }
    matcher->finish();
  }
  auto found = matcher->match(sentence);
  captures = std::move(found.captures);
  return found.id < 0 ? nullptr : templates[static_cast<size_t>(found.id)];
}

std::optional<Language> language_of(std::string_view code) {
  if (code == "es") return SPANISH;
  if (code == "en") return ENGLISH;
  return std::nullopt;
}

// The language of "es_MX" or "en-GB"; empty when we don't have it.
std::string language_in(const std::string& locale) {
  const std::string language = locale.substr(0, locale.find_first_of("_-"));
  return language_of(language) ? language : "";
}

Language active() {
  auto& chosen = ready_state().active;
  if (!chosen) chosen = language_of(I18n::current_language());
  return *chosen;
}

const Entry& worded(const Entry& usual) {
  const I18n::Device device = state().device;
  if (device == I18n::Device::pad && usual.pad) return *usual.pad;
  return device != I18n::Device::pointer && usual.keys ? *usual.keys : usual;
}

// The text of a key in the active language, for the device in use; null when it has none.
const std::string* find_text(std::string_view key) {
  const Tables& tables = ready_state().tables;
  const auto found = tables.entries.find(key);
  if (found == tables.entries.end()) return nullptr;
  const std::string& text = worded(found->second).text[active()];
  return text.empty() ? nullptr : &text;
}

std::string text_or(const std::string& key, std::string_view fallback) {
  const std::string* text = find_text(key);
  return text ? *text : std::string(fallback);
}

// English sentences

std::string translate_sentence(std::string_view sentence, int depth);

std::string translate_capture(std::string_view capture, int depth) {
  const std::string_view inner = trim(capture);
  if (inner.empty()) return std::string(capture);
  const auto lead = static_cast<size_t>(inner.data() - capture.data());
  const auto& by_english = state().tables.by_english;
  const auto known = by_english.find(inner);
  std::string result;
  if (known != by_english.end())
    result = known->second->text[active()];
  else if (depth < DEEPEST)
    result = translate_sentence(inner, depth + 1);
  if (result.empty() || result == inner) return std::string(capture);
  return std::string(capture.substr(0, lead)) + result;
}

std::string translate_sentence(std::string_view sentence, int depth) {
  std::vector<EnglishMatcher::Capture> captures;
  const Entry* entry = state().tables.match(sentence, captures);
  if (!entry || entry->text[active()].empty()) return std::string(sentence);
  std::vector<Arg> args;
  for (const auto& capture : captures) {
    if (capture.whole_number) {
      int64_t number = 0;
      const size_t sign = capture.text[0] == '+';
      std::from_chars(capture.text.data() + sign, capture.text.data() + capture.text.size(), number);
      args.emplace_back(number);
    } else {
      args.emplace_back(translate_capture(capture.text, depth));
    }
  }
  return fill(entry->text[active()], args);
}

}  // namespace

const std::string& tr(std::string_view key) {
  if (const std::string* text = find_text(key)) return *text;
  auto& unknown = state().unknown;
  const auto known = unknown.find(key);
  if (known != unknown.end()) return known->first;
  if (unknown.size() >= MOST_KEPT) unknown.clear();  // only a server that invents keys can cause this
  return unknown.emplace(std::string(key), 0).first->first;
}

// Tables and language

void I18n::setup() {
  State& now = state();
  if (now.ready) return;
  now.ready = true;
  const std::string folder = data_path("i18n");
  if (now.tables.folder == folder && now.tables.touch == is_touch_device()) return;
  now.tables = Tables();
  now.tables.folder = folder;
  now.tables.touch = is_touch_device();
  now.tables.load();
}

void I18n::start() { use_language(current_language()); }

std::string I18n::current_language() {
  const std::string wanted = state().chosen ? "" : language_in(option("--locale")), saved = saved_language();
  return !wanted.empty() ? wanted : !saved.empty() ? saved : detect_language();
}

std::string I18n::detect_language() {
  const std::string language = language_in(device_locale());
  return language.empty() ? std::string(DEFAULT_LANGUAGE) : language;
}

std::string I18n::saved_language() { return Settings::text("language"); }

void I18n::set_language(std::string_view code) {
  use_language(code);
  state().chosen = true;
  Settings::save("language", std::string(code));
}

void I18n::use_language(std::string_view code) {
  if (const auto language = language_of(code)) ready_state().active = language;
}

void I18n::use_device(Device device) { state().device = device; }

std::string_view I18n::active_language() { return LANGUAGES[active()]; }
bool I18n::has_text(std::string_view key) { return find_text(key) != nullptr; }

// Names and texts of things

std::string I18n::card_name(std::string_view english) {
  const std::string id = slug(english);
  for (const char* kind : {"card.", "module.", "evolution."})
    if (const std::string* text = find_text(kind + id + ".name")) return *text;
  return std::string(english);
}

std::string I18n::card_text(std::string_view name, std::string_view rules_text) {
  return text_or("card." + slug(name) + ".text", rules_text);
}

std::string I18n::module_text(std::string_view name, std::string_view description) {
  return text_or("module." + slug(name) + ".description", description);
}

std::string I18n::card_text(const Json& definition) {
  const std::string name = get_text(definition, "name");
  return find(definition, "rules_text") ? card_text(name, get_text(definition, "rules_text"))
                                        : module_text(name, get_text(definition, "description"));
}

std::string I18n::objective_name(std::string_view id) { return text_or("objective." + std::string(id) + ".name", id); }
std::string I18n::objective_text(std::string_view id) { return text_or("objective." + std::string(id) + ".text", id); }
std::string I18n::reward_text(const Json& reward) { return card_name(get_text(reward, "card")); }
std::string I18n::faction_name(std::string_view id) { return text_or("faction." + std::string(id), title_case(id)); }
std::string I18n::family_name(std::string_view id) { return text_or("family." + std::string(id), title_case(id)); }

std::string I18n::translate_english(std::string_view text) {
  const Language language = active();
  Tables& tables = state().tables;
  const auto exact = tables.by_english.find(text);
  if (exact != tables.by_english.end()) {
    const std::string& known = exact->second->text[language];
    return known.empty() ? std::string(text) : known;
  }
  auto& translated = tables.translated[language];
  const auto known = translated.find(text);
  if (known != translated.end()) return known->second;
  if (translated.size() >= MOST_KEPT) translated.clear();
  return translated.emplace(std::string(text), translate_sentence(text, 0)).first->second;
}

std::map<std::string, std::string> I18n::spanish_texts() {
  const Tables& tables = ready_state().tables;
  std::map<std::string, std::string> texts;
  for (const auto& [key, entry] : tables.entries) texts[key] = entry.text[SPANISH];
  for (const auto& [english, entry] : tables.by_english) texts.emplace(english, entry->text[SPANISH]);
  std::erase_if(texts, [](const auto& text) { return text.second.empty(); });
  return texts;
}

}  // namespace qm

/*
 * Compares the two language tables with each other, then checks the lookups and translations built
 * on them. One fixture loads the real tables as JSON, so that a test can set what I18n answers
 * beside the text it should have found. The other writes tiny tables into the user folder and
 * makes that the one data root, so that missing keys and wordings for a device can be arranged by
 * hand. The language and the device in use are shared by the whole process, so a test chooses them
 * before it asks for a text.
 */
#include "core/i18n.h"

#include <map>
#include <set>

#include "base/json.h"
#include "base/platform.h"
#include "core/settings.h"
#include "support/fixture.h"

namespace qm {
namespace {

class I18nTest : public Fixture {
 protected:
  // For each key with placeholders, args.json lists their kinds in order, "s" for a text and "d"
  // for a number.
  const Json english = load_json(data_path("i18n/en.json"));
  const Json spanish = load_json(data_path("i18n/es.json"));
  const Json kinds = load_json(data_path("i18n/args.json"));
};

// Gives the placeholders in order with a space after each: "Draw %d of %s" becomes "%d %s ". The
// search goes on from the end of the last find and stops when the kind is zero.
std::string placeholders(std::string_view text) {
  std::string found;
  for (Placeholder place = find_placeholder(text, 0); place.kind; place = find_placeholder(text, place.end))
    found += std::string(text.substr(place.start, place.end - place.start)) + " ";
  return found;
}

TEST_F(I18nTest, BothTablesSayTheSameWithTheSamePlaceholders) {
  // An empty table would let the loop below pass without checking anything. Equal sizes and a
  // Spanish text for each English key together mean that the keys are the same.
  ASSERT_GT(english.size(), 2000u);
  EXPECT_EQ(english.size(), spanish.size());
  for (const auto& [key, text] : english.items()) {
    ASSERT_TRUE(spanish.contains(key)) << key;
    const std::string places = placeholders(text.get<std::string>());
    EXPECT_EQ(places, placeholders(spanish[key].get<std::string>())) << key;
    std::string letters;
    for (const Json& kind : get_list(kinds, key)) letters += kind.get<std::string>();
    std::string found;
    // "%s %d " is cut down to "sd", which must equal the kinds ["s","d"] joined together. A key
    // without listed kinds must therefore have no such placeholder.
    for (char c : replace_all(places, "%%", "")) found += c == 's' || c == 'd' ? std::string(1, c) : "";
    EXPECT_EQ(found, letters) << key;
  }
}

TEST_F(I18nTest, TheLanguageIsTheOptionsElseTheSavedOneElseTheDevices) {
  struct {
    // An empty saved language means no choice yet. A saved "fr" has no table and is passed over
    // for the locale: "en" gives English, and a locale in another language gives Spanish.
    const char *locale, *saved, *language;
  } const cases[] = {{"fr_FR", "", "es"},   {"en_GB", "", "en"},   {"en-US", "", "en"}, {"es_MX", "", "es"},
                     {"en_GB", "es", "es"}, {"es_ES", "en", "en"}, {"en", "fr", "en"},  {"pt_BR", "fr", "es"}};
  for (const auto& c : cases) {
    set_device_locale(c.locale);
    Settings::save("language", c.saved);
    I18n::start();
    EXPECT_EQ(I18n::active_language(), c.language) << c.locale << " " << c.saved;
  }
  // The option is for one run and is not saved; what the player chooses in that run counts from then on.
  Settings::save("language", "es");
  set_arguments({"--locale", "en_GB"});
  I18n::start();
  EXPECT_EQ(I18n::active_language(), "en");
  EXPECT_EQ(I18n::saved_language(), "es");
  // The option is still among the arguments here, yet the choice outranks it at the next start.
  I18n::set_language("es");
  I18n::start();
  EXPECT_EQ(I18n::active_language(), "es");

  I18n::set_language("en");
  EXPECT_EQ(tr("account.cancel"), english["account.cancel"].get<std::string>());
  EXPECT_EQ(I18n::saved_language(), "en");
}

// Whatever the rules engine or a server says in English is said in Spanish by a Spanish client: each text with each of
// these groups of names, and with numbers below and above zero.
TEST_F(I18nTest, EveryEnglishSentenceFindsItsWayBack) {
  I18n::use_language("es");
  using Name = std::pair<std::string, std::string>;
  const std::string sapper = "Gate Warden";
  // The values are awkward on purpose: spaces, digits, an apostrophe, a percent sign, a lone
  // letter and a leading space could each be mistaken for part of the sentence around them.
  const std::vector<Name> groups[] = {
      {{"Player 1", "Jugador 1"}, {"Ana of the 3 Moons", "Ana of the 3 Moons"}, {"Pyromancer", "Piromante"}},
      {{sapper, I18n::card_name(sapper)}, {"green", "verde"}, {"Zed's", "Zed's"}, {"a", "a"}},
      {{"Zed", "Zed"}, {"Charge", "Carga"}, {" this turn", " este turno"}},
      {{"7", "7"}, {"Fire-Bolt [x] 100%", "Fire-Bolt [x] 100%"}, {"ñ", "ñ"}}};
  int said = 0;
  for (const auto& [key, text] : english.items()) {
    const std::string template_text = text.get<std::string>();
    // Counts the characters outside placeholders. "%s hits %d" has 10, its placeholders with their
    // spaces take 6, and adding 2 for those spaces gives 6, the length of " hits ". For "%s" alone
    // the difference falls below zero, but the addition brings it back to 0.
    const size_t literal = length(template_text) - length(placeholders(template_text)) + get_list(kinds, key).size();
    const auto has = [&](const char* part) { return template_text.find(part) != std::string::npos; };
    // Nobody can tell two names side by side apart; the others are too short, and only screens say them.
    if (get_list(kinds, key).empty() || has("%s %s") || has("%%") || literal < 4) continue;
    for (const auto& names : groups) {
      for (int number : {-2, 0, 31}) {
        std::vector<Arg> args, expected;
        size_t next = 0;
        for (const Json& kind : get_list(kinds, key)) {
          const Name& name = names[next % names.size()];
          args.push_back(kind == "d" ? Arg(number) : Arg(name.first));
          expected.push_back(kind == "d" ? Arg(number) : Arg(name.second));
          // Each value differs from the one before, so two swapped values are noticed: two numbers
          // starting at -2 are -2 and -1.
          kind == "d" ? ++number : ++next;
        }
        const std::string sentence = fill(template_text, args);
        EXPECT_EQ(I18n::translate_english(sentence), fill(spanish[key].get<std::string>(), expected)) << sentence;
        ++said;
      }
    }
  }
  // A template that is not skipped adds 12 sentences, from four groups and three numbers, so at
  // least 417 templates must have been tried.
  EXPECT_GT(said, 5000);
}

TEST_F(I18nTest, TextsWithoutValuesAreTranslatedWhole) {
  std::map<std::string, std::set<std::string>> meanings;  // a few English texts have two Spanish ones
  // Collected first, because one English text may stand under several keys, and the translation of
  // any of them is right.
  for (const auto& [key, text] : english.items()) meanings[text].insert(spanish[key].get<std::string>());
  I18n::use_language("es");
  for (const auto& [text, translations] : meanings)
    EXPECT_TRUE(translations.count(I18n::translate_english(text))) << text;
}

TEST_F(I18nTest, SentencesInSentences) {
  I18n::use_language("es");
  const std::pair<const char*, const char*> cases[] = {
      {"Zed gains 2 attack.", "Zed gana 2 de ataque."},  // the ending of a plural may be empty
      {"Pyromancer gains 2 attack this turn.", "Piromante gana 2 de ataque este turno."},
      {"Nobody wrote this, 3 times.", "Nobody wrote this, 3 times."},
      {"", ""},
      {" ", " "}};
  for (const auto& [sentence, translated] : cases) EXPECT_EQ(I18n::translate_english(sentence), translated);
  I18n::use_language("en");
  EXPECT_EQ(I18n::translate_english("Zed gains 2 attack."), "Zed gains 2 attack.");
  // A sentence made to keep the matcher busy comes back quickly.
  std::string hostile;
  // Each piece has 12 characters, 3600 in all. No clock is read: a matcher that lost its way would
  // show as a test that hangs.
  for (int i = 0; i < 300; ++i) hostile += " (a): is on ";
  I18n::use_language("es");
  EXPECT_EQ(I18n::translate_english(hostile.substr(0, 1999)).size(), 1999u);
  EXPECT_EQ(I18n::translate_english(hostile).size(), hostile.size());
}

class SmallTables : public Fixture {
 protected:
  void use(std::string_view english, std::string_view spanish) {
    write_user_file("data/i18n/en.json", english);
    write_user_file("data/i18n/es.json", spanish);
    set_data_roots({user_path("data")});
  }
};

TEST_F(SmallTables, TouchDevicesHaveTheirOwnWordings) {
  // Kept before the loop, because each round resets the process and has to set the same folder
  // again.
  const std::string folder = user_path();
  for (bool touch : {false, true}) {
    reset_process_state();
    set_user_folder(folder);
    set_device_locale("en_US");
    force_touch_device(touch);
    use(R"({"look.touch":"Tap it","look":"Click it","draw":"Draw %d"})", R"({"look":"Haz clic","look.touch":"Toca"})");
    EXPECT_EQ(tr("look"), touch ? "Tap it" : "Click it");
    EXPECT_EQ(tr("look.touch"), "Tap it");
    I18n::use_language("es");
    // The English text is that of the plain key, but the answer still takes the Spanish wording
    // for touch.
    EXPECT_EQ(I18n::translate_english("Click it"), touch ? "Toca" : "Haz clic");
    EXPECT_EQ(I18n::translate_english("Draw 3"), "Draw 3");  // Spanish has no text for it
    EXPECT_EQ(tr("draw", 3), "draw");
    delete_folder(user_path());
  }
}

TEST_F(SmallTables, EachDeviceHasItsOwnWording) {
  // "take" has no words for the pad and "go" has none for any device, so the lookup goes from pad
  // to keys to the plain key. A value is ignored where the text has no place for it, as in
  // "Stick".
  use(R"({"look":"Drag it","look.keys":"Hold %s","look.pad":"Stick","take":"Click","take.keys":"Press %s","go":"Go"})",
      R"({"look":"Arrastra","look.keys":"Mantén %s","look.pad":"Palanca","take":"Clic","take.keys":"Pulsa %s"})");
  const auto said = [](I18n::Device device) {
    I18n::use_device(device);
    return tr("look", "[A]") + ", " + tr("take", "[B]") + ", " + tr("go");
  };
  I18n::use_language("en");
  EXPECT_EQ(said(I18n::Device::keys), "Hold [A], Press [B], Go");
  EXPECT_EQ(said(I18n::Device::pad), "Stick, Press [B], Go") << "without words of its own it shares those of the keys";
  EXPECT_EQ(said(I18n::Device::pointer), "Drag it, Click, Go");
  I18n::use_language("es");
  // Spanish has no "go", so the key itself is shown, in small letters.
  EXPECT_EQ(said(I18n::Device::pad), "Palanca, Pulsa [B], go");
}

TEST_F(SmallTables, NamesFallBack) {
  use(R"({"card.fire_bolt.name":"Bolt","module.gear.name":"Cog","module.gear.description":"Turns","faction.wild":"Wilds",
          "card.fire_bolt.text":"Burns","objective.hold.name":"Hold"})",
      "{");
  // The name becomes a key, "Fire-Bolt" to fire_bolt, and is sought among the cards, then the
  // modules. Failing both, it is shown as it came.
  EXPECT_EQ(I18n::card_name("Fire-Bolt") + I18n::card_name("Gear") + I18n::card_name("New One"), "BoltCogNew One");
  EXPECT_EQ(I18n::card_text(Json{{"name", "Fire-Bolt"}, {"rules_text", "x"}}), "Burns");
  EXPECT_EQ(I18n::card_text(Json{{"name", "Other"}, {"rules_text", "x"}}), "x");
  EXPECT_EQ(I18n::card_text(Json{{"name", "Gear"}, {"description", "x"}}), "Turns");
  EXPECT_EQ(I18n::card_text(Json{{"name", "Other"}}), "");
  // Without a text the family is made readable from its id, while an objective's text below falls
  // back to the bare id.
  EXPECT_EQ(I18n::faction_name("wild") + I18n::family_name("dark_forest"), "WildsDark Forest");
  EXPECT_EQ(I18n::objective_name("hold") + I18n::objective_text("hold"), "Holdhold");
  EXPECT_EQ(I18n::reward_text(Json{{"card", "Gear"}}) + I18n::reward_text(Json{{"gold", 3}}), "Cog");
  I18n::use_language("es");  // its table is broken: keys show as themselves
  EXPECT_EQ(tr("faction.wild"), "faction.wild");
  // The English table is not asked in its place, or this would be "Bolt".
  EXPECT_EQ(I18n::card_name("Fire-Bolt"), "Fire-Bolt");
  EXPECT_FALSE(I18n::has_text("faction.wild"));
}

}  // namespace
}  // namespace qm

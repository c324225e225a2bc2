// Every text that the game shows, in Spanish and English. Code asks for it by key: tr("battle.turn_mode_only"),
// or with values for its placeholders: tr("battle.draw_n_cards", 3). A key without a text is its own text.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/json_fwd.h"
#include "base/text.h"

namespace qm {

// Looks up a key in the active language. Costs one hash; the text stays where it is for the whole run.
const std::string& tr(std::string_view key);
template <class... Args>
std::string tr(std::string_view key, const Arg& first, const Args&... rest) {
  return fill(tr(key), {first, Arg(rest)...});
}

// The languages, the names of cards and other things, and the way back from an English sentence to its key.
class I18n {
 public:
  static constexpr std::string_view LANGUAGES[] = {"es", "en"};
  static constexpr std::string_view DEFAULT_LANGUAGE = "es";
  static constexpr std::string_view SECTION = "game";  // of the settings file

  // Tables and language
  static void setup();                    // reads both tables, once; every look-up calls it
  static void start();                    // also makes current_language the active one; screens call it when they open
  static std::string current_language();  // that of --locale, else the saved one, else the device's
  static std::string detect_language();   // the device's language when we have it, else the default
  static std::string saved_language();    // empty when there is none
  static void set_language(std::string_view code);  // active from now on, and saved
  static void use_language(std::string_view code);  // active from now on
  static std::string_view active_language();
  static bool has_text(std::string_view key);

  // What a text tells the player to do depends on the device in use. "KEY.keys" and "KEY.pad" are what KEY says to
  // players with a keyboard or a gamepad; without ".pad" both read ".keys". "KEY.touch" is for touch devices.
  enum class Device { pointer, keys, pad };
  static void use_device(Device device);

  // Names and texts of things
  static std::string slug(std::string_view text) { return qm::slug(text); }
  static std::string card_name(std::string_view english);  // of a card, a module or an evolution
  static std::string card_text(std::string_view name, std::string_view rules_text);
  static std::string module_text(std::string_view name, std::string_view description);
  static std::string card_text(const Json& definition);  // of a card's or a module's record
  static std::string objective_name(std::string_view id);
  static std::string objective_text(std::string_view id);
  static std::string reward_text(const Json& reward);
  static std::string faction_name(std::string_view id);
  static std::string family_name(std::string_view id);

  // Turns an English sentence of a server, also one with numbers and names in it, into the active language. A sentence
  // that matches no text of ours comes back unchanged.
  static std::string translate_english(std::string_view text);
  // Every key and every English text with its Spanish text.
  static std::map<std::string, std::string> spanish_texts();
};

}  // namespace qm

// How the player dresses each card: the variant of its art or the finish it wears. The choices are kept with the
// settings; during an online match each seat shows the other the looks of its deck.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/random.h"
#include "core/catalogue/card_def.h"

namespace qm {

// Sent along with a card. A card that carries a look ignores the local player's choice.
struct Look {
  std::string variant = "default";
  int mastery = 0;  // level of the emblem, 1 to 5; 0: none
  bool operator==(const Look&) const = default;
};
using SharedLooks = std::map<std::string, Look, std::less<>>;  // of one seat, by card name

class CardLook {
 public:
  static constexpr std::string_view DEFAULT_VARIANT = "default";
  static constexpr int MAX_MASTERY = 5;
  static constexpr size_t MAX_SHARED = 40;  // entries of one seat
  static constexpr size_t MAX_NAME = 48;    // characters of a card name from a peer

  // The player's choices
  static std::string variant_of(std::string_view card_name);
  static Look look_of(std::string_view card_name) { return {variant_of(card_name), 0}; }
  static Look look_for(CardRef card, const Look* carried = nullptr) { return carried ? *carried : look_of(card->name); }
  static std::vector<std::string> variants_of(const std::string& card_name);  // of its skin
  static std::vector<std::string> (*authored_variants)(const std::string&);   // set by CardSkins

  // Changing them; with `save` the settings are written and on_saved is called.
  static void assign(const std::string& card_name, std::string_view variant, bool save = true);
  static void clear(const std::string& card_name, bool save = true) { clear_many({card_name}, save); }
  static void clear_many(const std::vector<std::string>& card_names, bool save = true);
  static void randomize_many(const std::vector<std::string>& card_names, Rng& rng, bool save = true);
  static inline void (*on_saved)() = nullptr;  // the cloud sync's hook

  // Sharing in a match
  static SharedLooks shared_for(const std::vector<std::string>& card_names);  // the player's own, in deck order
  static SharedLooks sanitize_shared(const Json& value);
  static std::array<SharedLooks, 2> shared_pair(const Json& value);
  static Json shared_record(const SharedLooks& looks);
  static Look tagged(CardRef card, const SharedLooks& looks);  // how a card of the seat with these looks is shown
  static std::string variant_in(const Json& look);
  static int mastery_in(const Json& look);

  // The copy on the player's account
  static Json export_all();
  static void import_all(const Json& looks);

  static void reset_for_tests(const std::string& settings_file = "");
};

}  // namespace qm

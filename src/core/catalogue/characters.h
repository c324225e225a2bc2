// Characters set how many lives a seat has; reprisals are the cards a seat reveals when it loses one. A loadout is the
// choice of both for a deck.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "core/catalogue/card_def.h"

namespace qm {

struct Character {
  std::string id, name;
  Faction faction = Faction::none;
  std::vector<int> lives;  // base health of each life, the first life first
  CardRef card = nullptr;  // the character shown as a card
};

struct Loadout {
  std::string character;
  std::vector<std::string> reprisals;  // ids: one for every life, or one for each life that can be lost
  Json record() const;                 // as it is stored and sent
  bool operator==(const Loadout&) const = default;
};

struct ResolvedLoadout {  // what a seat brings into a match
  std::string character;
  std::vector<int> lives;
  std::vector<CardRef> reprisals;  // one for each life that can be lost, or none at all
};

class Characters {
 public:
  static constexpr std::string_view PATH = "data/characters.json";
  static constexpr std::string_view DEFAULT_ID = "default";
  static constexpr int MAX_LIVES = 6;
  static constexpr int MAX_LIFE_HP = 99;

  // The catalogue
  static const std::vector<Character>& characters();
  static const std::vector<CardRef>& reprisal_cards();
  static const Character* character(std::string_view id);  // null when there is none
  static CardRef reprisal(std::string_view id);            // this and the next two: the empty card when there is none
  static CardRef card(std::string_view id);                // a character shown as a card
  static CardRef playable(std::string_view id);            // a reprisal with the cards it gives filled in
  static CardRef given_card(std::string_view name);
  static std::string default_character();
  static std::string default_reprisal();
  static std::vector<int> lives_of(std::string_view id);
  // A host's own data; an empty record goes back to the file, an empty card list to the game's cards.
  static void use_catalog(const Json& raw, const Json& cards);

  // Texts
  static std::string lives_text(const std::vector<int>& lives);  // "20 / 15"
  static std::string lives_count_text(int count);
  static std::string summary(const Loadout& loadout);

  // Loadouts. Stored and received ones may be broken: they are read as records.
  static Loadout default_loadout();
  static std::string loadout_problem(const Json& loadout);  // the translated refusal, or an empty text
  static Loadout fixed_loadout(const Json& loadout);        // always valid
  static ResolvedLoadout resolve(const Loadout& loadout);
  static ResolvedLoadout resolve(const Json& loadout);

  // For authors of the data
  static std::vector<std::string> catalog_problems(const Json& catalog, const Json& cards);
};

}  // namespace qm

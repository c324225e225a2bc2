// The player's decks: the decks file, the rules that a deck must keep, and what belongs to a deck beside its cards -
// its loadout, the modules its units wear, the card that stands for it. Read-only preset decks are listed after the
// player's own. A screen loads the data, changes it through these functions and saves it after each change; while
// it is open it watches the file, and loads it anew, since another window or device may have saved.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/listeners.h"
#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/player/deck_records.h"

namespace qm {

struct Deck {
  std::string name;
  std::vector<std::string> cards;  // one entry for each copy, as they were added
  Equipment equipment;
  Loadout loadout;
  std::string featured;  // the card shown for the deck; empty: the costliest
};

struct DeckData {
  std::string active;          // the deck of the next match; may be a preset
  std::vector<Deck> decks;     // the player's own, then the presets
  Json rest = Json::object();  // what else the file holds, written back as it is
  bool unread = false;         // the file could not be opened: these decks must not replace those in it

  const Deck* find(std::string_view name) const;
  Deck* find(std::string_view name);
};

struct MatchDeck {
  Cards cards;
  EquipmentMap equipment;
  Loadout loadout;
  bool fallback = false;  // the active deck broke a rule: these are the cards of the base deck
  std::string name;       // of the active deck
};

struct UnitStats {
  int atk = 0, hp = 0, shield = 0;
  bool operator==(const UnitStats&) const = default;
};

class DeckStore {
 public:
  static constexpr std::string_view FILE = "decks.json";         // in the user data folder
  static constexpr std::string_view SYNC_MARK = "account_sync";  // the cloud sync's key in it; goes with a lost file
  static constexpr int DECK_SIZE = 25;
  static constexpr std::string_view DEFAULT_NAME = "Base deck";
  static constexpr std::string_view PRESET_PREFIX = "preset:";

  // Deck rules: an empty text, "small", "large", "copies" or "unreleased".
  static std::string problem(const std::vector<std::string>& names, const Cards& cards = CardDB::load_cards());
  static bool is_complete(const std::vector<std::string>& names) { return names.size() == DECK_SIZE; }
  static bool is_draft(const std::vector<std::string>& names) { return names.size() < DECK_SIZE; }
  static std::string online_problem(const DeckData& data);  // "incomplete"; the server judges the rest
  static std::vector<std::string> default_names(const Cards& cards = CardDB::load_cards());  // of the base deck

  // The decks file
  static std::string path();
  static DeckData load_data();
  static bool save_data(const DeckData& data);         // calls on_saved and the watchers; false: the file is unchanged
  static DeckData normalize_data(const Json& record);  // accepts any record; an empty one gives the default decks
  static inline void (*on_saved)() = nullptr;          // the cloud sync's hook: the player changed the decks
  [[nodiscard]] static Listening watch(std::function<void()> changed);  // called after every write, also the account's
  static void hear_others();  // each frame: whether another window has written the file

  // The copy on the player's account
  static Json export_account(const DeckData& data);
  static void import_account(const Json& copy);

  // The deck of the next match
  static MatchDeck match_deck() { return choose_match_deck(load_data()); }
  static MatchDeck choose_match_deck(const DeckData& data);

  // Names. A refusal is a key of DECK_PROBLEM_TEXT.
  static std::string rename_deck(DeckData& data, std::string_view old_name, std::string_view new_name);
  static std::string duplicate_deck(DeckData& data, std::string_view source, std::string_view new_name);
  static bool delete_deck(DeckData& data, std::string_view name);
  static std::string unique_name(const DeckData& data, const std::string& wanted);
  static int own_deck_count(const DeckData& data);
  static std::string display_name(std::string_view name);  // in the active language; marks a preset as such
  static std::string plain_name(std::string_view name);    // without that mark, where room is scarce

  // Preset decks
  static bool is_preset(std::string_view name) { return starts_with(name, PRESET_PREFIX); }
  static bool preset_unlocked(std::string_view id);

  // Loadouts
  static Loadout loadout_of(const DeckData& data, std::string_view name);
  static std::string put_loadout(DeckData& data, std::string_view name, const Loadout& loadout);  // translated refusal

  // Equipment. A refusal is a key of EQUIPMENT_PROBLEM_TEXT.
  struct Assignment {
    Equipment equipment;
    std::string problem, moved_from;
  };
  static Equipment equipment_of(const DeckData& data, std::string_view name);
  static void set_equipment(DeckData& data, std::string_view name, const std::string& unit, const std::string& module);
  static void put_equipment(DeckData& data, std::string_view name, const Equipment& equipment);
  static std::string holder_of(const Equipment& equipment, std::string_view module);
  static Assignment assign_equipment(const std::vector<std::string>& names, const Equipment& equipment,
                                     const std::string& unit, const std::string& module, const Cards& cards,
                                     const Cards& modules, bool move = false);
  static std::string equipment_problem(const Cards& deck, const Json& equipment, const Cards& modules);
  static std::string equipment_problem_for(const std::vector<std::string>& names, const Json& equipment,
                                           const Cards& cards = CardDB::load_cards(),
                                           const Cards& modules = CardDB::load_equipment());
  static Equipment drop_removed(const std::vector<std::string>& names, const Equipment& equipment);
  static Equipment clean_equipment(const std::vector<std::string>& names, const Json& equipment,
                                   const Cards& cards = CardDB::load_cards(),
                                   const Cards& modules = CardDB::load_equipment());
  static EquipmentMap equipment_modules(const Equipment& equipment, const Cards& modules = CardDB::load_equipment());
  static UnitStats stats_with(CardRef unit, CardRef module);

  // The card that stands for a deck
  static std::string featured_of(const DeckData& data, std::string_view name,
                                 const Cards& cards = CardDB::load_cards());
  static bool set_featured(DeckData& data, std::string_view name, const std::string& card);

  // The translation keys of refusals
  struct ProblemText {
    std::string_view problem, key;
  };
  static constexpr ProblemText DECK_PROBLEM_TEXT[] = {
      {"empty", "deck.deck_needs_name"},
      {"exists", "deck.another_deck_already_has_name"},
      {"base", "deck.base_deck_cannot_be_renamed"},
      {"preset", "deck.preset_deck_cannot_be_changed"},
      {"missing", "deck.deck_does_not_exist"},
  };
  static constexpr ProblemText ONLINE_PROBLEM_TEXT[] = {{"incomplete", "deck.active_deck_must_have_exactly"}};
  static constexpr ProblemText EQUIPMENT_PROBLEM_TEXT[] = {
      {"bad_shape", "deck.equipment_assignment_malformed"},  {"not_in_deck", "deck.equipment_assigned_unit_not_deck"},
      {"not_unit", "deck.only_units_can_carry_equipment"},   {"unknown_module", "deck.unknown_equipment_module"},
      {"module_twice", "deck.equipment_module_can_be_used"}, {"incompatible", "deck.equipment_incompatible_unit"},
  };
  template <size_t N>
  static constexpr std::string_view text_key(const ProblemText (&table)[N], std::string_view problem) {
    for (const ProblemText& entry : table)
      if (entry.problem == problem) return entry.key;
    return {};
  }
};

}  // namespace qm

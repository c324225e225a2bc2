// The card catalogue: every card and equipment module of the game, and queries about them. Files are read on first use
// and again when they change; definitions live on, so a CardRef never goes stale.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "base/small_vec.h"
#include "core/catalogue/card_def.h"
#include "core/catalogue/limits.h"
#include "core/catalogue/rule_tables.h"

namespace qm {

using Cards = std::vector<CardRef>;
using EquipmentMap = std::map<std::string, CardRef, std::less<>>;  // card name -> the module its units wear

class CardDB {
 public:
  static constexpr std::string_view CATALOG_PATH = "data/cards.json";
  static constexpr std::string_view EQUIPMENT_PATH = "data/modules.json";
  // When not empty, the file that is read in place of the standard card file.
  static std::string catalog_override;

  // Cards
  static const Cards& load_cards(std::string_view path = CATALOG_PATH);  // in file order
  static CardRef find_card(std::string_view path, std::string_view name);
  static CardRef card_named(std::string_view name);  // from the standard file
  static Json normalize_card(Json record);           // whole numbers, and the fields that every card has
  static Cards deck_from_names(const Cards& cards, const std::vector<std::string>& names);  // unknown names are skipped
  static Cards build_deck(const Cards& cards);  // each card as often as a deck may hold it
  static int copy_limit(CardRef card);

  // Equipment modules
  static const Cards& load_equipment(std::string_view path = EQUIPMENT_PATH);  // those without a problem
  static CardRef equipment_named(std::string_view name);
  static EquipmentMap equipment_by_name(const Cards& catalog);
  static bool equipment_fits(CardRef unit, CardRef module);

  // Abilities
  static bool is_standing(Trigger trigger, const Ability& part);  // held while the unit is in play, not applied once
  static bool scope_matches(ModuleScope scope, CardRef installed);

  // Essence
  // For each point of a price that several colors may pay: those colors, in the order in which the price names them.
  using ColorChoice = SmallVec<EssenceKind, 4>;
  static std::vector<ColorChoice> flexible_points(const Price& price);
  static ColorSet essence_mask(const Cards& deck, const EquipmentMap& equipment = {});  // used anywhere in the deck
  static ColorSet essence_shown_colors(CardRef card, CardRef equipment = nullptr);      // revealed by playing it

  // Checks for authors of card data: one English text for each problem, in a fixed order.
  static std::vector<std::string> file_problems(const std::string& path = std::string(CATALOG_PATH));
  static std::vector<std::string> catalog_problems(const Json& cards);
  static std::vector<std::string> schema_problems(const Json& card, const std::string& label, bool token = false);
  static std::vector<std::string> card_problems(const Json& card);
  static std::vector<std::string> equipment_problems(const Json& modules);
};

}  // namespace qm

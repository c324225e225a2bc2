/*
 * Builds the glossary in the active language. Some sections come from constexpr tables of
 * translation keys; keywords, lanes, equipment, module modes and most objectives are put together
 * from the game's own definitions. build picks the source by the section's name, entries removes
 * what CardSets does not show, and all_entries, filtered and entry all work on that reduced list.
 * No entry is kept between calls, so a new language or set takes effect at the next call, but even
 * a search for one entry builds its whole section.
 */
#include "core/texts/glossary.h"

#include <functional>

#include "base/json.h"
#include "base/text.h"
#include "core/battle/battle_state.h"
#include "core/catalogue/card_sets.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"

namespace qm {

namespace {

using Entry = Glossary::Entry;
using Entries = Glossary::Entries;

// Holds translation keys and not texts, so that the tables can be constexpr and tr runs only when
// an entry is made. The views have to stay valid until entry_of has copied them. The category
// decides the color even where a row brings its own symbol.
struct Row {  // symbol and color are the category's, unless a symbol is given
  std::string_view id, title_key, category, body_key, symbol = {};
};

// The ids are the second half of terms such as mechanics:banner that Explain puts together. If an
// id changes on one side only, the term no longer finds its entry and is left out without an
// error. No row has a symbol of its own, so each takes that of its category.
constexpr Row MECHANICS[] = {
    {"composed", "glossary.composed", "neutral", "glossary.composed_rules"},
    {"convert_essence", "glossary.convert_essence", "mana", "glossary.convert_essence_rules"},
    {"steal_essence", "glossary.steal_essence", "mana", "glossary.steal_essence_rules"},
    {"essence_price", "glossary.essence_price", "mana", "glossary.essence_price_rules"},
    {"proliferate", "glossary.proliferate", "poison", "glossary.every_enemy_unit_with_pending"},
    {"combo_attack", "glossary.combo", "attack", "glossary.bonus_atk_turn_when_you"},
    {"banner", "glossary.banner", "attack", "glossary.allies_adjacent_slots_lane_get"},
    {"ritual", "glossary.ritual", "attack", "glossary.end_turn_gains_atk_up"},
    {"plated", "glossary.plated", "shield", "glossary.end_turn_gains_shield_up"},
    {"draw_cards", "glossary.draw_cards", "draw", "glossary.draws_cards_from_deck_full"},
    {"mana_crystal", "glossary.mana_crystal", "mana", "glossary.mana_crystal_rules"},
    {"buff_all_own", "glossary.team_buff", "buff", "glossary.global_spell_with_no_target"},
    {"grant_keyword_all_own", "glossary.team_keyword", "keyword", "glossary.global_spell_with_no_target_2"},
    {"reactive_armor", "glossary.armor", "shield", "glossary.armor_rules"},
    {"return_damage", "glossary.thorns", "damage", "glossary.thorns_rules"},
    {"regenerate", "glossary.regeneration", "heal", "glossary.regeneration_rules"},
    {"consume_bonus", "glossary.next_hit", "attack", "glossary.next_hit_rules"},
    {"remove_module", "glossary.remove_module", "debuff", "glossary.remove_module_rules"},
    {"temporary_module", "glossary.temporary_module", "neutral", "glossary.temporary_module_rules"},
    {"grant_ability", "glossary.upgrade", "buff", "glossary.upgrade_rules"},
    {"damage_all", "glossary.area_damage", "damage", "glossary.area_damage_rules"},
    {"swap_stats", "glossary.mirror", "neutral", "glossary.mirror_rules"},
    {"return_to_hand", "glossary.bounce", "neutral", "glossary.bounce_rules"},
    {"move_lane", "glossary.reposition", "neutral", "glossary.reposition_rules"},
};
// The ids from poison to shield are the words that Explain::keys_for_unit pairs with the counters
// of a unit. For barrier, stealth and reborn it uses the keywords section instead, so those rows
// serve readers who browse or search the statuses.
constexpr Row STATUSES[] = {
    // without a body: the help of the keyword with that name
    {"poison", "glossary.poison", "poison", "glossary.takes_1_damage_at_end"},
    {"burn", "glossary.burn", "burn", "glossary.works_like_poison_but_own"},
    {"stun", "glossary.stun", "stun", "glossary.cannot_attack_stated_turns_can"},
    {"silence", "glossary.silence", "silence", "glossary.abilities_stop_working_stated_turns"},
    {"vulnerable", "glossary.vulnerable", "damage", "glossary.every_hit_takes_deals_1"},
    {"immobile", "glossary.immobilize", "stun", "glossary.cannot_be_pushed_another_slot"},
    {"frostbite", "glossary.frostbite", "stun", "glossary.atk_0_stated_turns_still"},
    {"terror", "battle.status_terror", "stun", "glossary.terror_rules"},
    {"prey", "glossary.prey", "damage", "glossary.prey_rules"},
    {"shield", "glossary.shield", "shield", "glossary.absorbs_amount_damage_used_up"},
    {"barrier", "effect.barrier", "shield", ""},
    {"stealth", "effect.stealth", "silence", ""},
    {"reborn", "effect.reborn", "health", ""},
};
// Each row gives its own symbol, as many of them share a category: phase and priority both have
// the keyword color, but one shows ↻ and the other ★. Explain refers to attack, health, edge, cost
// and token by these ids.
constexpr Row BATTLE[] = {
    {"mana", "battle.mana", "mana", "glossary.mana_rules", "◆"},
    {"cost", "glossary.cost", "mana", "glossary.cost_rules", "◆"},
    {"base", "battle.base", "health", "glossary.base_rules", "♥"},
    {"lives", "glossary.lives", "health", "glossary.lives_rules", "♥"},
    {"character", "glossary.character", "health", "glossary.character_rules", "♥"},
    {"reprisal", "glossary.reprisal", "keyword", "glossary.reprisal_rules", "✦"},
    {"deck", "glossary.deck", "neutral", "glossary.deck_rules", "▤"},
    {"graveyard", "glossary.graveyard", "neutral", "glossary.graveyard_rules", "✖"},
    {"played", "glossary.played", "neutral", "glossary.played_rules", "✦"},
    {"hand", "glossary.hand", "neutral", "glossary.hand_rules", "✋"},
    {"rival_hand", "glossary.rival_hand", "neutral", "glossary.rival_hand_rules", "?"},
    {"turn", "glossary.turn", "keyword", "glossary.turn_rules", "↻"},
    {"moon", "glossary.moon", "keyword", "glossary.moon_rules", "↻"},
    {"mutate", "glossary.mutate", "keyword", "glossary.mutate_rules", "↻"},
    {"rifts", "glossary.rift", "keyword", "glossary.rift_rules", "✦"},
    {"contract", "glossary.contract", "keyword", "glossary.contract_rules", "⏱"},
    {"plunder", "glossary.plunder", "keyword", "glossary.plunder_rules", "✖"},
    {"mercenary_pool", "glossary.reserve", "keyword", "glossary.reserve_rules", "✦"},
    {"hybrid_costs", "glossary.hybrid", "mana", "glossary.hybrid_rules", "◆"},
    {"phase", "glossary.phase", "keyword", "glossary.phase_rules", "↻"},
    {"timer", "glossary.timer", "neutral", "glossary.timer_rules", "⏱"},
    {"priority", "glossary.priority", "keyword", "glossary.priority_rules", "★"},
    {"attack", "glossary.attack_stat", "attack", "glossary.attack_stat_rules", "⚔"},
    {"health", "glossary.health_stat", "health", "glossary.health_stat_rules", "♥"},
    {"edge", "glossary.edge", "keyword", "glossary.edge_rules", "◧"},
    {"center", "glossary.center", "keyword", "glossary.center_rules", "◫"},
    {"unique", "glossary.unique", "keyword", "glossary.unique_rules", "◈"},
    {"token", "glossary.token", "neutral", "glossary.token_rules", "◇"},
    {"hidden_order", "battle.hidden_order", "silence", "glossary.hidden_order_rules", "?"},
    {"pending", "glossary.pending_order", "keyword", "glossary.pending_order_rules", "✦"},
    {"connection", "glossary.rival_connection", "damage", "glossary.rival_connection_rules", "!"},
};
// The ids have to equal text_of of the card type, which is how Explain::keys_for_card looks them
// up. The categories module and equipment get their colors from Glossary, and as these rows bring
// their own symbols, TextColors is not asked about either category. The ids character and reprisal
// also occur in BATTLE, which does no harm because a lookup names the section as well.
constexpr Row CARD_TYPE_ROWS[] = {
    {"unit", "common.unit", "attack", "glossary.deployed_slot_side_every_turn", "⚔"},
    {"structure", "glossary.structure", "health", "glossary.structure_rules", "▣"},
    {"character", "glossary.character", "health", "glossary.character_rules", "♥"},
    {"reprisal", "glossary.reprisal", "keyword", "glossary.reprisal_rules", "✦"},
    {"spell", "glossary.spell", "keyword", "glossary.one_shot_effect_with_target", "✦"},
    {"tactical_module", "glossary.module_card", "module", "deck_editor.module_cards_go_deck_they", "✶"},
    {"objective", "glossary.objective_card", "keyword", "glossary.objective_card_rules", "★"},
    {"equipment", "glossary.equipment_module", "equipment", "deck_editor.equipment_assigned_unit_deck_stays", "⚙"},
};
// A legend of the text colors: in each row the id equals the category, so the entry shows the very
// color and symbol that it explains.
constexpr Row COLOR_ROWS[] = {
    {"attack", "glossary.attack", "attack", "glossary.atk_bonuses_effects_make_attacks"},
    {"damage", "glossary.damage", "damage", "glossary.damage_dealt_units_or_bases"},
    {"health", "glossary.health", "health", "glossary.maximum_hp_gains_reviving"},
    {"shield", "glossary.shield_armor", "shield", "glossary.shield_armor_damage_reduction"},
    {"poison", "glossary.poison", "poison", "glossary.poison_effects_make_grow"},
    {"burn", "glossary.burn", "burn", "glossary.burn_damage_over_time"},
    {"heal", "glossary.healing", "heal", "glossary.healing_cleansing"},
    {"stun", "glossary.control", "stun", "glossary.stun_immobilize_frostbite"},
    {"energy", "glossary.energy", "energy", "glossary.energy_from_energy_reserve_lane"},
    {"mana", "battle.mana", "mana", "glossary.mana_you_spend_order_cards"},
    {"draw", "glossary.drawing_cards", "draw", "glossary.drawing_cards_2"},
    {"silence", "glossary.silence_hiding", "silence", "glossary.silence_units_hidden_by_stealth"},
    {"keyword", "glossary.keywords", "keyword", "glossary.keyword_names_bold"},
    {"buff", "glossary.improvement", "buff", "glossary.change_makes_unit_better"},
    {"debuff", "glossary.weakening", "debuff", "glossary.change_makes_unit_worse"},
    {"neutral", "glossary.plain_rules_text", "neutral", "glossary.rules_text_with_no_category"},
};
// Served as the section stats. The tones borrow categories for their colors: a raised number looks
// like a buff, a lowered one like a debuff.
constexpr Row TONES[] = {
    {"up", "glossary.buffed", "buff", "glossary.number_above_printed_one", "▲"},
    {"down", "glossary.debuffed", "debuff", "glossary.number_below_printed_one", "▼"},
    {"damaged", "glossary.damaged", "damage", "glossary.current_hp_below_unit_s", "✖"},
    {"same", "glossary.unchanged", "neutral", "glossary.number_printed_one", "="},
};
// The ids have to equal text_of of the conditions, since Explain builds its terms from that. All
// rows share one category and give no symbol, so they look alike and differ only in their texts.
constexpr Row CONDITION_ROWS[] = {
    {"killed_unit", "glossary.killed_unit", "keyword", "glossary.effect_applies_only_if_unit"},
    {"survived_turns", "glossary.survived_turns", "keyword", "glossary.effect_applies_only_once_unit"},
    {"min_kills", "glossary.kills", "keyword", "glossary.effect_applies_only_once_unit_2"},
    {"hp_at_most", "glossary.low_health", "keyword", "glossary.effect_applies_only_while_unit_low"},
    {"in_edge_slot", "glossary.edge_slot", "keyword", "glossary.effect_applies_only_on_edge"},
    {"first_hit_this_turn", "glossary.first_hit", "keyword", "glossary.effect_applies_only_first_hit"},
    {"family_allies", "glossary.family_allies", "keyword", "glossary.effect_applies_only_family_allies"},
    {"faction_allies", "glossary.faction_allies", "keyword", "glossary.effect_applies_only_faction_allies"},
    {"flanked_by_allies", "glossary.formation", "keyword", "glossary.effect_applies_only_flanked"},
    {"at_night", "glossary.at_night", "keyword", "glossary.effect_applies_only_at_night"},
    {"mana_left", "glossary.tide", "keyword", "glossary.effect_applies_only_tide"},
};
// General notes that objectives() puts ahead of the single objectives.
constexpr Row OBJECTIVE_NOTES[] = {
    {"how", "glossary.objectives_how", "keyword", "glossary.objectives_how_rules"},
    {"reward_card", "glossary.reward_prize", "keyword", "glossary.reward_prize_rules"},
};

// Module and equipment are card colors kept in Glossary, so they are handled before the category
// goes to TextColors.
Color color_of(std::string_view category) {
  if (category == "module") return Glossary::MODULE_CARD;
  if (category == "equipment") return Glossary::EQUIPMENT;
  return TextColors::color(category);
}

// Copies the views into strings and translates the keys, so the entry no longer depends on the
// row. With an empty body key the id itself is looked up as a keyword, which is why such a row
// must use the keyword's exact word as its id.
Entry entry_of(std::string_view section, const Row& row) {
  const std::string_view symbol = row.symbol.empty() ? TextColors::symbol(row.category) : row.symbol;
  return {std::string(row.id), std::string(section),
          std::string(symbol), color_of(row.category),
          tr(row.title_key),   row.body_key.empty() ? EffectText::keyword_help(row.id) : tr(row.body_key)};
}

// Taking the array by reference keeps its length N, so a table can grow without a count to update.
template <size_t N>
Entries entries_of(std::string_view section, const Row (&rows)[N]) {
  Entries entries;
  for (const Row& row : rows) entries.push_back(entry_of(section, row));
  return entries;
}

// The empty body key makes entry_of fetch the keyword's help text. KEYWORD_NAMES also holds siege
// as its last element, so that word gets an entry although it is a number of a unit and not a row
// of KEYWORD_TABLE.
Entries keywords() {
  Entries entries;
  for (const auto& [keyword, key] : EffectText::KEYWORD_NAMES)
    entries.push_back(entry_of("keywords", {keyword, key, "keyword", ""}));
  return entries;
}

Entries lanes() {
  Entries entries;
  for (LaneEffect lane : BattleState::drawn_lane_effects()) {
    // The category changes only the color here, because every lane is given the symbol of
    // keywords.
    const std::string_view category = lane == LaneEffect::energy ? "energy" : "keyword";
    Entry entry = entry_of("lanes", {text_of(lane), BattleState::lane_name_key(lane), category,
                                     BattleState::lane_rule_key(lane), TextColors::symbol("keyword")});
    // The energy lane gets one more sentence. Closing full stops are removed first and one is put
    // back, so the body joins up properly whether or not its translation ends in one: both "Gives
    // energy." and "Gives energy" become "Gives energy. " followed by the new sentence.
    if (lane == LaneEffect::energy) {
      while (ends_with(entry.body, ".")) entry.body.pop_back();
      entry.body += ". " + tr("glossary.once_per_lane_per_turn");
    }
    entries.push_back(std::move(entry));
  }
  return entries;
}

// A card's rules lines, and below them its own text.
std::string text_of_card(CardRef card) {
  // Two rules lines A and B give "A · B", then a line break and the card's own text. The card's
  // raw data is read without a check, so it has to be set.
  std::vector<std::string> texts;
  for (const TextLine& line : EffectText::lines_for(card)) texts.push_back(line.text);
  return join(texts, " · ") + "\n" + I18n::card_text(*card->raw);
}

Entries equipment() {
  Entries entries;
  // Entries are made directly and not through a Row, because the body is finished text and has no
  // translation key. The id is the name from the card data and stays the same in every language;
  // only the title is translated.
  for (CardRef module : CardSets::pool(CardDB::load_equipment()))
    entries.push_back(
        {module->name, "equipment", "⚙", Glossary::EQUIPMENT, I18n::card_name(module->name), text_of_card(module)});
  return entries;
}

Entries module_modes() {
  Entries entries;
  // Reads the same table as Glossary::module_mode, so a mode that function accepts also has a row
  // built for it here.
  for (const Glossary::ModuleMode& mode : Glossary::MODULE_MODES)
    entries.push_back(entry_of("module_modes", {mode.mode, mode.title_key, mode.category, mode.body_key, mode.symbol}));
  return entries;
}

Entries objectives() {
  // The order is the one readers see when browsing: general notes, then the objectives, then the
  // cards that can be won.
  Entries entries = entries_of("objectives", OBJECTIVE_NOTES);
  const Color color = TextColors::color("keyword");
  const std::string symbol(TextColors::symbol("keyword"));
  for (const ObjectiveDef& objective : Objectives::definitions())
    entries.push_back({objective.id, "objectives", symbol, color, I18n::objective_name(objective.id),
                       I18n::objective_text(objective.id)});
  // The prefix keeps the id of a prize apart from the ids of objectives and notes in the same
  // section. The slug is made from the untranslated name, so the id does not change with the
  // language.
  for (CardRef card : Objectives::reward_cards())
    entries.push_back(
        {"prize_" + slug(card->name), "objectives", "✦", color, I18n::card_name(card->name), text_of_card(card)});
  return entries;
}

// A new section needs a branch here and an element in SECTIONS. With only the branch, entry can
// find its entries but all_entries passes them over; with only the element, it has a title and no
// entries. An unknown name gives an empty list.
Entries build(std::string_view section) {
  if (section == "keywords") return keywords();
  if (section == "mechanics") return entries_of(section, MECHANICS);
  if (section == "statuses") return entries_of(section, STATUSES);
  if (section == "lanes") return lanes();
  if (section == "battle") return entries_of(section, BATTLE);
  if (section == "card_types") return entries_of(section, CARD_TYPE_ROWS);
  if (section == "colors") return entries_of(section, COLOR_ROWS);
  if (section == "stats") return entries_of(section, TONES);
  if (section == "equipment") return equipment();
  if (section == "module_modes") return module_modes();
  if (section == "conditions") return entries_of(section, CONDITION_ROWS);
  if (section == "objectives") return objectives();
  return {};
}

}  // namespace

// Returns a pointer into the static table, so the caller does not own it, or nullptr for an
// unknown word. Explain uses it as a plain yes or no.
const Glossary::ModuleMode* Glossary::module_mode(std::string_view mode) {
  for (const ModuleMode& entry : MODULE_MODES)
    if (entry.mode == mode) return &entry;
  return nullptr;
}

// An unknown section gives an empty title.
std::string Glossary::section_title(std::string_view section) {
  for (const Section& entry : SECTIONS)
    if (entry.id == section) return tr(entry.title_key);
  return {};
}

Glossary::Entries Glossary::entries(std::string_view section) {
  Entries entries = build(section);
  // The one place where entries are held back by set. The other functions that return entries
  // start from this list, so what is hidden here is also missing from searches and from the terms
  // of Explain, whose cache is therefore tied to the released sets.
  std::erase_if(entries, [](const Entry& entry) { return !CardSets::shows(entry.id); });
  return entries;
}

// Sections follow each other in the order of SECTIONS. The list from entries is a temporary that
// lives until its loop ends, so its elements can be moved out instead of copied.
Glossary::Entries Glossary::all_entries() {
  Entries all;
  for (const Section& section : SECTIONS)
    for (Entry& entry : entries(section.id)) all.push_back(std::move(entry));
  return all;
}

// An empty section means all of them. Query, title and body go through the same plain(), so they
// are compared in the same form. An empty query is found at position 0 of any text and so keeps
// everything. Title and body are searched separately: words that run from the end of one into the
// start of the other do not match, and ids are not searched at all.
Glossary::Entries Glossary::filtered(std::string_view section, std::string_view query) {
  const std::string needle = plain(trim(query));
  Entries found = section.empty() ? all_entries() : entries(section);
  std::erase_if(found, [&](const Entry& entry) {
    return plain(entry.title).find(needle) == std::string::npos && plain(entry.body).find(needle) == std::string::npos;
  });
  return found;
}

// The first entry with that id wins. The move is needed because entry is a reference, which a
// plain return would copy. An entry that is missing or held back gives an empty Entry, which
// callers recognize with empty().
Glossary::Entry Glossary::entry(std::string_view section, std::string_view id) {
  for (Entry& entry : entries(section))
    if (entry.id == id) return std::move(entry);
  return {};
}

}  // namespace qm

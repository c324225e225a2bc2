/*
 * Collects the glossary terms that apply to a card, a unit or a module and turns them into tips
 * and lists of definitions. The keys_for_ functions hand candidates to add, which drops repeats
 * and terms without an entry, so the order of those calls is the order of the terms. Entries come
 * through Explain::entry, which asks Glossary once for a term and keeps the answer in one shared
 * cache until the language or the released sets change. As add uses that cache too, collecting
 * terms already loads the entries that the text functions read later.
 */
#include "core/texts/explain.h"

#include <unordered_map>

#include "base/json.h"
#include "base/text.h"
#include "core/catalogue/card_sets.h"
#include "core/i18n.h"
#include "core/texts/text_colors.h"

namespace qm {

namespace {

// The term that explains an effect; none for an effect that is not listed.
std::string_view term_of(Effect effect) {
  // A result must name a row that the glossary has, because add drops an unknown term without an
  // error. The id is not always the effect's own word: immobilize leads to the row immobile,
  // mark_prey to prey. Effects explained by the same rule share a term, so a card with both shield
  // and shield_lane gets statuses:shield once.
  switch (effect) {
    case Effect::poison: return "statuses:poison";
    case Effect::burn: return "statuses:burn";
    case Effect::stun: return "statuses:stun";
    case Effect::silence: return "statuses:silence";
    case Effect::vulnerable: return "statuses:vulnerable";
    case Effect::immobilize: return "statuses:immobile";
    case Effect::frostbite: return "statuses:frostbite";
    case Effect::shield:
    case Effect::shield_lane: return "statuses:shield";
    case Effect::terror: return "statuses:terror";
    case Effect::mark_prey: return "statuses:prey";
    case Effect::summon: return "battle:token";
    case Effect::edge_bonus: return "battle:edge";
    case Effect::bonus_attack:
    case Effect::buff_attack:
    case Effect::debuff_attack: return "battle:attack";
    case Effect::bonus_health:
    case Effect::buff_health: return "battle:health";
    case Effect::proliferate: return "mechanics:proliferate";
    case Effect::combo_attack: return "mechanics:combo_attack";
    case Effect::banner: return "mechanics:banner";
    case Effect::ritual: return "mechanics:ritual";
    case Effect::plated: return "mechanics:plated";
    case Effect::draw_cards: return "mechanics:draw_cards";
    case Effect::mana_crystal: return "mechanics:mana_crystal";
    case Effect::buff_all_own: return "mechanics:buff_all_own";
    case Effect::grant_keyword_all_own: return "mechanics:grant_keyword_all_own";
    case Effect::reactive_armor: return "mechanics:reactive_armor";
    case Effect::return_damage: return "mechanics:return_damage";
    case Effect::regenerate: return "mechanics:regenerate";
    case Effect::consume_bonus: return "mechanics:consume_bonus";
    case Effect::remove_module: return "mechanics:remove_module";
    case Effect::grant_ability:
    case Effect::grant_keyword: return "mechanics:grant_ability";
    case Effect::damage_all: return "mechanics:damage_all";
    case Effect::swap_stats:
    case Effect::swap_stats_opposing: return "mechanics:swap_stats";
    case Effect::return_to_hand:
    case Effect::return_opposing: return "mechanics:return_to_hand";
    case Effect::move_lane: return "mechanics:move_lane";
    case Effect::reactivate_module: return "module_modes:reactivate_module";
    case Effect::composed: return "mechanics:composed";
    default: return {};
  }
}

struct Cache {  // for one language and the sets released with it
  std::string probe;
  std::vector<std::string> sets;
  // Keyed by the whole term. A term without an entry is kept as well, as an empty Entry, so it is
  // not searched for again.
  std::unordered_map<std::string, Glossary::Entry> entries;
};
Cache cache;

// Every term enters a list through here. The check for repeats comes first because it only scans a
// short list, while exists may have the glossary build a whole section.
void add(Terms& terms, std::string_view term) {
  if (term.empty()) return;
  std::string text(term);
  if (!contains(terms, text) && Explain::exists(text)) terms.push_back(std::move(text));
}
void add(Terms& terms, std::string_view section, std::string_view id) { add(terms, Explain::key(section, id)); }

// Essence terms also come from the parts nested in an ability or a route.
void add_essence(Terms& terms, Effect effect, bool has_price, AbilityRef granted,
                 const std::vector<AbilityRef>& parts) {
  // The id is the effect's own word, so a row of MECHANICS must carry exactly that word for the
  // term to appear.
  if (contains(ESSENCE_MOVES, effect)) add(terms, "mechanics", text_of(effect));
  if (has_price) add(terms, "mechanics:essence_price");
  // Follows the granted ability and then the parts to any depth, but takes only essence terms on
  // the way: a nested part with poison does not add statuses:poison.
  if (granted) add_essence(terms, granted->effect, granted->price.present, granted->granted, granted->effects);
  for (AbilityRef part : parts) add_essence(terms, part->effect, part->price.present, part->granted, part->effects);
}

void add_ability(Terms& terms, AbilityRef ability) {
  add(terms, term_of(ability->effect));
  add_essence(terms, ability->effect, ability->price.present, ability->granted, ability->effects);
  if (ability->effect == Effect::grant_keyword_all_own && ability->keyword != Keyword::none)
    add(terms, "keywords", text_of(ability->keyword));
  // Any stat other than health is explained as attack.
  if (ability->effect == Effect::buff_all_own)
    add(terms, ability->stat == Stat::health ? "battle:health" : "battle:attack");
  if (ability->trigger == Trigger::on_edge) add(terms, "battle:edge");
  // The outer loop runs over CONDITIONS, so the terms follow the order of that table and not the
  // order in which the card lists its conditions.
  for (Condition condition : CONDITIONS)
    for (const ConditionValue& entry : ability->condition)
      if (entry.condition == condition) add(terms, "conditions", text_of(condition));
  if (const std::string mode = get_text(*ability->raw, "mode"); Glossary::module_mode(mode))
    add(terms, "module_modes", mode);
}

void add_abilities(Terms& terms, const std::vector<AbilityRef>& abilities) {
  for (AbilityRef ability : abilities) add_ability(terms, ability);
}

template <class Keywords>
void add_keywords(Terms& terms, const Keywords& keywords) {
  for (Keyword keyword : keywords) add(terms, "keywords", text_of(keyword));
}

}  // namespace

std::string Explain::key(std::string_view section, std::string_view id) {
  return std::string(section) + std::string(SEP) + std::string(id);
}

// The reference points into the cache. Looking up more terms leaves it valid, since an
// unordered_map does not move its elements, but a change of language or sets replaces the map and
// ends it. Copy the entry to keep it longer.
const Glossary::Entry& Explain::entry(const std::string& term) {
  const std::string& probe = tr("battle.base");  // reads differently in every language
  // Entries hold translated text and depend on which sets are shown, so a change of either one
  // makes the whole cache stale.
  if (cache.probe != probe || cache.sets != CardSets::released_ids()) cache = {probe, CardSets::released_ids(), {}};
  const auto known = cache.entries.find(term);
  if (known != cache.entries.end()) return known->second;
  // Splits at the first colon. In statuses:shield it is at 8, so the section is the first 8
  // characters and the id starts at 9. A term without a colon gets an empty entry.
  const size_t colon = term.find(SEP);
  return cache.entries[term] = colon == std::string::npos
                                   ? Glossary::Entry()
                                   : Glossary::entry(term.substr(0, colon), term.substr(colon + 1));
}

std::string Explain::example(const std::string& term) {
  constexpr std::string_view LANES = "lanes:";
  if (!starts_with(term, LANES)) return {};
  const std::string key = "explain.example_" + term.substr(LANES.size());
  return I18n::has_text(key) ? tr(key) : std::string();
}

Terms Explain::keys_for_abilities(const std::vector<AbilityRef>& abilities) {
  Terms terms;
  add_abilities(terms, abilities);
  return terms;
}

Terms Explain::keys_for_card(CardRef card, bool board) {
  Terms terms;
  // A card marked permanent is treated like one on the board and gets neither its type nor its
  // cost explained.
  const bool in_hand = !board && !(card->raw && get_bool(*card->raw, "permanent"));
  if (in_hand) add(terms, "card_types", text_of(card->type));
  add_keywords(terms, card->keywords);
  add_abilities(terms, card->abilities);
  // A route has no effect, price or granted ability to pass on, hence the neutral arguments; its
  // parts are searched for essence terms only.
  for (const Route& route : card->evolutions) add_essence(terms, Effect::none, false, nullptr, route.effects);
  if (card->temporary) add(terms, "mechanics:temporary_module");
  if (card->is_unit()) {
    add(terms, "battle:attack");
    add(terms, "battle:health");
  }
  // Tests whether the field is written, not its value, so a cost of 0 is explained too.
  if (in_hand && card->raw && card->raw->contains("cost")) add(terms, "battle:cost");
  return terms;
}

Terms Explain::keys_for_unit(const BattleUnit& unit) {
  // The printed card comes first; the state of the unit then adds only what the card has not
  // already named.
  Terms terms = keys_for_card(unit.def, true);
  const std::pair<std::string_view, int> statuses[] = {{"poison", unit.poison},       {"burn", unit.burn},
                                                       {"stun", unit.stun},           {"silence", unit.silence},
                                                       {"frostbite", unit.frostbite}, {"vulnerable", unit.vulnerable},
                                                       {"immobile", unit.immobile},   {"shield", unit.shield},
                                                       {"terror", unit.terror},       {"prey", unit.prey}};
  for (const auto& [status, amount] : statuses)
    if (amount > 0) add(terms, "statuses", status);
  if (unit.barrier) add(terms, "keywords:barrier");
  if (unit.stealth) add(terms, "keywords:stealth");
  if (unit.reborn) add(terms, "keywords:reborn");
  add_keywords(terms, unit.granted_keywords);
  add_keywords(terms, unit.temp_keywords);
  if (unit.is_token) add(terms, "battle:token");
  return terms;
}

Terms Explain::keys_for_module(CardRef module, ModuleState state) {
  Terms terms;
  add_keywords(terms, module->keywords);
  for (AbilityRef ability : module->abilities) {
    // Modes are added before the effects so that they lead the list. add_ability takes a mode only
    // where the data names one, and this fallback covers the other abilities.
    const std::string fallback = ability->effect == Effect::consume_bonus ? "consumed" : "always";
    add(terms, "module_modes", get_text(*ability->raw, "mode", fallback));
  }
  add_abilities(terms, module->abilities);
  if (module->temporary) add(terms, "mechanics:temporary_module");
  // The state brings in the mode that explains it, even if no ability of the module has that mode.
  if (state == ModuleState::disabled) add(terms, "module_modes:activate_once_then_disabled");
  if (state == ModuleState::spent) add(terms, "module_modes:once");
  return terms;
}

// With the prefix "Shield 2" the tip has that line, then title and body, then the click hint.
// Without an entry the prefix comes back alone, with no hint.
std::string Explain::tip(const std::string& term, std::string_view prefix) {
  std::string text(prefix);
  const Glossary::Entry& found = entry(term);
  if (found.empty()) return text;
  if (!text.empty()) text += "\n";
  return text + found.title + ": " + found.body + "\n" + tr("explain.click_hint");
}

// Title and body are escaped before the tags go around them, so a bracket in a translation shows
// as text and does not break the markup.
std::string Explain::definitions_bbcode(const Terms& terms) {
  std::vector<std::string> lines;
  for (const std::string& term : terms)
    if (const Glossary::Entry& found = entry(term); !found.empty())
      lines.push_back(TextColors::span(TextColors::MUTED_HEX,
                                       "[b]" + escape_markup(found.title) + "[/b]: " + escape_markup(found.body)));
  return join(lines, "\n");
}

std::string Explain::definitions_text(const Terms& terms) {
  std::vector<std::string> lines;
  for (const std::string& term : terms)
    if (const Glossary::Entry& found = entry(term); !found.empty()) lines.push_back(found.title + ": " + found.body);
  return join(lines, "\n");
}

}  // namespace qm

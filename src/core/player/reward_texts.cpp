/*
 * Turns item ids, reward records and missions into the text that players read, in the active
 * language. Items and presets without a known name fall back to their id in title case. A mission
 * is titled from the table when it has a single objective whose event and filters match a row;
 * otherwise it keeps the title it came with.
 */
#include "core/player/reward_texts.h"

#include "base/json.h"
#include "base/text.h"
#include "core/catalogue/characters.h"
#include "core/i18n.h"
#include "core/player/progression_data.h"

namespace qm {

namespace {

// What an objective counts: its event and its filters, with the texts for many and for one.
struct MissionTitle {
  // `filters` is written as filter_text() gives it, except that "faction" stands for whichever
  // faction the objective names.
  std::string_view event, filters, many, one;
};
// Both event and filters must match exactly, and no pair occurs twice, so the order of the rows
// does not matter.
constexpr MissionTitle TITLES[] = {
    {"MATCH_PLAYED", "", "mission.matches_n", "mission.matches_one"},
    {"MATCH_WON", "", "mission.wins_n", "mission.wins_one"},
    {"MATCH_WON", "mode=pvp", "mission.pvp_wins_n", "mission.pvp_wins_one"},
    {"MATCH_WON", "mode=pve", "mission.pve_wins_n", "mission.pve_wins_one"},
    {"CARD_PLAYED", "", "mission.cards_n", "mission.cards_one"},
    {"CARD_PLAYED", "kind=unit", "mission.units_n", "mission.units_one"},
    {"CARD_PLAYED", "kind=spell", "mission.spells_n", "mission.spells_one"},
    {"CARD_PLAYED", "faction", "mission.faction_cards_n", "mission.faction_cards_one"},
    {"DAMAGE_DEALT", "", "mission.damage_n", "mission.damage_n"},
    {"UNITS_DESTROYED", "", "mission.destroy_n", "mission.destroy_one"},
    {"CHALLENGE_WON", "", "mission.challenges_n", "mission.challenges_one"},
    {"ITEM_COLLECTED", "", "mission.collected_n", "mission.collected_one"},
    {"MASTERY_LEVEL", "", "mission.mastery_levels_n", "mission.mastery_levels_one"},
    {"MASTERY_MAXED", "", "mission.mastery_maxed_n", "mission.mastery_maxed_one"},
    {"TUTORIAL_DONE", "", "mission.tutorial", "mission.tutorial"},
};

// {"kind": "unit"} becomes "kind=unit", and no filters give the empty text of the general rows.
// Several filters are joined by commas, which no row of the table matches.
std::string filter_text(const Json& filters) {
  std::vector<std::string> parts;
  for (const auto& [name, value] : filters.items())
    parts.push_back(name + "=" + (value.is_string() ? value.get<std::string>() : write_json(value)));
  return join(parts, ",");
}

int placeholders(std::string_view text) {
  int count = 0;
  // Each search resumes at the end of the last match; a placeholder without a kind ends the loop.
  for (Placeholder next = find_placeholder(text, 0); next.kind; next = find_placeholder(text, next.end)) ++count;
  return count;
}

}  // namespace

std::string item_name(std::string_view item) {
  const std::string kind = ProgressionData::kind_of(item);
  const std::string_view id = ProgressionData::local_id(item);
  // The catalog's kind tells units from spells. A card that it lacks has only the prefix "card" as
  // its kind, so it passes this line and goes on to no_card().
  if (kind == "unit" || kind == "spell" || kind == "module") return I18n::card_name(id);
  const CardRef card = kind == "character"  ? Characters::card(id)
                       : kind == "reprisal" ? Characters::reprisal(id)
                                            : no_card();
  return card->empty() ? title_case(id) : I18n::card_name(card->name);
}

std::string reward_text(const Json& reward) {
  // The members are tested in order: a pack wins over a preset, and both win over an amount of
  // dust or gold.
  if (const Json* pack = find(reward, "pack")) {
    const std::string kind = pack->is_string() ? pack->get<std::string>() : write_json(*pack);
    // Only these two kinds have a text of their own; another is shown as its bare word.
    return kind == "collection" || kind == "standard" ? tr("missions.reward_pack_" + kind) : kind;
  }
  if (find(reward, "preset")) return preset_name(get_text(reward, "preset"));
  const std::string type = lower(get_text(reward, "type"));
  if (type == "pack") return fill("×%d", {get_int(reward, "amount", 1)});
  int64_t amount = 0;
  for (std::string_view key : {"dust", "gold", "amount"})  // the last one that is there counts
    if (find(reward, key)) amount = get_int(reward, key);
  // A given type decides, and all but "dust" count as gold here. Without one, the presence of
  // "gold" decides: {"gold": 50} is 50 gold, {"amount": 20} is 20 dust.
  const bool dust = type.empty() ? !find(reward, "gold") : type == "dust";
  return tr(dust ? "missions.reward_dust" : "missions.reward_gold", amount);
}

std::string preset_name(std::string_view preset) {
  const std::string key = "preset." + std::string(preset);
  return I18n::has_text(key) ? tr(key) : title_case(preset);
}

std::string mission_title(const Json& mission) {
  const std::string own = get_text(mission, "title", get_text(mission, "campaign"));
  const Json& objectives = get_list(mission, "objectives");
  // With several objectives no single row could describe the mission, so the event stays empty and
  // its own title is used.
  const std::string event = objectives.size() == 1 ? get_text(objectives[0], "event") : "";
  if (event.empty()) return own;
  const int64_t target = get_int(objectives[0], "target", 1);
  const Json& filters = get_record(objectives[0], "filters");
  // A faction takes precedence over any other filter, which then has no part in the match.
  const std::string faction = get_text(filters, "faction"),
                    counted = faction.empty() ? filter_text(filters) : "faction";
  for (const MissionTitle& title : TITLES) {
    if (title.event != event || title.filters != counted) continue;
    // The singular is for a target of exactly 1; a target of 0 takes the text for many.
    const std::string& text = tr(target == 1 ? title.one : title.many);
    if (faction.empty()) return fill(text, {target});
    const std::string name = I18n::faction_name(faction);
    // The text for one may have room for the name alone, and the number would then land in the
    // name's place. With two placeholders the number comes first.
    return placeholders(text) > 1 ? fill(text, {target, name}) : fill(text, {name});
  }
  return own;
}

}  // namespace qm

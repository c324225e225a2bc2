/*
 * Reads the item catalog and the progression configuration once and answers lookups into them.
 * progression() loads both together at the first call and keeps them until a reset, which also
 * ends the life of the pointers and references handed out. Items are found by an id such as
 * "card:NAME", whose prefix also stands in for the kind when the catalog lacks the item. Rewards,
 * deck limits, the tutorial and the campaign path come from sections of the configuration, and
 * opponent() joins that path with the computer's decks.
 */
#include "core/player/progression_data.h"

#include <algorithm>
#include <unordered_map>

#include "base/files.h"
#include "base/platform.h"
#include "core/catalogue/card_sets.h"

namespace qm {

namespace {

struct Progression {
  bool done = false;
  std::vector<CollectionItem> items;
  // From id to index in items; an index stays right while the vector grows, where a pointer would
  // not.
  std::unordered_map<std::string, size_t> places;
  Json config = Json::object();
};

// Without a "kind" the prefix of the id counts: "module:x" gives "module". An id with no colon
// becomes its own kind, since substr then takes the whole text.
CollectionItem read_item(const Json& entry, const std::string& id) {
  return {id,
          get_text(entry, "kind", id.substr(0, id.find(':'))),
          get_text(entry, "rarity", "common"),
          get_text(entry, "faction"),
          get_text(entry, "family"),
          get_text(entry, "set", "core"),
          get_bool(entry, "free")};
}

const Progression& progression() {
  static Progression files;
  static const bool registered = (on_reset([] { files = {}; }), true);
  (void)registered;
  if (files.done) return files;
  // Set before reading, so a catalog or configuration that yields nothing is not read again at
  // every lookup, only after a reset.
  files.done = true;
  const Json catalog = load_json(data_path(ProgressionData::CATALOG_PATH));
  for (const Json& entry : get_list(catalog, "items")) {
    const std::string id = get_text(entry, "id");
    if (id.empty()) continue;
    // For an id already there, emplace changes nothing and returns the old place. The ids a, b, a
    // thus give two items, with the data of the third entry in the first position.
    const auto [place, fresh] = files.places.emplace(id, files.items.size());
    if (fresh)
      files.items.push_back(read_item(entry, id));
    else
      files.items[place->second] = read_item(entry, id);
  }
  Json config = load_json(data_path(ProgressionData::CONFIG_PATH));
  // Anything but an object is dropped, so config() is an object in every case.
  if (config.is_object()) files.config = std::move(config);
  return files;
}

// Entries that are not strings are left out, so the result can be shorter than the list.
std::vector<std::string> texts(const Json& list) {
  std::vector<std::string> out;
  for (const Json& entry : list)
    if (entry.is_string()) out.push_back(entry);
  return out;
}

const Json& first_win_items() {
  return get_record(get_record(ProgressionData::config("campaign"), "first_win"), "items");
}

}  // namespace

const Json& ProgressionData::config() { return progression().config; }
const Json& ProgressionData::config(std::string_view section) { return get_record(config(), section); }

// Items

const std::vector<CollectionItem>& ProgressionData::items() { return progression().items; }

std::vector<std::string> ProgressionData::published_items() {
  std::vector<std::string> ids;
  for (const CollectionItem& item : items())
    if (CardSets::is_released(item.set)) ids.push_back(item.id);
  return ids;
}

const CollectionItem* ProgressionData::item(std::string_view id) {
  const Progression& files = progression();
  // The map is keyed by std::string and has no lookup by view, hence the copy.
  const auto found = files.places.find(std::string(id));
  return found == files.places.end() ? nullptr : &files.items[found->second];
}

std::string ProgressionData::rarity_of(std::string_view id) { return item(id) ? item(id)->rarity : "common"; }
std::string ProgressionData::faction_of(std::string_view id) { return item(id) ? item(id)->faction : ""; }
std::string ProgressionData::family_of(std::string_view id) { return item(id) ? item(id)->family : ""; }
std::string ProgressionData::kind_of(std::string_view id) {
  return item(id) ? item(id)->kind : std::string(id.substr(0, id.find(':')));
}
// Limits are set by kind, not by item; a kind without a limit allows one copy.
int ProgressionData::deck_limit(std::string_view id) {
  return static_cast<int>(get_int(config("deck_limits"), kind_of(id), 1));
}
bool ProgressionData::is_free(std::string_view id) { return item(id) && item(id)->free; }

// Item ids

std::string ProgressionData::item_of(CardRef card) {
  // Characters and reprisals are identified by their id, all other cards by their name. The ids
  // built here must match those of deck_items(), or ownership and rewards would not find them.
  if (card->type == CardType::character) return character_item(card->id);
  if (card->type == CardType::reprisal) return reprisal_item(card->id);
  return card_item(card->name);
}

// Cuts at the first colon only, so "card:A:B" gives "A:B"; text without a colon comes back whole.
// The result is a view into the argument and must not outlive it.
std::string_view ProgressionData::local_id(std::string_view item) {
  const size_t colon = item.find(':');
  return colon == std::string_view::npos ? item : item.substr(colon + 1);
}

// Rewards

std::vector<std::string> ProgressionData::fixed_items(std::string_view challenge) {
  return texts(get_list(first_win_items(), challenge));
}

// The campaign is searched first, so an item that is both a first-win reward and a level reward is
// reported as campaign. For a level reward the member's key is the level: "12" becomes 12.
RewardSource ProgressionData::reward_source(std::string_view item) {
  for (const auto& challenge : first_win_items().items())
    if (contains(fixed_items(challenge.key()), std::string(item))) return {RewardSource::campaign, challenge.key(), 0};
  for (const auto& reward : get_record(config("account"), "level_rewards").items())
    if (reward.value() == item) return {RewardSource::level, "", std::atoi(reward.key().c_str())};
  return {};
}

// Decks and opponents

std::map<std::string, int> ProgressionData::deck_items(const std::vector<std::string>& cards,
                                                       const Equipment& equipment, const Loadout& loadout) {
  // Cards and modules add up, while a character or a reprisal counts once even if listed twice.
  // Two cards named X and one module Y give "card:X" 2 and "module:Y" 1.
  std::map<std::string, int> counts;
  for (const std::string& name : cards) ++counts[card_item(name)];
  for (const auto& worn : equipment) ++counts[module_item(worn.second)];
  if (!loadout.character.empty()) counts[character_item(loadout.character)] = 1;
  for (const std::string& reprisal : loadout.reprisals) counts[reprisal_item(reprisal)] = 1;
  return counts;
}

std::vector<std::string> ProgressionData::challenges() { return texts(get_list(config("campaign"), "challenges")); }
std::vector<std::string> ProgressionData::tutorial_deck_names() {
  return computer_deck(get_text(tutorial(), "deck")).names;
}
int64_t ProgressionData::tutorial_seed() { return get_int(tutorial(), "seed", -1); }

Json ProgressionData::tutorial_seat(Json seat) {
  seat["deck"] = tutorial_deck_names();
  // Emptied along with the deck, so that nothing the player wears is carried into the tutorial's
  // deck.
  seat["equipment"] = Json::object();
  seat["loadout"] = Json::object();
  return seat;
}

std::optional<CampaignOpponent> ProgressionData::opponent(std::string_view mode, std::string_view challenge) {
  const auto path = challenges();
  const bool campaign = mode == "pve";
  // Outside "pve" the challenge is ignored: the opponent plays the deck of the first challenge and
  // keeps the first level. An empty path ends in nullopt in either mode.
  const auto place = campaign ? std::find(path.begin(), path.end(), challenge) : path.begin();
  if (place == path.end()) return std::nullopt;
  const DeckRecord& deck = computer_deck(*place);
  if (deck.id.empty()) return std::nullopt;

  CampaignOpponent opponent{deck.names, std::nullopt, std::string(COMPUTER_LEVELS[0])};
  // A loadout without a character is not passed on, which leaves the choice to the server.
  if (!deck.loadout.character.empty()) opponent.loadout = deck.loadout;
  // Spreads the levels evenly over the path by integer division: with 10 challenges and 5 levels,
  // the one at index 6 gets 6 * 5 / 10 = 3, the fourth level. The path is not empty here, so the
  // division is defined.
  const size_t step = (place - path.begin()) * COMPUTER_LEVELS.size() / path.size();
  if (campaign) opponent.level = COMPUTER_LEVELS[std::min(step, COMPUTER_LEVELS.size() - 1)];
  return opponent;
}

}  // namespace qm

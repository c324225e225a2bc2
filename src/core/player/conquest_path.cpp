#include "core/player/conquest_path.h"

#include <algorithm>
#include <set>

#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "core/player/progression_data.h"

namespace qm {

namespace {

std::vector<ConquestRegion> read_regions() {
  const Json data = load_json(data_path(ConquestPath::DATA_PATH));
  const int64_t usual_turns = get_int(data, "fast_turns_default", 10);
  std::vector<ConquestRegion> regions;
  int index = 0;
  for (const Json& entry : get_list(data, "regions")) {
    ConquestRegion region{get_text(entry, "faction"), {}};
    for (const Json& node : get_list(entry, "nodes"))
      region.nodes.push_back({get_text(node, "challenge"), get_text(node, "portrait"),
                              static_cast<int>(get_int(node, "fast_turns", usual_turns)), false, index++,
                              region.faction});
    if (!region.nodes.empty()) region.nodes.back().boss = true;
    regions.push_back(std::move(region));
  }
  return regions;
}

struct Path {
  bool read = false;
  std::vector<ConquestRegion> regions;
};
Path& path() {
  static Path one;
  static const bool registered = (on_reset([] { one = {}; }), true);
  (void)registered;
  if (!one.read) one = {true, read_regions()};
  return one;
}

}  // namespace

// The map

const std::vector<ConquestRegion>& ConquestPath::regions() { return path().regions; }

std::vector<ConquestNode> ConquestPath::nodes() {
  std::vector<ConquestNode> all;
  for (const ConquestRegion& region : regions()) all.insert(all.end(), region.nodes.begin(), region.nodes.end());
  return all;
}

const ConquestNode* ConquestPath::node(std::string_view challenge) {
  for (const ConquestRegion& region : regions())
    for (const ConquestNode& node : region.nodes)
      if (node.challenge == challenge) return &node;
  return nullptr;
}

// The player's progress

WonMap ConquestPath::won_from(const Json& collection) {
  WonMap won;
  const Json& campaign = get_record(collection, "campaign");
  for (const auto& entry : campaign.items())
    if (node(entry.key()))
      won[entry.key()] = static_cast<int>(std::clamp<int64_t>(get_int(campaign, entry.key()), 1, STARS_PER_NODE));
  return won;
}

bool ConquestPath::is_unlocked(std::string_view challenge, const WonMap& won) {
  const ConquestNode* asked = node(challenge);
  if (!asked) return false;
  return asked->index == 0 || won.count(nodes()[asked->index - 1].challenge) > 0;
}

std::string_view ConquestPath::state_of(std::string_view challenge, const WonMap& won) {
  if (won.count(challenge)) return WON;
  return is_unlocked(challenge, won) ? CURRENT : LOCKED;
}

std::string ConquestPath::current(const WonMap& won) {
  for (const ConquestNode& node : nodes())
    if (!won.count(node.challenge)) return node.challenge;
  return "";
}

bool ConquestPath::region_complete(std::string_view faction, const WonMap& won) {
  for (const ConquestRegion& region : regions())
    if (region.faction == faction) return !region.nodes.empty() && won.count(region.nodes.back().challenge) > 0;
  return false;
}

// Stars

std::array<ConquestPath::Objective, 3> ConquestPath::objectives(const ConquestNode& node) {
  return {{{STAR_WIN}, {STAR_FLAWLESS}, {STAR_FAST, node.fast_turns}}};
}

std::array<bool, 3> ConquestPath::met(const ConquestNode& node, const NodeResult& result) {
  return {result.won, result.won && result.lives_lost == 0, result.won && result.turns <= node.fast_turns};
}

int ConquestPath::stars_for(const ConquestNode& node, const NodeResult& result) {
  const auto stars = met(node, result);
  return static_cast<int>(std::count(stars.begin(), stars.end(), true));
}

int ConquestPath::total_stars(const WonMap& won) {
  int total = 0;
  for (const auto& [challenge, stars] : won)
    if (node(challenge)) total += std::clamp(stars, 0, STARS_PER_NODE);
  return total;
}

int ConquestPath::max_stars() { return static_cast<int>(nodes().size()) * STARS_PER_NODE; }

// What a node shows

std::string ConquestPath::text_key(const ConquestNode& node, std::string_view part) {
  if (!contains(NODE_TEXTS, node.challenge) || !contains(TEXT_PARTS, part)) return "";
  return "path.node." + node.challenge + "." + std::string(part);
}

std::string ConquestPath::region_key(std::string_view faction) {
  return contains(REGION_TEXTS, faction) ? "path.region." + std::string(faction) : "";
}

CardRef ConquestPath::portrait_card(const ConquestNode& node) {
  const CardRef card = CardDB::card_named(node.portrait);
  return card->empty() ? intern_card({{"name", node.portrait}}) : card;
}

std::string ConquestPath::personality(const ConquestNode& node) { return computer_deck(node.challenge).personality; }

std::string ConquestPath::level(const ConquestNode& node) {
  const auto opponent = ProgressionData::opponent("pve", node.challenge);
  return opponent ? opponent->level : "";
}

const Json& ConquestPath::reward() { return get_record(ProgressionData::config("campaign"), "first_win"); }
std::vector<std::string> ConquestPath::fixed_items(std::string_view challenge) {
  return ProgressionData::fixed_items(challenge);
}

std::vector<std::string> ConquestPath::reward_items(std::string_view challenge) {
  std::vector<std::string> items;
  if (node(challenge))
    for (const auto& card : computer_deck(challenge).cards) items.push_back(ProgressionData::card_item(card.first));
  return items;
}

// For authors of the data

std::vector<std::string> ConquestPath::validate(const std::function<bool(CardRef)>& has_art) {
  std::vector<std::string> problems, challenges;
  for (const ConquestNode& node : nodes()) {
    challenges.push_back(node.challenge);
    if (!contains(computer_deck(node.challenge).names, node.portrait))
      problems.push_back(fill("%s: the portrait %s is not a card of its deck", {node.challenge, node.portrait}));
    else if (has_art && !has_art(portrait_card(node)))
      problems.push_back(fill("%s: the card %s has no art", {node.challenge, node.portrait}));
  }
  if (challenges != ProgressionData::challenges())
    problems.push_back("the nodes are not the campaign challenges in order");
  std::set<std::string> factions;
  for (const ConquestRegion& region : regions()) {
    if (!factions.insert(region.faction).second)
      problems.push_back(fill("the faction %s has two regions", {region.faction}));
    if (region.nodes.empty()) problems.push_back(fill("the region %s has no node", {region.faction}));
  }
  return problems;
}

}  // namespace qm

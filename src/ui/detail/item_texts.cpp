/*
 * Turns the words, ids and codes of the player's data into translated texts. Most lookups go
 * through the key tables of the class, and a word that is not in them falls back to the first
 * entry, so callers need not check their input first.
 */
#include "ui/detail/item_texts.h"

#include "base/text.h"
#include "core/i18n.h"
#include "core/player/conquest_path.h"
#include "core/player/reward_texts.h"

namespace qm {

// The position in the table is the rank: "epic" gives 2. The result is always a valid index, which
// rarity_text() and rarity_color() rely on.
int ItemTexts::rarity_rank(std::string_view rarity) {
  for (size_t i = 0; i < RARITY_KEYS.size(); ++i)
    if (RARITY_KEYS[i].first == rarity) return static_cast<int>(i);
  return 0;
}

std::string ItemTexts::rarity_text(std::string_view rarity) { return tr(RARITY_KEYS[rarity_rank(rarity)].second); }

std::string ItemTexts::kind_text(std::string_view kind) {
  for (const auto& [word, key] : KIND_KEYS)
    if (word == kind) return tr(key);
  return tr(KIND_KEYS.front().second);
}

std::string ItemTexts::display_name(std::string_view item) { return item_name(item); }

// Without a faction the family is not looked at; with a faction but no family, the general text
// for families follows the dot.
std::string ItemTexts::classification(std::string_view item) {
  const std::string faction = ProgressionData::faction_of(item), family = ProgressionData::family_of(item);
  if (faction.empty()) return I18n::faction_name("neutral");
  return I18n::faction_name(faction) + " · " +
         (family.empty() ? tr("collection.family_all") : I18n::family_name(family));
}

std::string ItemTexts::source_text(const RewardSource& source) {
  if (source.kind != RewardSource::campaign) return tr("collection.source_level_n", source.account_level);
  const ConquestNode* node = ConquestPath::node(source.challenge);
  // A challenge that the path does not know leaves the name in the sentence empty.
  return tr("collection.source_campaign_s", node ? tr(ConquestPath::text_key(*node, "name")) : std::string());
}

// Codes that players can do something about have a text of their own.
std::string ItemTexts::message_for(std::string_view code, const std::string& fallback) {
  // A code such as "NO_DUST" is looked up as "economy.error_no_dust". Next in line is the caller's
  // fallback, and the generic text comes last.
  const std::string key = "economy.error_" + lower(code);
  if (!code.empty() && I18n::has_text(key)) return tr(key);
  return fallback.empty() ? tr("economy.error_generic") : fallback;
}

}  // namespace qm

#include "core/player/progression_link.h"

#include "core/i18n.h"
#include "core/player/progression_data.h"

namespace qm {

std::string ProgressionLink::ownership_problem(const Json& belongings, const std::vector<std::string>& cards,
                                               const Equipment& equipment, const Loadout& loadout) {
  std::vector<std::string> order;
  for (const std::string& name : cards) order.push_back(ProgressionData::card_item(name));
  for (const auto& worn : equipment) order.push_back(ProgressionData::module_item(worn.second));
  if (!loadout.character.empty()) order.push_back(ProgressionData::character_item(loadout.character));
  for (const std::string& reprisal : loadout.reprisals) order.push_back(ProgressionData::reprisal_item(reprisal));

  const Json& owned = get_record(belongings, "items");
  const auto needed = ProgressionData::deck_items(cards, equipment, loadout);
  for (const std::string& item : order)
    if (!ProgressionData::is_free(item) && get_int(owned, item) < needed.at(item))
      return tr("server.deck_not_owned", ProgressionData::local_id(item));
  return "";
}

}  // namespace qm

#include "ui/packs/reward_delta.h"

#include <algorithm>

namespace qm {

RewardDelta RewardDelta::between(const Json& before, const Json& after) {
  RewardDelta delta;
  const auto grown = [&](const char* key) { return get_int(after, key) - get_int(before, key); };
  delta.gold = grown("gold"), delta.dust = grown("dust"), delta.xp = grown("xp");
  delta.xp_from = get_int(before, "xp");
  delta.level_from = static_cast<int>(get_int(before, "level", 1));
  delta.level_to = static_cast<int>(get_int(after, "level", 1));

  const auto each_grown = [&](const char* record, const auto& call) {
    const Json& old = get_record(before, record);
    for (const auto& [name, value] : get_record(after, record).items()) {
      const int from = static_cast<int>(get_int(old, name)), to = value.is_number() ? value.template get<int>() : 0;
      if (to > from) call(name, from, to);
    }
  };
  each_grown("packs", [&](const std::string& kind, int from, int to) { delta.packs.emplace_back(kind, to - from); });
  each_grown("campaign", [&](const std::string& id, int from, int to) { delta.campaign.push_back({id, from, to}); });

  for (const auto& [item, entry] : get_record(after, "items").items()) {
    const Json& old = get_record(get_record(before, "items"), item);
    if (get_int(entry, "copies") > get_int(old, "copies")) delta.items.push_back(item);
    const Json &now = get_record(entry, "mastery"), &then = get_record(old, "mastery");
    const int64_t xp = get_int(now, "xp") - get_int(then, "xp");
    if (xp > 0)
      delta.mastery.push_back({item, xp, get_int(now, "xp"), static_cast<int>(get_int(then, "level")),
                               static_cast<int>(get_int(now, "level"))});
  }
  std::stable_sort(delta.mastery.begin(), delta.mastery.end(),
                   [](const Mastery& a, const Mastery& b) { return a.xp > b.xp; });
  return delta;
}

bool RewardDelta::empty() const {
  return gold == 0 && dust == 0 && xp == 0 && packs.empty() && items.empty() && mastery.empty() && campaign.empty();
}

}  // namespace qm

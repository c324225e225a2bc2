#include "ui/extras/match_rewards.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "platform/auth_service.h"

namespace qm {

void MatchRewards::ready() {
  if (!Economy::signed_member())
    return show_note(tr(AuthService::has_client() && AuthService::client()->is_signed_in() ? "rewards.guest_note"
                                                                                           : "rewards.offline_note"));
  if (!Economy::limited()) return show_note(tr("rewards.offline_note"));
  show_note(tr("rewards.waiting"));
  start(_ask());
}

Task<> MatchRewards::_ask() {
  const Json before = Economy::collection();
  for (int attempt = 0; attempt < ATTEMPTS; ++attempt) {
    co_await seconds(attempt == 0 ? FIRST_WAIT : WAIT);
    auto request = Economy::refresh();
    co_await request;
    const RewardDelta delta = RewardDelta::between(before, Economy::collection());
    if (!delta.empty()) co_return show_delta(delta);
  }
  show_note(tr("rewards.none"));
}

}  // namespace qm

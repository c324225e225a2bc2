#include "ui/extras/match_rewards.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "platform/auth_service.h"
#include "ui/detail/ranked_ui.h"
#include "ui/toolkit/ui_motion.h"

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

RankedRewards::RankedRewards(bool draw) : Column(16), _draw(draw) { add<MatchRewards>(); }

void RankedRewards::ready() {
  if (Economy::signed_member()) start(_ask());
}

Task<> RankedRewards::_ask() {
  const auto played = [](const Json& ranked) { return get_int(ranked, "wins") + get_int(ranked, "losses"); };
  const Json before = Economy::ranked;
  for (int attempt = 0; attempt < MatchRewards::ATTEMPTS; ++attempt) {
    co_await seconds(attempt == 0 ? MatchRewards::FIRST_WAIT : MatchRewards::WAIT);
    auto request = Economy::refresh_ranked();
    co_await request;
    const Json& after = Economy::ranked;
    if (after.empty() || (!_draw && played(after) == played(before))) continue;
    UIMotion::enter(adopt(RankedUI::change_panel(before, after), 0), 0, 18);
    co_return;
  }
}

}  // namespace qm

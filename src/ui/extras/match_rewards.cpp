/*
 * Shows what a match has earned by asking the economy service again until its data differ from
 * those at the start. Each wait is a coroutine, so the panel shows a note meanwhile. RankedRewards
 * adds a second, separate search for the new rank.
 */
#include "ui/extras/match_rewards.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "platform/auth_service.h"
#include "ui/detail/ranked_ui.h"

namespace qm {

void MatchRewards::ready() {
  if (!Economy::signed_member())
    return show_note(tr(AuthService::has_client() && AuthService::client()->is_signed_in() ? "rewards.guest_note"
                                                                                           : "rewards.offline_note"));
  if (!Economy::limited()) return show_note(tr("account.account_service_not_reachable"));
  show_note(tr("rewards.waiting"));
  start(_ask());
}

Task<> MatchRewards::_ask() {
  // A copy, since refresh() may change the collection it is compared with.
  const Json before = Economy::collection();
  bool heard = false;
  for (int attempt = 0; attempt < ATTEMPTS; ++attempt) {
    co_await seconds(attempt == 0 ? FIRST_WAIT : WAIT);
    auto request = Economy::refresh();
    const auto answer = co_await request;
    if (!Economy::signed_member()) co_return show_note(tr("rewards.signed_out_note"));
    // Tells the last answer's success, which decides between "none" and "not reachable" at the
    // end.
    heard = answer && answer->is_success();
    const RewardDelta delta = RewardDelta::between(before, Economy::collection());
    if (!delta.empty()) co_return show_delta(delta);
  }
  show_note(tr(heard ? "rewards.none" : "account.account_service_not_reachable"));
}

void RankedRewards::ready() {
  MatchRewards::ready();
  if (Economy::signed_member()) start(_ask_rank());
}

Task<> RankedRewards::_ask_rank() {
  const auto played = [](const Json& ranked) { return get_int(ranked, "wins") + get_int(ranked, "losses"); };
  const Json before = Economy::ranked;
  for (int attempt = 0; attempt < MatchRewards::ATTEMPTS; ++attempt) {
    co_await seconds(attempt == 0 ? MatchRewards::FIRST_WAIT : MatchRewards::WAIT);
    auto request = Economy::refresh_ranked();
    co_await request;
    const Json& after = Economy::ranked;
    // A new season has lowered the rank by itself: that is no loss of this match.
    const Json old = get_int(before, "season") == get_int(after, "season") ? before : Json::object();
    // Wins plus losses must have moved, as from 8 to 9; after a draw any rank that arrived will
    // do. If no attempt succeeds, no rank is added.
    if (after.empty() || (!_draw && played(after) == played(old))) continue;
    co_return lead_with([old, after] { return RankedUI::change_panel(old, after); });
  }
}

}  // namespace qm

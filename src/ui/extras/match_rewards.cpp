#include "ui/extras/match_rewards.h"

#include "core/i18n.h"
#include "core/player/economy.h"
#include "platform/auth_service.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

MatchRewards::MatchRewards() : Column(8) { name = "MatchRewards"; }

std::unique_ptr<Label> MatchRewards::note(const std::string& text) {
  auto label = UITheme::text_label(text, 18, UITheme::MUTED);
  label->set_align(Align::center);
  label->set_wrap(Wrap::words);
  return label;
}

void MatchRewards::_show_note(std::string_view key) {
  clear();
  adopt(note(tr(key)));
}

std::vector<std::string> MatchRewards::gains(const Json& before, const Json& after) {
  const auto grown = [&](const char* key) { return static_cast<int>(get_int(after, key) - get_int(before, key)); };
  std::vector<std::string> lines;
  const auto add = [&](const char* key, int amount) {
    if (amount > 0) lines.push_back(tr(key, amount));
  };
  if (grown("level") > 0)
    lines.push_back(tr("rewards.level_up_n", static_cast<int>(get_int(after, "level"))));
  else
    add("rewards.xp_n", grown("xp"));
  add("rewards.gold_n", grown("gold"));
  add("rewards.dust_n", grown("dust"));
  return lines;
}

void MatchRewards::ready() {
  if (!Economy::signed_member())
    return _show_note(AuthService::has_client() && AuthService::client()->is_signed_in() ? "rewards.guest_note"
                                                                                         : "rewards.offline_note");
  if (!Economy::limited()) return _show_note("rewards.offline_note");
  _show_note("rewards.waiting");
  start(_ask());
}

Task<> MatchRewards::_ask() {
  const Json before = Economy::collection();
  for (int attempt = 0; attempt < ATTEMPTS; ++attempt) {
    co_await seconds(attempt == 0 ? FIRST_WAIT : WAIT);
    auto request = Economy::refresh();
    co_await request;
    const std::vector<std::string> lines = gains(before, Economy::collection());
    if (lines.empty()) continue;
    clear();
    for (const std::string& line : lines)
      adopt(UITheme::text_label(line, 26, UITheme::ACCENT, 800)).set_align(Align::center);
    co_return;
  }
  _show_note("rewards.none");
}

}  // namespace qm

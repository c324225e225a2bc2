/*
 * Supplies what the end of a match shows: a summary, the rewards or a note in their place, and the
 * look of the result overlay. The panels are handed to the caller, who owns them; dress() changes
 * the overlay it is given and puts a scene around it.
 */
#include "core/catalogue/characters.h"
#include "net/protocol.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/board/battle_board.h"
#include "ui/extras/extras.h"
#include "ui/extras/match_rewards.h"
#include "ui/extras/match_summary.h"
#include "ui/extras/result_scene.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

class ResultInMatch : public ResultPart {
 public:
  using ResultPart::ResultPart;

  std::unique_ptr<Control> summary(const std::vector<Side>& sides) override {
    auto made = std::make_unique<MatchSummary>();
    made->show_sides(sides);
    return made;
  }
  std::unique_ptr<Control> rewards_note(const std::string& text) override {
    auto panel = std::make_unique<RewardsPanel>();
    panel->show_note(text);
    return panel;
  }
  std::unique_ptr<Control> rewards() override {
    if (_battle.extras().online->mode() != Protocol::MODE_RANKED) return std::make_unique<MatchRewards>();
    // A negative winner is a draw. RankedRewards needs to know, as it otherwise waits for a
    // changed count of wins and losses.
    return std::make_unique<RankedRewards>(_battle.state()->winner < 0);
  }
  void dress(ResultOverlay& overlay, std::string_view result) override {
    using Outcome = ResultScene::Outcome;
    const Outcome outcome = result == "win" ? Outcome::win : result == "loss" ? Outcome::loss : Outcome::draw;
    constexpr float HEAD = 44;  // of the panel, where the stroke runs
    // Changed below, hence a copy: other panels may use the same style.
    const StyleRef frame = PanelArt::style("modal", outcome == Outcome::win ? "gold" : "steel")->copy();
    // The margins of the present style are kept except for the top, so they must be read before
    // the override.
    frame->content = overlay.panel->theme_style("panel")->content;
    frame->content.top = HEAD;
    overlay.panel->override_style("panel", frame);
    _battle.ui.board->set_motion(false);  // hardly seen any more
    overlay.title->hide();                // the scene has its own title
    overlay.keep_free([&overlay] {        // for the scene above the panel, or beside it
      constexpr Vec2 WIDE{0, 0.428f}, TALL{0, 0.36f}, PHONE{0.36f, 0};
      // Height is asked first: a phone held upright gets TALL, not PHONE.
      return overlay.size().y > overlay.size().x ? TALL : TouchKit::is_phone() ? PHONE : WIDE;
    });
    const BattleState& match = *_battle.state();
    // With two players at one device the winner may sit at the other seat: local 0 and winner 1
    // show the character of player 1.
    const int shown = outcome == Outcome::win && match.winner >= 0 ? match.winner : _battle.local;
    ResultScene::put_around(overlay, outcome, Characters::card(match.players[shown].character));
  }
};

}  // namespace

std::unique_ptr<ResultPart> make_result(Battle& battle) { return std::make_unique<ResultInMatch>(battle); }

}  // namespace qm

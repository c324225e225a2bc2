// The player's missions, sorted by how often they renew, and the season pass that they fill. The game server keeps
// both: this screen shows its last answer, and asks it to pay or swap.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/player/economy.h"
#include "ui/detail/server_request.h"
#include "ui/progress/road_screen.h"

namespace qm {

class MissionRow;
class TutorialDirector;

struct LevelReward {
  int level = 0;
  std::string kind, id, name;  // kind: "avatar" or "back"
};

class MissionsScreen : public RoadScreen {
 public:
  static constexpr std::string_view SCENE = "scenes/missions_screen";
  static constexpr float PORTRAIT_WIDTH = 900;
  static inline std::string return_scene = "scenes/collection_screen";

  MissionsScreen();
  ~MissionsScreen() override;
  void entered() override;
  void choose_tab(const std::string& distribution);
  void claim(const MissionRow& row);
  void swap(const std::string& mission);
  void show_auto_claimed(const Json& entries);

  static std::string first_tab(const Json& missions);  // the first one with something to claim, if there is any
  static std::optional<LevelReward> next_level_reward(int level);  // the first one above that level

 protected:
  void fit_body(Vec2 room) override;

 private:
  Task<> _load();
  void _meet_coach();
  Task<> _claim(std::string id, Json mission, Vec2 from, Ref<Control> row, Button* pressed);
  Task<> _swap(std::string id);
  Task<EconomyOutcome> _act(Task<EconomyOutcome> action);
  Task<EconomyOutcome> _pay(std::string id, Json mission, Vec2 from, Ref<Control> row);
  ServerRequest _request{[this](const std::string& refusal) { tell(refusal); },
                         [this] {
                           if (!_request.busy()) _redraw();
                         }};

  void _redraw();
  void _add_account();
  void _add_pass(const Json& pass);
  void _add_tabs(const Json& missions);
  void _add_rows(const Json& missions);
  void _keep_focus(const std::string& before);
  void _celebrate(const std::vector<std::string>& texts, Vec2 from, const Ref<Control>& row);
  void _fill_purse(const Json& rewards, const Ref<Control>& row);

  std::string _tab;
  bool _tab_chosen = false;
  double _swaps_from = 0;  // game time
  bool _rows_enter = true, _narrow = false;
  double _pass_shown = 0;        // value of the pass's bar, 0 to 1
  float _level_shown = 0;        // the same for the level's bar
  Ref<TutorialDirector> _coach;  // during the newcomer's tour
  Column *_told, *_account, *_pass, *_list;
  Box* _tabs;
};

}  // namespace qm

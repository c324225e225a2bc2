// The player's own corner: settings, name, sound, and the wardrobe of card backs, avatars and board styles. A choice
// takes effect on this device at once and is also sent to the account.
#pragma once

#include <string>
#include <vector>

#include "core/player/cosmetics.h"
#include "platform/auth_service.h"
#include "ui/progress/road_screen.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

class BoardSkinPicker;
class ProfileStage;
class WardrobeTile;

class ProfileScreen : public RoadScreen {
 public:
  static constexpr std::string_view SCENE = "scenes/profile_screen";
  static constexpr float PORTRAIT_WIDTH = 900;
  static inline std::string return_scene{ScreenNav::MAIN_MENU};

  ProfileScreen();
  void entered() override;

  // What the player wears. A locked item is refused, an unknown one ignored.
  void choose_back(const std::string& id) { _choose("back", id); }
  void choose_avatar(const std::string& id) { _choose("avatar", id); }
  void set_unlocks(std::vector<std::string> unlocks);
  const WornCosmetics& worn() const { return _worn; }

  Task<UsernameChange> change_name();  // to the text of the name field

 protected:
  void fit_body(Vec2 room) override;

 private:
  // Building
  void _build_settings(Column& in);
  void _build_name(Column& in);
  void _build_stage(Column& in);
  void _build_wardrobe(Column& in);
  Button& _add_setting(Grid& in, const char* own_name, std::function<void()> pressed, const char* tooltip = nullptr);
  void _add_tiles(Column& in, const std::string& kind, const std::vector<std::string>& ids);

  void _render();
  void _refresh_settings();
  void _refresh_name();
  void _tell_name(const std::string& text, Color color);

  Task<> _load_account();
  Task<> _load_unlocks();
  Task<> _save_name();
  Task<> _apply();
  void _choose(std::string_view kind, const std::string& id);
  void _open_account();

  Listening _account;
  WornCosmetics _worn;
  std::vector<std::string> _unlocks;
  bool _show_locked = false, _chosen = false, _applying = false, _naming = false;

  Box* _columns;
  Button *_effects, *_hints, *_view, *_quality, *_menu, *_sound, *_save;
  TextField *_name, *_password;
  Label *_name_status, *_hint, *_status;
  ProfileStage* _stage;
  BoardSkinPicker* _boards;
  std::vector<WardrobeTile*> _tiles;
};

}  // namespace qm

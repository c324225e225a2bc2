// The screen that the game opens on and that most others lead back to. It owns the entries; the look that the player
// chose (menu_layouts.h) arranges them. Built anew at every visit.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "base/listeners.h"
#include "scene/widgets.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

class Ambient;
class CardDetail;
class MenuOffers;
class PlayModal;
class TavernModes;

class MainMenu : public Screen {
 public:
  static constexpr std::string_view SCENE = ScreenNav::MAIN_MENU;
  static constexpr float PORTRAIT_WIDTH = 1240;
  MainMenu();

  // The entries, by node name, such as "ShopButton"
  Button* play_button = nullptr;
  Button* entry(std::string_view name) const;  // in any look, hidden ones too; null when there is none
  std::vector<Button*> entries() const;        // the visible ones

  // What looks arrange, hide or use
  ColorBox* background;
  Ambient* motes;
  Control* title;  // the logo
  Label* subtitle;
  Control* news;  // of an update; empty without one
  PlayModal* play_modal;
  TavernModes* modes_menu = nullptr;  // a look's own list of modes, which Play opens in place of the chooser
  std::string layout_style;
  bool shows_footer = true;  // account and version; a look that shows both itself turns it off
  CardDetail* card_detail;
  MenuOffers* offers;
  void open_screen(std::string_view scene);  // with a way back to this menu
  void start_tutorial();
  void tell_update(const Json& version);  // the published version's document
  void link_news();                       // keys find it above Play, whatever the look has linked there

 private:
  void _decorate();
  void _add_entries();
  void _add_play_modal();
  void _add_version();
  void _add_session_label();
  void _tell_session();
  Task<> _load_player();
  Task<> _look_for_update();
  void _keep_readable(Control& part, Vec2 anchor);
  void _open_online(const std::string& mode, const std::string& code);
  void _hide_tutorial();  // when the program has none
  Button* _way_back() const;
  void _enter_motion();
  std::vector<Ref<Button>> _entries;
  inline static std::string _left_for;  // the screen opened last; its entry has the focus on return
  Label* _session = nullptr;            // null without an account service
  Listening _account;
};

}  // namespace qm

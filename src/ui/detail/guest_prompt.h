// Covers a screen that is only for members, below its header, and invites the player to sign in.
//
//   if (!Economy::signed_member()) GuestPrompt::attach(*this).back_to = SCENE;
#pragma once

#include <functional>
#include <string_view>

#include "scene/widgets.h"

namespace qm {

class Screen;

class GuestPrompt : public Control {
 public:
  static constexpr std::string_view NAME = "GuestPrompt", ACCOUNT_SCENE = "scenes/account_screen";
  static constexpr float HEADER_HEIGHT = 78, PORTRAIT_WIDTH = 1040;

  static GuestPrompt& attach(Screen& screen, float top = HEADER_HEIGHT);  // returns the existing one, if any
  GuestPrompt(Screen& screen, float top);
  void ready() override;
  void resized() override { _fit(); }

  static float zoom_for(Vec2 window);
  std::function<void(std::string_view scene)> scene_changer;  // replaces the screen's own change of scenes
  std::string_view back_to;                                   // the scene to return to after signing in

 private:
  void _go(std::string_view scene);
  void _keep_below_header();
  void _fit();
  Screen& _screen;
  float _top;
  Center* _stand;  // enlarged in a tall window
  Button* _sign_in;
};

}  // namespace qm

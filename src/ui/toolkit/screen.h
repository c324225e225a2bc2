// A screen of the game fills the window until the next one takes its place (screen_nav.h). Each class names itself with
// `static constexpr std::string_view SCENE`; one that several others open also has `static inline std::string
// return_scene`, the screen it goes back to, which its opener sets.
#pragma once

#include <functional>
#include <string_view>

#include "scene/control.h"

namespace qm {

class Screen : public Control {
 public:
  // A screen that zooms itself in portrait windows declares `static constexpr float PORTRAIT_WIDTH`, the width it was
  // designed for, and hands it over here. For all others the screen header zooms.
  explicit Screen(float portrait_width = 0);
  void dress();  // the theme and the usual background: what most screens begin with

  // Leaving
  void go(std::string_view scene);                            // through scene_changer when that is set
  std::function<void(std::string_view scene)> scene_changer;  // instead of ScreenNav

  // Escape or the pad's B, when no control and no open modal wanted it: true when it meant something here.
  virtual bool cancelled() { return false; }
  void late_input(InputEvent& event) override;

  // Portrait windows
  bool adapts_to_portrait() const { return _portrait_width > 0; }
  float portrait_width() const { return _portrait_width; }
  float portrait_design_width = 0;  // for the header's zoom; 0: the usual one
  // How much larger than usual a screen is shown now, with its header and dialogs: asked of it or of what stands on it.
  static float zoom_of(const Control& control);
  static constexpr float DESIGN_WIDTH = 1000, TALL = 1.1f;  // of screens that leave it to the header
  // 1 in a window that is not taller than `tall_from` times its width, else up to 3.
  static float portrait_zoom(Vec2 size, float design_width, float tall_from = 1);

 private:
  void _follow_form();
  float _portrait_width;
  bool _phone;  // when its size changed last
};

}  // namespace qm

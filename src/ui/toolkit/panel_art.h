// The painted parts of the interface as styles: frames of buttons, panels, modals, fields and bars in a look that
// matches a color, small icons, the header strip, the board's frame and the backdrop of screens.
//
// Calls for the same style return the same object: copy it before changing it.
#pragma once

#include <string>
#include <string_view>

#include "scene/style.h"
#include "scene/widgets.h"

namespace qm {

class PanelArt {
 public:
  static constexpr std::string_view DIR = "assets/ui/art/";
  struct Kind {
    std::string_view name;
    float margin, pad;  // width of the frame, and how far it reaches beyond the control
    float low_below;    // height below which the frame is drawn weaker
  };
  static constexpr Kind KINDS[] = {
      {"button", 22, 7, 44}, {"panel", 28, 8, 60}, {"modal", 40, 12, 86}, {"field", 16, 4, 36}, {"bar", 12, 3, 22}};
  static constexpr std::string_view LOOKS[] = {"steel", "gold", "blue", "red", "green", "orange", "cyan", "purple"};
  static constexpr Sides USUAL_CONTENT{12, 6, 12, 6};

  // Frames. A missing picture gives a plain box.
  static StyleRef style(std::string_view kind, std::string_view look, std::string_view state = "normal",
                        const Sides& content = USUAL_CONTENT, Color tint = {1, 1, 1});
  static std::string_view look_for(Color color);
  static std::string_view tag();  // "15": the pictures for touch devices, one and a half times as large; else "10"
  static StyleRef header(const Sides& content);

  // Null when there is no such picture
  static TextureRef icon(std::string_view name);
  static StyleRef board_frame();
  static StyleRef board_lane(bool focused = false);
  static StyleRef board_strip();

  // A screen's background: the painting over its color, and faint stripes over that. Call it once for each box.
  static constexpr std::string_view BACKDROP_PATTERN = "BackdropPattern";
  static constexpr int BACKDROP_STRIPES = 3;
  static constexpr Color BACKDROP_PATTERN_TINT{0.32f, 0.95f, 1};
  static constexpr float BACKDROP_PATTERN_OPACITY = 0.07f, BACKDROP_PATTERN_CELL = 34;
  static void dress_backdrop(ColorBox* background);
  // The stripes alone, over all that a control covers; hidden where shaders cannot be used.
  static ColorBox& add_stripes(Control& over, std::string_view name, Color color, float opacity,
                               float cell = BACKDROP_PATTERN_CELL);
};

}  // namespace qm

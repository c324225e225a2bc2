// Base of the screens around one player's progress: a header, and below it one column that scrolls where it has to.
// Both are enlarged in tall windows.
#pragma once

#include <string>
#include <string_view>

#include "base/listeners.h"
#include "scene/widgets.h"
#include "ui/toolkit/screen.h"

namespace qm {

class ScreenHeader;

class RoadScreen : public Screen {
 public:
  // `back_to`: the screen's own return_scene, read when the player leaves. `tall_from`: a window higher than this share
  // of its width counts as tall.
  RoadScreen(std::string_view title_key, float portrait_width, const std::string& back_to, float tall_from = 1);
  void apply_layout(Vec2 area);
  void resized() override { apply_layout(size()); }
  bool cancelled() override;

  ScreenHeader* header;
  Scroll* scroll;
  Column* body;  // as wide and at least as high as the room below the header
  float zoom = 1;

 protected:
  bool is_tall() const { return size().y > _tall_from * size().x; }
  virtual void fit_body(Vec2 room) {}  // called before the column is laid out in `room`
  static float page_side();            // margin on the left and right
  void add_status(Column& column);     // adds the line that `tell` writes to
  void tell(const std::string& text);  // an empty text hides the line
  // For a screen that only members use: covers it with an invitation while, or as soon as, nobody is signed in.
  void invite_guests(std::string_view scene);

 private:
  const std::string& _back_to;
  const float _tall_from;
  Label* _notice = nullptr;
  Listening _account;
};

}  // namespace qm

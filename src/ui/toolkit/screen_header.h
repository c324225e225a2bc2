// The strip across the top of the menu screens: back, further actions, title, the player's level, purse and name. It
// keeps the screen's content below itself and enlarges both in a window taller than wide. Where one line is too short
// for everything, level, purse and name stand on a second one. An upright phone has only title and purse there; the way
// back and the actions lie in the foot.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "base/listeners.h"
#include "scene/widgets.h"
#include "ui/toolkit/phone_foot.h"
#include "ui/toolkit/screen.h"

namespace qm {

class ScreenHeader : public Panel {
 public:
  static constexpr float PORTRAIT_WIDTH = Screen::DESIGN_WIDTH;

  // On top of the host; `content` is what the host shows below it.
  static ScreenHeader& attach(Control& host, Control& content, std::string title,
                              std::function<void()> on_back = nullptr);
  void setup(std::string title, std::function<void()> on_back = nullptr);  // for a header that its screen places itself
  Button& add_action(std::string text, std::function<void()> pressed);
  // Further buttons of the screen that an upright phone has in its foot, before the actions
  void claim_for_foot(Container& buttons);
  // For a host that places it itself: takes its place in that room and gives what is left for the content.
  Rect take_place(Vec2 room, float zoom);
  void refresh();  // after the player's data have changed

  Button* back_button = nullptr;  // null before `setup`, as all of these
  Row* actions_box = nullptr;
  Label *title_label = nullptr, *level_label = nullptr, *gold_label = nullptr, *dust_label = nullptr,
        *name_label = nullptr;
  Column* level_box = nullptr;
  ProgressBar* level_bar = nullptr;

  // Parts that other screens use too
  static std::string player_name();
  static inline std::string (*account_name)() = nullptr;  // of the signed-in player; the account service's answer
  static std::unique_ptr<PictureBox> wallet_icon(std::string_view icon);
  static std::unique_ptr<Row> wallet_entry(std::string_view icon, std::unique_ptr<Label> label);
  static bool adapts_to_portrait(const Control& host);

 private:
  void _fill_level();
  void _share_lines();
  void _reach_into_insets();
  void _follow_phone();
  void _fit_phone_title();
  void _keep_content_below();
  void _adapt(const Control& host);
  void _lay_out_wide();
  std::function<void()> _on_back;
  Listening _account;
  Column* _lines = nullptr;
  Margin* _title_room = nullptr;                   // what the parts beside the title leave
  Row *_first_line = nullptr, *_player = nullptr;  // the latter: level, purse and name, on the first line or below it
  Ref<PhoneFoot> _foot;                            // of an upright phone
  Ref<Control> _content;
  bool _zoomed = false, _claimed = false;  // the latter: the foot knows its buttons
  Sides _reached;                          // insets that its strip is drawn into
};

}  // namespace qm

// A dialog over its screen: the screen is dimmed, and a panel holds what the dialog shows. The panel is enlarged like
// its screen, and at least as much as on most screens. It keeps the focus while it is open. Built hidden; its screen,
// or the dialog that opens it, owns it.
//
//   class SealQuestion : public Modal {
//    public:
//     SealQuestion() : Modal({.least = {520, 0}, .cancel = Cancel::first}) {
//       add_head("Break this seal?");
//       content->adopt(UITheme::button("Break it", UITheme::BUTTON_DANGER, [this] { close_view(); }));
//     }
//   };
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "scene/widgets.h"

namespace qm {

class PhoneFoot;

// How a dialog differs from the usual one.
struct ModalOptions {
  // When it hears escape and the pad's B: before its widgets, only when none of them took it, or never, and then its
  // screen does. Of several open dialogs only the one opened last hears them.
  enum class Cancel { first, last, never };
  enum class Place { middle, right };  // right: a drawer as high as the window

  Vec2 least;          // size of the panel; in a small window as much of it as there is room for
  Vec2 spare{20, 20};  // of the window that stays free beside and above it, both sides together
  Sides margin = 22;   // around its content
  float gap = 14;      // between the lines of its content
  int layer = 100;     // above all parts of a screen
  float dark = 0.82f;  // how much of the screen is hidden
  bool beside = true;  // a press beside the panel closes it
  Cancel cancel = Cancel::last;
  std::string_view also_closes;  // another action that works like escape: "ui_accept"
  Place place = Place::middle;
  bool sheet = false;  // fills an upright phone and has its foot there, also without a head
};

class Modal : public Control {
 public:
  using Cancel = ModalOptions::Cancel;
  using Place = ModalOptions::Place;
  static constexpr Vec2 ALL{1e6f, 1e6f};  // as `least`: the whole window but for what is spared

  explicit Modal(const ModalOptions& options = {});

  void open_view();
  void close_view();  // nothing while it is hidden or closing already
  Signal<> closing;   // it begins to close
  Signal<> closed;    // it is hidden again
  bool is_open() const { return visible(); }

  // What it shows
  ColorBox* backdrop;
  Panel* panel;
  Column* content;
  // A title and a close button above the content. What stands between them, like tabs, goes into the row it returns.
  Row& add_head(std::string text = "", float size = 36);
  Label* title = nullptr;  // null without a head, as is the button
  Button* close_button = nullptr;
  // The buttons that end the dialog, below its content. An upright phone has them in the foot, the golden one at the
  // right.
  Row& add_buttons(float gap = 14);
  void claim_for_foot(Container& buttons);  // more buttons for the foot
  Vec2 room() const;                        // the window's size in the dialog's units: fewer as the dialog is enlarged

  void early_input(InputEvent& event) override;
  void late_input(InputEvent& event) override;
  void resized() override { _fit(); }

 protected:
  virtual Control* first_focus() { return nullptr; }  // null: the first of the content that can have it
  // Escape or the pad's B: true when it meant something here. A dialog of several pages goes back to the first.
  virtual bool cancelled();
  // The dialog, or another page of it, has opened. With keys, players know what has the focus: they may press twice.
  static void end_double_click();

 private:
  bool _heard(const InputEvent& event);
  void _fit();
  void _follow_phone();
  void _place_panel(bool sheet);
  float _needed_height(float width) const;

  const ModalOptions _options;
  Box* _stand;     // covers the window; what it holds is enlarged with the screen
  Column* _frame;  // the lines, on an upright phone between a strip with the head and a foot
  Margin* _inside;
  Column* _lines;        // the head, if any, the content and the last buttons
  Row* _head = nullptr;  // null without one, as are the buttons
  Row* _buttons = nullptr;
  Panel* _strip = nullptr;  // of the head; both are made on the first upright phone
  PhoneFoot* _foot = nullptr;
  std::vector<Ref<Container>> _claimed;  // until there is a foot
  Scroll* _view = nullptr;               // holds the content on phones
  StyleRef _usual_style;                 // of the panel
};

}  // namespace qm

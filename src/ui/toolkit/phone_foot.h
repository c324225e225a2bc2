// On a phone held upright the head of a screen or dialog is for reading and its foot for pressing: the way back lies at
// the lower left, the golden button at the lower right, under the thumb. Buttons that stand elsewhere in other windows
// come here and go home again when the phone is turned; those without room wait behind "⋯".
#pragma once

#include <string>
#include <vector>

#include "scene/widgets.h"

namespace qm {

class Modal;

// The ground of head and foot: night, and a rail of gold towards what lies between them
class PhoneBarStyle : public Style {
 public:
  PhoneBarStyle(bool foot, const Sides& room) : _foot(foot) { content = room; }
  void draw(Canvas& canvas, const Rect& rect) const override;
  std::shared_ptr<Style> copy() const override { return std::make_shared<PhoneBarStyle>(*this); }

 private:
  bool _foot;
};

class PhoneFoot : public Panel {
 public:
  static constexpr float HEAD = 66, HEIGHT = 102, BUTTON = 77, MAIN_WIDTH = 345, LEAST_MAIN = 280, SIDE = 8, GAP = 12;

  PhoneFoot();
  enum class Sign { arrow, cross };
  void set_back(Button& back, Sign sign);
  // What a button wishes: to stay where it is, to stand before the others, under the thumb, golden or not, or behind
  // "⋯"
  enum class Wish { none, stay, first, main, rest };
  static void set_wish(Button& button, Wish wish);
  void claim(Container& holder);  // the buttons it holds, now or later; those claimed last go behind "⋯" first
  void follow(bool upright);      // takes its parts, or lets them go home
  void refresh();                 // after other holders are shown: buttons of hidden ones leave
  bool in_use() const { return visible(); }

 private:
  struct Guest {
    Ref<Button> button;
    Ref<Container> home;
    int place;  // among what stands there
    Vec2 minimum;
    float font_size = 0;  // that it was told to have; 0: none
    bool expands = false;
  };
  bool _is_open(const Control& holder) const;
  void _take_all();
  void _take(Button& button, Container& home, int place);
  void _send_home(const Guest& guest);
  void _share_room();
  void _put_back_button(bool here);
  void _open_rest();

  Row *_row, *_middle;
  Container* _main;
  Button* _more;
  Ref<Modal> _rest;  // what waits behind "⋯"
  Ref<Button> _back;
  Ref<Container> _back_home;
  int _back_at = 0;  // among what stands there
  std::string _back_text;
  Vec2 _back_minimum;
  Sign _sign = Sign::arrow;
  std::vector<Ref<Container>> _holders;
  std::vector<Guest> _guests;
};

}  // namespace qm

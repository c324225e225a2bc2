// A look of the menu: six-sided stones on green cloth. Play lies in the middle and lights the stones around it; the
// costliest cards of the deck lie on the place printed for a hand.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/listeners.h"
#include "ui/menu/menu_look.h"

namespace qm {

class CardView;
class MenuLoadout;
class TableCloth;

class MenuTable : public MenuLook {
 public:
  static constexpr float SQRT3 = 1.7320508f;
  static constexpr float GAP = 1.06f;  // distance between neighbours' centers; 1: their edges touch
  // Centers of `count` stones around Play, clockwise from the upper left, relative to Play's and in radii. Beyond its
  // six neighbours, the rows above and below Play continue.
  static std::vector<Vec2> places(size_t count);

  explicit MenuTable(MainMenu& menu);
  void ready() override;

  // Makes an entry a stone of that radius; calling it again is safe. `lamp`: the light, relative to the stone's center.
  static void style_tile(Button& button, bool primary, float radius, float font_size, Vec2 lamp = {});
  static Polygon hex_points(Vec2 center, float radius);  // a corner at the top and one at the foot

  // Draws an entry's emblem in lines of one color: centered on `at`, reaching one `unit` to each side. An entry without
  // an emblem of its own gets two cards.
  static constexpr float EMBLEM_LINE = 0.13f;  // width, in units
  static void draw_emblem(Canvas& canvas, std::string_view entry, Vec2 at, float unit, Color ink,
                          float line = EMBLEM_LINE);

  // One emblem in the middle of its box
  class Emblem : public Control {
   public:
    explicit Emblem(std::string of_entry = "", Color in_ink = {1, 1, 1});
    std::string entry;
    Color ink;
    void draw(Canvas& canvas) override;
  };

 private:
  void _add_profile();
  void _tell_player();  // level and purse
  void _add_entries();
  void _link_focus();
  void _place() override;
  void _opens() override;
  void _place_stones(const Rect& room);
  void place_hand(const Rect& band);

  TableCloth* _cloth;
  Control *_logo, *_honeycomb, *_shine;
  Panel* _profile;
  Label *_level, *_wallet;
  Listening _account;
  std::vector<CardView*> _hand;
  std::vector<Button*> _tiles;
  Button* _quit = nullptr;
  Row* _strip;
  MenuLoadout* _loadout;
};

}  // namespace qm

// The card that essence is spent on, large on its own background: a unit before and after its evolution, or a card of
// the hand. Each point of the price has a socket on the rail below. The card starts as an ink drawing, and color rises
// over it with every paid point.
#pragma once

#include <string>

#include "core/battle/types.h"
#include "scene/tween.h"
#include "scene/widgets.h"
#include "ui/cards/shown_stats.h"

namespace qm {

class CardView;
class Country;

class PaidCard : public Control {
 public:
  static constexpr float WIDTH = 700, TALL_HEIGHT = 660;

  PaidCard();
  void show_evolution(const BattleUnit& unit, const EvolutionOption& option);
  void show_card(CardRef card, const ShownStats& stats, CardRef module);
  void show_points(const GainColors& paid, int price);
  void turn();  // one rotation about the vertical axis
  Rect card_rect() const { return _card->global_rect(); }
  void set_tall(bool on,
                float width = WIDTH);  // the choices are below the card; or beside it, `width` being the card's
  void resized() override { _place(); }

 private:
  void _show(CardRef card, const ShownStats& stats, CardRef module);
  void _place();
  void _color_to(float share);
  void _set_colored(float share);
  void _glow(bool on);
  void _draw_plate(Canvas& canvas) const;
  void _draw_splinters(Canvas& canvas) const;
  void _draw_edge(Canvas& canvas) const;
  void _draw_rail(Canvas& canvas) const;
  void _draw_socket(Canvas& canvas, Vec2 at, EssenceKind stone, float grown) const;

  Country* _ground;
  Control *_before, *_arrow, *_card;  // `_card` has the size of a CardView and is scaled up
  Control *_light, *_colored, *_ink, *_edge, *_rail, *_plate;
  Label* _route;  // the route's name, on the plate
  CardRef _shown = nullptr;
  bool _tall = false;

  GainColors _points;
  int _price = 0;
  float _colored_share = 0;  // of the card, from its foot
  size_t _settled = 0;       // stones that are in their sockets already; the others still spring in
  float _spring = 1;
  TweenRef _coloring, _springing;
  Ref<Control> _halo;  // exists while everything is paid
};

}  // namespace qm

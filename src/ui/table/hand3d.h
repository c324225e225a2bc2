// Both hands on the 3D table. The flat hands stay in charge: they place, raise and lift their cards, and take pointer,
// touches and keys. What a player sees is a twin of each card in space, at the same pixels, with the table's
// perspective, its light, and a shadow that parts from the card as it rises. The cards lie in trays of the table; an
// empty tray shows a quill.
#pragma once

#include <array>
#include <vector>

#include "scene/tween.h"
#include "ui/board/hand_fan.h"
#include "ui/table/board3d.h"

namespace qm {

class HandDrop;
struct HandFlight;

class Hand3D : public Control {
 public:
  static constexpr float RIVAL_SIZE = 0.7f;  // of the rival's cards, which lie far away
  static constexpr float HOVER_LIFT = 0.7f, STACK_STEP = 0.012f;
  static constexpr float PLAYABLE_GLOW = 1.1f;

  Hand3D(Board3D& board, HandFan& own, HandFan& rival);
  void release();  // gives both hands back to the flat board
  void relayout();
  void light_from(Vec3 source, float strength);  // a blow on the board draws all light
  void update(double dt) override;

  bool glow_visible() const { return _takes_drop; }  // an order may be dropped on the player's hand
  int card_count(bool own) const { return static_cast<int>(side(own).twins.size()); }
  Card3D* card_at(bool own, int index) const;        // null outside the hand
  Rect live_screen_rect(bool own, int index) const;  // where it is seen now, on the stage

  // Flies a card from its pile into the hand, where the player's own cards turn face up
  void fly_to_hand(const HandFlight& flight);
  int flight_count() const { return static_cast<int>(_flights.size()); }
  void clear_flights();

 private:
  struct Twin {
    Ref<Control> flat;
    Card3D* card = nullptr;
    std::string look;   // all that it shows
    Transform2D place;  // of the flat card on the stage, as it was last
    Color tint;
    bool detail = false, moves = false;
    float lift = -1;
  };
  struct Side {
    Ref<HandFan> fan;
    Vec3 middle{0, 0, 0};  // of its tray
    float size = 1;
    Control *quill = nullptr, *shadows = nullptr, *glows = nullptr, *cards = nullptr;
    Rect row;  // where the fan was, on the stage
    std::vector<Twin> twins;
    bool filled = false;
    TweenRef sinking;
  };
  struct Spot {  // of a card that lies under some pixels
    Vec3 at;
    float scale;
  };
  const Side& side(bool own) const { return _sides[own ? 1 : 0]; }
  bool _is_own(const Side& side) const { return &side == &_sides[1]; }
  Control& _add_layer();
  void _build(Side& side, HandFan& fan);
  void _shrink_rival(float size);
  void _fill(Side& side, bool animate);
  void _draw_quill(Canvas& canvas, const Side& side) const;

  void _match(Side& side);
  Card3D& _make_card(const Side& side);
  void _dress(Side& side, int index);
  static HandNotes _notes_of(const CardView& flat);
  void _show_own(Card3D& card, const CardView& flat) const;
  void _show_back(Card3D& card, bool own, const std::string& back_id, int priority) const;
  void _follow(Side& side, int index);
  static void _sharpen(const Side& side);
  void _lean(Side& side);
  float _turn_at(Vec3 at, float seen) const;
  Card3D& _make_flier(const HandFlight& flight, float width);
  void _land(const Card3D& flier);
  HandDrop* _drop_zone() const;
  void _set_drop_glow(bool on);
  void _draw_drop_glow(Canvas& canvas) const;
  Spot _spot_under(Vec2 stage, float width, float low, float lift, float scale) const;

  Board3D& _board;
  std::array<Side, 2> _sides;  // the rival's, the player's own
  Control *_flight_shadows, *_flight_glows, *_fliers;
  struct Flight {
    Ref<Card3D> card;
    std::function<void()> landed;
  };
  std::vector<Flight> _flights;
  Control* _drop_glow;
  TweenRef _glowing;
  bool _takes_drop = false;
};

}  // namespace qm

// The board as a 3D table of stone: the table itself, the cards on it, the ink around each seat, the lanes' names, the
// flames. It knows nothing of a match: Board3DView tells it what each slot shows, which slots glow and where the
// pointer is, and asks what lies under a pixel.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/player/cosmetics.h"
#include "ui/table/board_set3d.h"
#include "ui/table/card3d.h"
#include "ui/table/lane_title3d.h"

namespace qm {

class Blow3D;
class Fire3D;
class Halo3D;
class Hand3D;
class SeatInk3D;
class HandFan;
class Sparks3D;

// What a slot shows.
struct SlotSpec {
  enum class Kind { empty, hidden, unit, order };
  Kind kind = Kind::empty;
  std::string hint;                 // of an empty slot
  std::string back_id = "default";  // of a hidden order
  SlotFaceArgs face;                // of a unit or order
  std::optional<Look> look;         // that its card wears; none: the player's own choice
};

class Board3D : public Control {
 public:
  using Table = Board3DLayout;
  using Slot = Board3DLayout::Slot;
  static constexpr Color SLOT_VALID{0.35f, 0.95f, 0.55f}, SLOT_HOVER{1, 0.82f, 0.3f}, LANE_TINT{0.25f, 0.45f, 0.75f},
      FOE_TINT{0.9f, 0.35f, 0.35f}, OWN_TINT{0.3f, 0.6f, 1};
  static constexpr float HEADER_EDGE = 0.04f;  // how much narrower a lane's band is than its slots

  explicit Board3D(LayoutRef layout);
  ~Board3D() override;
  const LayoutRef layout;
  bool animated = true;            // new cards move in
  std::optional<Vec3> pop_origin;  // where a card that the player has dropped starts
  CardFaceRenderer& faces() const { return *_faces; }
  BoardSet3D& set() const { return *_set; }
  Sparks3D* sparks() const { return _sparks; }  // null on low quality

  // Camera. It fits the board between the two bands, in pixels of the view, that panels cover.
  const TableEye& eye() const { return _eye; }
  void set_bands(float top, float bottom);
  Vec2 bands() const { return _bands; }
  bool covers_view() const;  // except for the far corners, which are dark then
  Hand3D& attach_hand(HandFan& own, HandFan& rival);
  Hand3D* hand() const { return _hand; }  // null before attach_hand
  void entered() override;
  void resized() override;

  // Screen and table
  std::optional<Slot> pick(Vec2 pixel) const;
  int header_at(Vec2 pixel) const;  // -1: no lane's title is there
  Rect screen_rect(Slot slot) const;
  Vec3 slot_point(Slot slot) const { return Table::slot_center(*layout, slot.side, slot.slot); }
  std::optional<Vec2> face_point(Slot slot, Vec2 pixel) const;  // on the card's face, in its own pixels

  // Slots
  void set_slot(Slot slot, const SlotSpec& spec);
  Card3D* card_at(Slot slot) const;
  void dissolve(Slot slot, double pace = 1, std::string_view cause = "");
  void burst(Slot slot, Color color, int amount = 12, float speed = 1);
  Control* face_view(Slot slot) const;  // what is drawn on its card; null without one
  enum class Mark { none, valid, hover, dim };
  void set_slot_state(Slot slot, Mark mark);
  Mark slot_state(Slot slot) const;
  std::string slot_hint(Slot slot) const;
  std::string slot_key(Slot slot) const;
  int card_count() const;  // without cards that are burning away
  int dying_count() const { return static_cast<int>(_dying.size()); }

  // The pointer, in pixels of the view
  std::optional<Slot> set_pointer(std::optional<Vec2> pixel);

  // Lanes
  void set_lane_title(int lane, const std::string& text, Color tint);
  void set_lane_rule(int lane, const std::string& text);
  void set_lane_tint(int lane, Color tint);
  void focus_lane(int lane);                // something happens there; -1: none
  LaneTitle3D* lane_title(int lane) const;  // null outside the board
  float header_width(int lane) const { return Table::lane_width(*layout, lane) - HEADER_EDGE; }

  // A blow lands, and the whole table reacts
  void strike(Vec3 from, const Card3D::Blow& blow);
  Blow3D& blow() const { return *_blow; }
  void light_from(Vec3 source, float strength);  // 0: off
  void set_night(float alpha);                   // darkens the stone, not the cards
  void lie_in_the_dark();                        // until open_up()
  void open_up();                                // lights the flames and lets ink run into the channels
  Card3D::Ground ground() const { return {_eye, *_shadows, *_glows}; }
  Control& cards() const { return *_cards; }

 private:
  struct Place {
    SeatInk3D* ink;
    Card3D* card = nullptr;
    std::string key, hint;
    Mark mark = Mark::none;
    SlotSpec::Kind kind = SlotSpec::Kind::empty;
  };
  const Place* _find(Slot slot) const;
  Place* _find(Slot slot) { return const_cast<Place*>(std::as_const(*this)._find(slot)); }
  void _frame();
  void _look(Vec2 view);
  void _build();
  Card3D& _make_card(Slot slot);
  void _show_card(Slot slot, Place& place, const SlotSpec& spec);
  void _enter(Card3D& card, Slot slot, const SlotSpec& spec);
  void _show_mark(Slot slot, double seconds = 0.2);
  void _hover_header(int lane);

  TableEye _eye;
  Vec2 _bands;
  World3D* _world;
  Viewport* _still;
  BoardSet3D* _set;
  CardFaceRenderer* _faces;
  Control *_night, *_dark, *_low, *_shadows, *_glows, *_cards, *_air;
  std::array<std::vector<Place>, 2> _places;  // by side
  std::vector<LaneTitle3D*> _titles;
  std::vector<Ref<Card3D>> _dying;
  Sparks3D* _sparks = nullptr;
  std::unique_ptr<Blow3D> _blow;
  std::vector<Fire3D*> _fires;
  std::vector<Halo3D*> _halos;
  Hand3D* _hand = nullptr;
  std::optional<Slot> _hovered;
  int _hovered_header = -1, _focused_lane = -1;
};

}  // namespace qm

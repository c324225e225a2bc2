// A small picture of the board as a turn left it, for the history: the rival's slots above, the player's below, marks
// where cards of that turn went. What was played without a place stands below it.
#pragma once

#include <map>
#include <vector>

#include "scene/widgets.h"
#include "ui/extras/match_history.h"

namespace qm {

class HistoryBoard : public Column {
 public:
  static constexpr Vec2 TILE_SIZE{60, 82};  // larger on phones, where the lanes are folded as in the match
  static std::string_view kind_icon(PlayKind kind);
  static Color kind_color(PlayKind kind);

  explicit HistoryBoard(const std::optional<HistoryPicture>& picture);
  Signal<CardRef> card_pressed;

  class Tile;
  Tile* tile(int side, int slot) const;  // side 0: the viewer's; null: none
  std::vector<Label*> lane_labels;
  std::vector<Button*> chips;
  Label* no_board_label = nullptr;  // in place of a picture

 private:
  void _size_tiles(const Layout& layout);
  void _add_lane(Node& lanes, const HistoryPicture& picture, int lane);
  void _add_name(Node& column, const HistoryPicture& picture, int lane);
  void _add_chips(const HistoryPicture& picture);
  std::map<std::pair<int, int>, Tile*> _tiles;
  Vec2 _tile = TILE_SIZE;
};

// One slot: empty, or a unit with its numbers.
class HistoryBoard::Tile : public Control {
 public:
  Tile(const HistoryCell& cell, int side, Vec2 size);
  const HistoryCell cell;
  const int side;
  bool highlighted() const { return !cell.marks.empty(); }
  bool has_art() const { return _art != nullptr; }
  Signal<CardRef> pressed;

  void input(InputEvent& event) override;
  void draw(Canvas& canvas) override;

 private:
  void _load_art();
  void _draw_unit(Canvas& canvas, const Polygon& outline) const;
  void _draw_name(Canvas& canvas, Color color) const;
  void _draw_badge(Canvas& canvas, Vec2 center, int number, Color fill, Color ink) const;
  void _draw_marks(Canvas& canvas) const;
  void _draw_centered(Canvas& canvas, std::string_view text, Vec2 center, float size, Color color) const;
  TextureRef _art;
};

}  // namespace qm

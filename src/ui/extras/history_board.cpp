/*
 * Builds a picture of one turn's board out of controls and paints its slots. The constructor first
 * settles the tile size, then adds the lanes, each with the rival's tiles, a name and the viewer's
 * tiles, and last the chips for plays without a place. Tiles and chips pass a pressed card on
 * through the board's one signal, `card_pressed`. A tile keeps its own copy of its cell and draws
 * from it, with a plain ground until its art has loaded.
 */
#include "ui/extras/history_board.h"

#include "core/i18n.h"
#include "core/texts/text_colors.h"
#include "ui/board/cell_field.h"
#include "ui/cards/art_variant.h"
#include "ui/cards/card_art.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float TILE_GAP = 4, LANE_GAP = 8;
constexpr Color DARK_INK{0.05f, 0.05f, 0.08f};
constexpr float PHONE_SIGNS = 1.28f;  // size of the numbers on phones

struct KindLook {
  std::string_view icon;
  Color color;
};
constexpr KindLook KINDS[] = {  // in the order of PlayKind
    {"⚔", {0.96f, 0.78f, 0.35f}},
    {"⚙", {1, 0.64f, 0.26f}},
    {"✦", {0.75f, 0.5f, 1}},
    {"♥", {0.96f, 0.78f, 0.35f}}};

// The lanes side by side on the colors of both players.
class Lanes : public Row {
 public:
  Lanes() : Row(LANE_GAP) {}
  void draw(Canvas& canvas) override {
    constexpr Color RIVAL = Color::hex("4a1030"), OWN = Color::hex("0c3358"), NIGHT = Color::hex("0c0a1c");
    const float middle = size().y / 2, width = size().x;
    // The colors go to the corners in their order, two at the top and two at the bottom, so each
    // half fades from one edge to the other.
    const auto half = [&](float top, float bottom, Color above, Color below) {
      canvas.polygon({{0, top}, {width, top}, {width, bottom}, {0, bottom}}, {above, above, below, below});
    };
    half(0, middle, RIVAL, NIGHT);
    half(middle, size().y, NIGHT, OWN);
    // The line runs in the middle of the gap before a lane. The first lane lies at 0, which gives
    // -4, so it gets no line; one at 196 has its line at 192.
    for (const Control* lane : shown_children())
      if (const float x = lane->position().x - LANE_GAP / 2; x > 0)
        canvas.line({x, 0}, {x, size().y}, UITheme::HIGHLIGHT.with_alpha(0.45f));
  }
};

}  // namespace

// The value of the kind is the index, so a new PlayKind needs its row in KINDS at the same
// position.
std::string_view HistoryBoard::kind_icon(PlayKind kind) { return KINDS[static_cast<int>(kind)].icon; }
Color HistoryBoard::kind_color(PlayKind kind) { return KINDS[static_cast<int>(kind)].color; }

// ----- The board

HistoryBoard::HistoryBoard(const std::optional<HistoryPicture>& picture) : Column(4) {
  name = "HistoryBoard";
  pointer = Pointer::pass;
  fit(Fit::begin, Fit::begin);
  // Without a picture the board is only this label: it has no tiles, and `tile` returns null for
  // every slot.
  if (!picture) {
    no_board_label = &add_line(*this, tr("history.no_board"), 14, UITheme::MUTED, {.align = Align::center});
    return;
  }
  const auto frame = UITheme::flat_box(Color::hex("0a0918"), UITheme::EDGE.with_alpha(0.8f), 1, 10);
  frame->content = {12, 6, 12, 10};
  auto& column = add<Panel>(frame).add<Column>(5);
  add_line(column, tr("history.board_label"), 13, UITheme::MUTED, {.align = Align::center});
  auto& lanes = column.add<Lanes>();
  // This must come before the lanes, as both the tiles and the width of the lane names are taken
  // from `_tile`.
  _size_tiles(*picture->layout);
  for (int lane = 0; lane < picture->layout->locations; ++lane) _add_lane(lanes, *picture, lane);
  if (!picture->chips.empty()) _add_chips(*picture);
}

// Makes tiles as large as a phone has room for, so that fingers can hit them
void HistoryBoard::_size_tiles(const Layout& layout) {
  if (!TouchKit::is_phone()) return;
  constexpr float UPRIGHT = 534, ACROSS = 660, LARGEST = 84;  // room for all lanes
  const bool folded = TouchKit::is_upright_phone();
  float cells = 0;
  // Counts the tiles that stand side by side over all lanes; folded lanes have fewer across.
  for (const int slots : layout.slots) cells += CellField::span(slots, folded).x;
  const auto lanes = static_cast<float>(layout.locations);
  const float gaps = (cells - lanes) * TILE_GAP + (lanes - 1) * LANE_GAP;
  // One factor scales both sides, so the tile keeps its shape. With 6 tiles across in 3 folded
  // lanes the gaps take 3 * 4 + 2 * 8 = 28, and (534 - 28) / 6 = 84.3 is capped at 84: the tile
  // grows from 60 x 82 to 84 x 114.8.
  _tile = _tile * (std::min(((folded ? UPRIGHT : ACROSS) - gaps) / cells, LARGEST) / _tile.x);
}

// Stacks the rival's row, the name and the viewer's row. Side 1 comes first for that reason, and
// the name follows it inside the loop.
void HistoryBoard::_add_lane(Node& lanes, const HistoryPicture& picture, int lane) {
  auto& column = lanes.add<Column>(3);
  for (const int side : {1, 0}) {
    auto& row = column.add<CellField>(side == 0);
    row.set_gap(TILE_GAP);
    row.fold(TouchKit::is_upright_phone());
    for (const int slot : picture.layout->lane_slots(lane)) {
      const std::vector<HistoryCell>& cells = picture.cells[side];
      // The picture may hold fewer cells than the layout has slots; the rest become empty tiles.
      const bool known = slot < static_cast<int>(cells.size());
      auto& made = row.add<Tile>(known ? cells[slot] : HistoryCell{}, side, _tile);
      made.pressed.connect([this](CardRef card) { card_pressed(card); });
      // The key uses the slot's number on the whole board, not its place within the lane.
      _tiles[{side, slot}] = &made;
    }
    if (side == 1) _add_name(column, picture, lane);
  }
}

// The narrower the lane, the less of its name.
void HistoryBoard::_add_name(Node& column, const HistoryPicture& picture, int lane) {
  constexpr float SHORT_FROM = 100;
  const float whole_from = TouchKit::is_phone() ? 130 : 170;  // there it has two lines
  constexpr Color INK{0.45f, 0.9f, 1};
  const float slots = CellField::span(picture.layout->lane_slots(lane).count, TouchKit::is_upright_phone()).x;
  // The width of the lane's tiles with their gaps decides the text. Off phones, 3 tiles across
  // make 3 * 60 + 2 * 4 = 188, enough for the whole name; 2 make 124, for the numbered location; 1
  // makes 60, for the bare number.
  const float width = slots * _tile.x + (slots - 1) * TILE_GAP;
  const LaneEffect effect = lane < static_cast<int>(picture.lanes.size()) ? picture.lanes[lane] : LaneEffect::none;
  const std::string whole = tr("battle.lane_n_s", lane + 1, BattleState::lane_name(effect));
  const std::string rule = tr(BattleState::lane_short_key(effect));
  Label& label = add_line(column,
                          width >= whole_from   ? whole
                          : width >= SHORT_FROM ? tr("history.location_n", lane + 1)
                                                : std::to_string(lane + 1),
                          13, INK, {.align = Align::center, .wrap = true});
  // Holds the label to the width of the tiles, so that a long name wraps instead of widening the
  // lane.
  label.set_minimum({width, 0});
  label.pointer = Pointer::pass;
  // A shortened label gives the whole name in its tooltip, before the rule.
  label.tooltip = width >= whole_from ? rule : whole + "\n" + rule;
  lane_labels.push_back(&label);
}

// The chips are added to the board itself and not to the framed panel, so they stand below the
// picture.
void HistoryBoard::_add_chips(const HistoryPicture& picture) {
  const auto face = [](Color fill) {
    const auto box = UITheme::flat_box(fill, UITheme::ACCENT, 2, 6);
    box->content = {8, 2, 8, 2};
    return box;
  };
  auto& flow = add<Flow>(6, 4);
  add_line(flow, tr("history.global_chips"), 13, UITheme::MUTED, {.align = Align::center});
  for (const auto& [play, side] : picture.chips) {
    auto& chip =
        flow.adopt(UITheme::button(std::string(kind_icon(play.kind)) + " " + I18n::card_name(play.card->name)));
    chip.focus_mode = FocusMode::none;  // the card itself is shown beside the board
    chip.override_font_size("font_size", 13);
    chip.override_color("font_color", side == 0 ? UITheme::PLAYER : UITheme::ENEMY);
    chip.override_style("normal", face({0.14f, 0.12f, 0.08f}));
    chip.override_style("hover", face({0.22f, 0.18f, 0.1f}));
    // The card is captured by value, so a press doesn't need the picture that the board was built
    // from.
    chip.on_pressed.connect([this, card = play.card] { card_pressed(card); });
    chips.push_back(&chip);
  }
}

HistoryBoard::Tile* HistoryBoard::tile(int side, int slot) const {
  const auto found = _tiles.find({side, slot});
  return found == _tiles.end() ? nullptr : found->second;
}

// ----- A slot

HistoryBoard::Tile::Tile(const HistoryCell& cell, int side, Vec2 size) : cell(cell), side(side) {
  name = "HistoryTile";
  set_minimum(size);
  // An empty slot ignores the pointer and stops here: it gets no hand cursor, no focus and no art.
  pointer = cell.unit ? Pointer::pass : Pointer::ignore;
  if (!cell.unit) return;
  cursor = Cursor::hand;
  // `this->cell` is the tile's own copy. The parameter of the same name is a reference that ends
  // with the constructor, while a press comes later.
  FocusKit::make_pressable(*this, [this] { pressed(this->cell.unit->def); });
  _load_art();
}

// If the texture isn't there yet, this asks to be called again once it is ready. Until then `_art`
// is null and `_draw_unit` paints its plain ground.
void HistoryBoard::Tile::_load_art() {
  const CardRef card = cell.unit->def;
  _art = ArtVariant::load_texture(ArtVariant::art_path(card));
  if (!_art) ArtVariant::when_ready(card, *this, [this](const std::string&) { _load_art(); });
  redraw();
}

void HistoryBoard::Tile::input(InputEvent& event) {
  // Only a release over the tile counts, so a press that slides off it opens nothing.
  if (!cell.unit || !event.left_release() || !hit(event.position)) return;  // a scrolling list cancels the press
  event.take();
  pressed(cell.unit->def);
}

// Paints from back to front: the body, its outline, the numbers, then the marks, which may cover
// what lies below. A tile with marks has a thicker outline in the accent color instead of its
// faction's.
void HistoryBoard::Tile::draw(Canvas& canvas) {
  constexpr Color EMPTY{0.04f, 0.05f, 0.08f, 0.7f}, EMPTY_EDGE{0.3f, 0.33f, 0.42f, 0.7f};
  const Polygon outline = CardFrame::pentagon(size());
  if (cell.unit)
    _draw_unit(canvas, outline);
  else
    canvas.polygon(outline, EMPTY);
  const Color own = cell.unit ? UITheme::faction_color(text_of(cell.unit->def->faction)) : EMPTY_EDGE;
  canvas.polyline(outline, highlighted() ? UITheme::ACCENT : own, highlighted() ? 3 : cell.unit ? 2 : 1, true);
  if (cell.unit) {
    constexpr float HEIGHT = 0.82f;
    const float larger = TouchKit::is_phone() ? PHONE_SIGNS : 1, side_room = 11 * larger, above = 20 * larger;
    constexpr Color ATTACK{0.12f, 0.13f, 0.18f}, HEALTH{0.8f, 0.22f, 0.22f}, HURT{0.55f, 0.1f, 0.1f};
    const BattleUnit& unit = *cell.unit;
    // On a 60 x 82 tile the attack sits at (11, 67.2), the health at (49, 67.2) and a shield 20
    // higher. As a badge has a radius of 10, shield and health just touch; on phones all these
    // lengths grow by the same factor.
    const Vec2 right{size().x - side_room, HEIGHT * size().y};
    _draw_badge(canvas, {side_room, right.y}, unit.atk(), ATTACK, TextColors::color("attack"));
    _draw_badge(canvas, right, unit.hp, unit.hp < unit.max_hp ? HURT : HEALTH, {1, 1, 1});
    if (unit.shield > 0) _draw_badge(canvas, right - Vec2(0, above), unit.shield, CardView::SHIELD_COLOR, DARK_INK);
  }
  _draw_marks(canvas);
}

void HistoryBoard::Tile::_draw_unit(Canvas& canvas, const Polygon& outline) const {
  constexpr Color GROUND{0.07f, 0.08f, 0.12f};
  constexpr float SHADE = 0.45f;
  const CardRef card = cell.unit->def;
  if (_art) {
    const Rect part = CardArt::crop(_art->size(), size());
    std::vector<Vec2> uvs;
    // Maps each corner of the outline into the crop, then to shares of the texture. If the crop is
    // 300 x 410 at (50, 0) of a 400 x 410 texture, the tile's middle (30, 41) falls on (200, 205),
    // which is (0.5, 0.5).
    for (const Vec2 point : outline) uvs.push_back((part.position + point / size() * part.size) / _art->size());
    canvas.polygon(outline, GROUND);
    canvas.polygon(outline, uvs, _art);
  } else {
    canvas.polygon(outline, CardArt::icon_color(card, {0.5f, 0.5f, 0.6f}).darkened(SHADE));
    canvas.disc(size() * Vec2(0.5f, 0.42f), 0.32f * size().x, {1, 1, 1, 0.1f});
  }
  if (!TouchKit::is_phone()) _draw_name(canvas, UITheme::faction_color(text_of(card->faction)));
}

void HistoryBoard::Tile::_draw_name(Canvas& canvas, Color color) const {
  constexpr float TOP = 0.58f, HEIGHT = 15, SIDE = 3, TEXT_SIZE = 10;
  // On a tile 82 high the band reaches from about 40 to 55 and so ends above the attack and health
  // badges, whose tops are at 57.
  const Rect band{{0, TOP * size().y - HEIGHT / 2}, {size().x, HEIGHT}};
  canvas.rect(band, color.darkened(0.55f).with_alpha(0.92f));
  TextStyle style;
  style.font = theme_font();
  style.size = TEXT_SIZE;
  style.color = UITheme::TEXT;
  TextLayout::Options options;
  options.width = band.size.x - 2 * SIDE;
  options.ellipsis = true;
  options.max_lines = 1;
  options.align = Align::center;
  const TextLayout text(I18n::card_name(cell.unit->def->name), style, options);
  canvas.text(text, band.position + Vec2(SIDE, (HEIGHT - text.size().y) / 2), style);
}

void HistoryBoard::Tile::_draw_badge(Canvas& canvas, Vec2 center, int number, Color fill, Color ink) const {
  constexpr float RADIUS = 10, TEXT_SIZE = 15;
  const float larger = TouchKit::is_phone() ? PHONE_SIGNS : 1;
  canvas.disc(center, RADIUS * larger, fill);
  canvas.circle(center, RADIUS * larger, {0, 0, 0, 0.6f});
  _draw_centered(canvas, std::to_string(number), center, TEXT_SIZE * larger, ink);
}

// Sets the marks from the right corner leftward. On a tile 60 wide the first is centered at 51 and
// the next at 32, a step of 19 for discs 18 wide, which leaves a gap of 1.
void HistoryBoard::Tile::_draw_marks(Canvas& canvas) const {
  constexpr float TOP = 8;
  const float larger = TouchKit::is_phone() ? 1.5f : 1, radius = 9 * larger;
  Vec2 at{size().x - radius, TOP};
  for (const PlayKind kind : cell.marks) {
    canvas.disc(at, radius, kind_color(kind));
    canvas.circle(at, radius, DARK_INK);
    _draw_centered(canvas, kind_icon(kind), at, 12 * larger, DARK_INK);
    at.x -= 19 * larger;
  }
}

void HistoryBoard::Tile::_draw_centered(Canvas& canvas, std::string_view text, Vec2 center, float size,
                                        Color color) const {
  TextStyle style;
  style.font = theme_font();
  style.size = size;
  style.color = color;
  // The text is laid out without a width, so it stays on one line and its measured size can be
  // halved to center it.
  const TextLayout layout(text, style, {});
  canvas.text(layout, center - layout.size() / 2, style);
}

}  // namespace qm

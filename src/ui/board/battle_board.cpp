#include "ui/board/battle_board.h"

#include <algorithm>
#include <cmath>

#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/player/board_skins.h"
#include "core/presentation/presentation_tokens.h"
#include "ui/board/cell_field.h"
#include "ui/board/side_backdrop.h"
#include "ui/cards/explain_popup.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

float token(std::string_view key) { return static_cast<float>(PresentationTokens::num(key)); }

// The ground of one lane on one side: dark at the strip, in the side's colour at the outer edge, framed in steel
class CellStyle : public Style {
 public:
  CellStyle(Color strip, Color edge, bool own) : _strip(strip), _edge(edge), _own(own) {}
  StyleRef frame;  // null: a plain border
  Color border;
  float border_width = 1, radius = 10;

  void draw(Canvas& canvas, const Rect& rect) const override {
    if (_strip.a > 0) {
      const Polygon shape = frame ? _notched(rect) : shapes::rounded(rect, radius);
      std::vector<Color> colors;
      for (Vec2 point : shape) {
        const float down = (point.y - rect.top()) / std::max(rect.size.y, 1.0f);
        colors.push_back(_strip.mixed(_edge, _own ? down : 1 - down));
      }
      canvas.polygon(shape, colors);
    }
    if (frame) return canvas.style(*frame, rect);
    FlatStyle line;
    line.draw_center = false;
    line.border = border_width, line.border_color = border, line.radius = radius;
    canvas.style(line, rect);
  }
  std::shared_ptr<Style> copy() const override { return std::make_shared<CellStyle>(*this); }

 private:
  // The frame's corners are bitten out.
  static Polygon _notched(const Rect& rect) {
    constexpr float LINE = 5, BITE = 13;
    constexpr int STEPS = 4;
    const Rect box = rect.grown(-LINE);
    const Vec2 corners[] = {box.position, {box.right(), box.top()}, box.end(), {box.left(), box.bottom()}};
    Polygon shape;
    for (int i = 0; i < 4; ++i)
      for (int k = 0; k <= STEPS; ++k) {
        const float quarter = 1.5707963f, angle = quarter * (static_cast<float>(i) + 1 - static_cast<float>(k) / STEPS);
        shape.push_back(corners[i] + Vec2{std::cos(angle), std::sin(angle)} * BITE);
      }
    return shape;
  }

  Color _strip, _edge;
  bool _own;
};

// The plate with a lane's name; a light in the lane's colour lies in its middle.
class StripStyle : public Style {
 public:
  StripStyle() { content = {10, 2, 10, 6}; }
  Color light{0, 0, 0, 0};

  void draw(Canvas& canvas, const Rect& rect) const override {
    if (const StyleRef plate = PanelArt::board_strip()) {
      canvas.style(*plate, rect);
    } else {
      FlatStyle flat;
      flat.fill = PresentationTokens::color("arena.look.strip.bg");
      flat.border = 1, flat.border_color = PresentationTokens::color("arena.look.strip.border");
      flat.radius = 4;
      canvas.style(flat, rect);
    }
    const Rect inside = rect.grown(-3);
    const float middle = rect.center().x;
    for (const float end : {inside.left() + rect.size.y, inside.right() - rect.size.y})
      canvas.quad(
          {Vertex{{middle, inside.top()}, {}, light}, Vertex{{end, inside.top()}, {}, light.with_alpha(0)},
           Vertex{{end, inside.bottom()}, {}, light.with_alpha(0)}, Vertex{{middle, inside.bottom()}, {}, light}},
          nullptr);
  }
  std::shared_ptr<Style> copy() const override { return std::make_shared<StripStyle>(*this); }
};

Label& text_line(Control& parent, Color color) {
  auto& label = parent.add<Label>();
  label.override_color("font_color", color);
  label.set_align(Align::center, Align::center);
  label.pointer = Pointer::ignore;
  return label;
}

// A nib inside a double ring, its point toward the cells
void draw_quill(Canvas& canvas, Vec2 middle, float radius, bool own) {
  const Color ink = own ? UITheme::PLAYER : UITheme::ENEMY, line = ink.with_alpha(0.3f), faint = ink.with_alpha(0.13f);
  const float way = own ? -1 : 1;
  const auto at = [&](float x, float y) { return middle + Vec2{x, y * way} * radius; };
  const auto diamond = [&](Vec2 center, float half) {
    canvas.polygon({center - Vec2{0, half}, center + Vec2{half, 0}, center + Vec2{0, half}, center - Vec2{half, 0}},
                   line);
  };
  canvas.disc(middle, radius, ink.with_alpha(0.05f));
  canvas.circle(middle, radius, line, 2.5f);
  canvas.circle(middle, radius * 0.93f, faint, 1.5f);
  canvas.circle(middle, radius * 1.22f, faint, 1.5f);
  canvas.polyline({at(0, -0.72f), at(0.3f, -0.16f), at(0, 0.74f), at(-0.3f, -0.16f)}, line, 2.5f, true);
  canvas.circle(at(0, -0.02f), radius * 0.085f, line, 2);
  canvas.line(at(0, 0.07f), at(0, 0.56f), line, 2);
  for (const float side : {-1.0f, 1.0f}) {
    canvas.line(at(side * 1.3f, 0), at(side * 2.6f, 0), faint, 1.5f);
    diamond(at(side * 1.22f, 0), radius * 0.045f);
    diamond(at(side * 2.65f, 0), radius * 0.03f);
    diamond(at(0, side * 1.22f), radius * 0.045f);
  }
}

}  // namespace

float BattleBoard::cell_gap() { return token("arena.slot.gap"); }
float BattleBoard::lane_gap() { return token("arena.lane.gap"); }
float BattleBoard::frame_pad() { return token("arena.lane.pad"); }

// ----- Building

BattleBoard::BattleBoard(LayoutRef board_layout, const BattleHost& host, const std::array<std::string, 2>& backs)
    : layout(board_layout), _host(host), _backs(backs), _by_lane(board_layout->locations) {
  name = "Board";
  one_piece = true;  // blows shake it
  expand();
  player_slots.resize(layout->size), enemy_slots.resize(layout->size);
  _build_arena();
  _side_layer = &_arena->add<Control>();
  _side_layer->pointer = Pointer::ignore;
  _side_layer->on_draw.connect([this](Canvas& canvas) { _draw_free_fields(canvas); });
  for (const bool own : {false, true}) {
    SideBackdrop& backdrop = _side_layer->add<SideBackdrop>();
    backdrop.name = own ? "BackdropOwn" : "BackdropFoe";
    backdrop.set_anchors(0, 0, 0, 0);
    backdrop.set_skin(BoardSkins::worn(own ? 0 : 1));
    _backdrops[own ? 0 : 1] = &backdrop;
  }
  _row = &_arena->add<Row>(lane_gap());
  for (int lane = 0; lane < layout->locations; ++lane) {
    if (lane > 0) {
      auto& divider = _row->add<ColorBox>(PresentationTokens::color("arena.look.divider"));
      divider.pointer = Pointer::ignore;
      divider.set_minimum({DIVIDER, 0});
    }
    _build_lane(lane);
  }
  if (const StyleRef frame = PanelArt::board_frame()) {
    auto& art = add<Panel>(frame);
    art.name = "BoardFrameArt";
    art.pointer = Pointer::ignore;
  }
  _size_texts();
  _style_lanes();
  for (Control* part : {static_cast<Control*>(this), static_cast<Control*>(_row), _side_layer})
    part->on_resized.connect(*this, [this] { _queue_fit(); });
}

void BattleBoard::entered() { _queue_fit(); }

// The table below everything, and the frame that holds the lanes
void BattleBoard::_build_arena() {
  constexpr float CORNER = 16, SHADOW = 14;
  constexpr Color LAMPLIGHT{0.68f, 0.67f, 0.7f};  // cards are brighter than the table
  if (Fx::shaders_on()) {
    arena_bg = &add<ColorBox>(LAMPLIGHT);
    arena_bg->material = Fx::material("arena_bg");
    arena_bg->material->set("corner_px", CORNER);
    set_motion(Fx::motion_on());
    arena_pattern = &add<ColorBox>();
    arena_pattern->material = Fx::material("board_pattern");
    arena_pattern->hide();
    arena_pattern->on_resized.connect(*this,
                                      [this] { arena_pattern->material->set("rect_size", arena_pattern->size()); });
    arena_bg->pointer = arena_pattern->pointer = Pointer::ignore;
  }
  const auto style = std::make_shared<FlatStyle>();
  const bool framed = PanelArt::board_frame() != nullptr;
  style->fill = PresentationTokens::color("arena.look.frame.bg");
  if (arena_bg) style->fill.a = 0;
  style->border = std::trunc(token("arena.look.frame.border_width"));
  style->border_color = PresentationTokens::color("arena.look.frame.border");
  if (framed) style->border_color.a = 0;
  style->radius = std::trunc(token("arena.look.frame.radius"));
  if (!arena_bg) style->shadow_color = PresentationTokens::color("arena.look.frame.glow"), style->shadow_size = SHADOW;
  style->content = ARENA_PAD;
  _arena = &add<Panel>(style);
  _arena->pointer = Pointer::pass;
}

void BattleBoard::_build_lane(int lane) {
  constexpr float BESIDE_CELLS = 0.7f;
  auto& column = _row->add<Column>();
  column.expand(true, false).fit(Fit::fill, Fit::center);
  column.set_stretch(static_cast<float>(layout->lane_slots(lane).count) + BESIDE_CELLS);
  column.on_resized.connect(*this, [this] { _queue_fit(); });
  // The strip is as wide as the cells, the column as its share of the board.
  auto& inner = column.add<Column>(lane_gap());
  inner.fit(Fit::center, Fit::fill);
  _by_lane[lane] = {&column, &inner};
  lane_boxes_foe.push_back(&_build_cells(inner, lane, false));
  lane_strips.push_back(&_build_strip(inner));
  lane_boxes_own.push_back(&_build_cells(inner, lane, true));
}

Panel& BattleBoard::_build_strip(Column& column) {
  auto& strip = column.add<Panel>(std::make_shared<StripStyle>());
  strip.set_layer(LANE_STRIP_Z);
  auto& line = strip.add<Flow>(12.0f, -2.0f);  // a lane of one cell has no room for both side by side
  line.pointer = Pointer::ignore;
  line.set_align(Align::center);
  Label& title = text_line(line, STRIP_TEXT);
  if (const FontRef font = GlyphFonts::display_font()) title.override_font("font", font);
  lane_headers.push_back(&title);
  lane_rules.push_back(&text_line(line, UITheme::TEXT));
  return strip;
}

Panel& BattleBoard::_build_cells(Column& column, int lane, bool own) {
  auto& frame = column.add<Panel>();
  frame.pointer = Pointer::pass;
  frame.fit(Fit::center, Fit::fill);
  frame.on_resized.connect(*this, [this] { _queue_fit(); });
  auto& cells = frame.add<CellField>(own);
  cells.name = "Cells";
  cells.set_gap(cell_gap());
  _fields.push_back(&cells);
  for (const int index : layout->lane_slots(lane)) {
    auto slot = std::make_unique<SlotView>();
    slot->name = (own ? "Own" : "Foe") + std::to_string(index);
    slot->slot_index = index, slot->lane = lane, slot->layout = layout, slot->is_own = own;
    slot->back_id = _backs[own ? 0 : 1];
    slot->board = &_host;
    (own ? player_slots : enemy_slots)[index] = slot.get();
    cells.adopt(std::move(slot));
  }
  return frame;
}

// ----- Size

void BattleBoard::set_cell_size(Vec2 size) {
  for (const bool own : {true, false})
    for (SlotView* slot : views_of(own)) slot->set_cell_size(size);
}

void BattleBoard::fold(bool on) {
  if (std::exchange(_folded, on) == on) return;
  for (CellField* field : _fields) field->fold(on);
  _size_texts();
}

// In a tall window a unit is small.
void BattleBoard::_size_texts() {
  constexpr float TITLE = 19, RULE = 16, TALL = 1.45f;
  const float size = _folded ? TALL : 1;
  for (Label* title : lane_headers) title->override_font_size("font_size", TITLE * size);
  for (Label* rule : lane_rules) rule->override_font_size("font_size", RULE * size);
}

Vec2 BattleBoard::cell_span() const {
  Vec2 all;
  for (int lane = 0; lane < layout->locations; ++lane) {
    const Vec2 span = CellField::span(layout->lane_slots(lane).count, _folded);
    all = {all.x + span.x, std::max(all.y, span.y)};
  }
  return all;
}

void BattleBoard::apply_presentation() {
  for (const bool own : {true, false})
    for (SlotView* slot : views_of(own)) slot->set_card_scale(token("arena.card.scale"));
  _row->set_gap(lane_gap());
  for (int lane = 0; lane < layout->locations; ++lane) {
    _by_lane[lane].inner->set_gap(lane_gap());
  }
  for (CellField* field : _fields) field->set_gap(cell_gap());
  if (lane_boxes_own.front()->theme_style("panel")->content.left != frame_pad()) _style_lanes();
}

// ----- Lanes

void BattleBoard::set_lane(int index, LaneEffect effect) {
  constexpr float STRENGTH = 0.22f, LIGHT = 0.3f;
  Lane& lane = _by_lane[index];
  lane.tint = Fx::lane_tint(text_of(effect));
  lane.title = lane.tint.lightened(0.45f);
  lane_headers[index]->set_text(tr(BattleState::lane_name_key(effect)));
  lane_rules[index]->set_text(tr(BattleState::lane_short_key(effect)));
  Panel& strip = *lane_strips[index];
  ExplainPopup::attach(strip, Explain::key("lanes", text_of(effect)));
  const auto style = std::make_shared<StripStyle>();
  style->light = lane.tint.with_alpha(LIGHT);
  strip.override_style("panel", style);
  if (arena_bg) {
    arena_bg->material->set("lane_tint_" + std::to_string(index), lane.tint);
    arena_bg->material->set("lane_strength", STRENGTH);
  }
  _style_lanes();
  _queue_fit();
}

void BattleBoard::focus_lane(int lane) {
  if (lane == _focused) return;
  _focused = lane;
  _style_lanes();
}

void BattleBoard::_style_lanes() {
  for (int lane = 0; lane < layout->locations; ++lane) {
    for (const bool own : {true, false}) _style_lane(lane, own);
    lane_headers[lane]->override_color("font_color", lane == _focused ? UITheme::ACCENT : _by_lane[lane].title);
  }
}

void BattleBoard::_style_lane(int lane, bool own) {
  constexpr Color OWN_EDGE = Color::hex("18466e5c"), RIVAL_EDGE = Color::hex("6e183052");
  constexpr float TINTED = 0.12f, FOCUSED = 3;
  const bool focused = lane == _focused, skinned = BoardSkins::worn(own ? 0 : 1) != BoardSkins::NONE;
  Color strip = PresentationTokens::color("arena.look.lane.bg");
  if (!arena_bg) strip = strip.mixed(_by_lane[lane].tint, TINTED);
  if (skinned) strip.a = 0;  // the skin shows through
  const auto style = std::make_shared<CellStyle>(strip, own ? OWN_EDGE : RIVAL_EDGE, own);
  if (!skinned) style->frame = PanelArt::board_lane(focused);
  style->border = focused ? UITheme::ACCENT : PresentationTokens::color("arena.look.lane.border");
  style->border_width = focused ? FOCUSED : 1;
  style->radius = token("arena.look.lane.radius");
  style->content = frame_pad();
  (own ? lane_boxes_own : lane_boxes_foe)[lane]->override_style("panel", style);
}

// ----- What the players wear

void BattleBoard::refresh_side_skins() {
  for (size_t side = 0; side < _backdrops.size(); ++side)
    _backdrops[side]->set_skin(BoardSkins::worn(static_cast<int>(side)));
  _style_lanes();
  _queue_fit();
}

void BattleBoard::set_back(bool own, std::string_view id) {
  for (SlotView* slot : views_of(own)) slot->set_back(id);
}

void BattleBoard::set_motion(bool on) {
  constexpr float SPEED = 0.15f;
  if (arena_bg) arena_bg->material->set("speed", on ? SPEED : 0);
}

// ----- Fitting the ground to the lanes, once after any number of changes

void BattleBoard::_queue_fit() {
  if (_fit_queued || !in_tree()) return;
  _fit_queued = true;
  next_frame_call([this] {
    _fit_queued = false;
    _fit();
  });
}

void BattleBoard::_fit() {
  _fit_backdrops();
  _fit_arena();
  _fit_pattern();
}

// Each side's skin spans all lanes and that side's rows of cells.
void BattleBoard::_fit_backdrops() {
  const Transform2D to_layer = _side_layer->global_layout_transform().inverse();
  const auto place_of = [&](const Control& control) {
    return (to_layer * control.global_layout_transform()).bounds({{}, control.size()});
  };
  for (const bool own : {true, false}) {
    Rect area;
    for (int lane = 0; lane < layout->locations; ++lane) {
      const Rect column = place_of(*_by_lane[lane].column),
                 cells = place_of(*(own ? lane_boxes_own : lane_boxes_foe)[lane]);
      const Rect part{column.left(), cells.top(), column.size.x, cells.size.y};
      area = lane == 0 ? part : area.merged(part);
    }
    _backdrops[own ? 0 : 1]->set_rect(area);
  }
  _side_layer->redraw();
}

// A tall window leaves a field free above and below the cells: each player's quill is engraved there.
void BattleBoard::_draw_free_fields(Canvas& canvas) const {
  constexpr float LEAST_ROOM = 300, SHARE = 0.24f, LARGEST = 230;
  for (const bool own : {true, false}) {
    const Rect cells = _backdrops[own ? 0 : 1]->rect();
    const float from = own ? cells.bottom() : 0, to = own ? _side_layer->size().y : cells.top();
    if (to - from < LEAST_ROOM || cells.empty()) continue;
    const Vec2 middle{cells.center().x, (from + to) / 2};
    draw_quill(canvas, middle, std::min((to - from) * SHARE, LARGEST), own);
  }
}

void BattleBoard::_fit_arena() {
  constexpr float NO_EDGE = 2;
  if (!arena_bg || arena_bg->size().x <= 0) return;
  Vec2 edges{NO_EDGE, NO_EDGE};
  const float left = arena_bg->global_rect().left(), width = arena_bg->global_rect().size.x;
  for (int lane = 0; lane + 1 < layout->locations; ++lane) {
    const float middle =
        (_by_lane[lane].column->global_rect().right() + _by_lane[lane + 1].column->global_rect().left()) / 2;
    (lane == 0 ? edges.x : edges.y) = (middle - left) / width;
  }
  arena_bg->material->set("rect_size", arena_bg->size());
  arena_bg->material->set("lane_edges", edges);
}

void BattleBoard::_fit_pattern() {
  if (!arena_pattern) return;
  const std::string& choice = PresentationTokens::text("arena.look.pattern");
  const auto known = std::find(BoardSkins::PATTERNS.begin(), BoardSkins::PATTERNS.end(), choice);
  const int pattern = known == BoardSkins::PATTERNS.end() ? 0 : static_cast<int>(known - BoardSkins::PATTERNS.begin());
  arena_pattern->set_visible(pattern != 0);
  if (pattern == 0) return;
  Material& look = *arena_pattern->material;
  look.set("pattern", pattern);
  look.set("colour_a", PresentationTokens::color("arena.look.pattern.color"));
  look.set("colour_b", Color(0, 0, 0, 0));
  look.set("opacity", token("arena.look.pattern.opacity"));
  look.set("cell_px", token("arena.look.pattern.size"));
  look.set("corner_px", token("arena.look.frame.radius"));
  look.set("rect_size", arena_pattern->size());
}

}  // namespace qm

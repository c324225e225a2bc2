#include "ui/board/battle_board.h"

#include <algorithm>
#include <cmath>

#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/player/board_skins.h"
#include "core/presentation/presentation_tokens.h"
#include "ui/board/cell_field.h"
#include "ui/board/lane_style.h"
#include "ui/board/side_backdrop.h"
#include "ui/cards/explain_popup.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/glyph_fonts.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float BESIDE_CELLS = 0.7f;  // room beside a lane's cells in its column, in cells
constexpr Color STRIP_NIGHT = Color::hex("0d0a1f");

float token(std::string_view key) { return static_cast<float>(PresentationTokens::num(key)); }

Label& text_line(Control& parent, Color color) {
  auto& label = parent.add<Label>();
  label.override_color("font_color", color);
  label.override_color("outline_color", STRIP_NIGHT);
  label.set_align(Align::center, Align::center);
  label.pointer = Pointer::ignore;
  return label;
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
  for (const bool own : {false, true}) {
    SideBackdrop& backdrop = _side_layer->add<SideBackdrop>();
    backdrop.name = own ? "BackdropOwn" : "BackdropFoe";
    backdrop.set_anchors(0, 0, 0, 0);
    backdrop.set_skin(BoardSkins::worn(own ? 0 : 1));
    _backdrops[own ? 0 : 1] = &backdrop;
  }
  on_draw.connect([this](Canvas& canvas) { _draw_rails(canvas); });
  _row = &_arena->add<Row>(lane_gap());
  for (int lane = 0; lane < layout->locations; ++lane) {
    if (lane > 0) {
      auto& divider = _row->add<ColorBox>(PresentationTokens::color("arena.look.divider"));
      divider.pointer = Pointer::ignore;
      divider.set_minimum({DIVIDER, 0});
      _wide_only.push_back(&divider);
    }
    _build_lane(lane);
  }
  if (const StyleRef frame = PanelArt::board_frame()) {
    auto& art = add<Panel>(frame);
    art.name = "BoardFrameArt";
    art.pointer = Pointer::ignore;
    _wide_only.push_back(&art);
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
  auto& strip = column.add<Panel>(std::make_shared<StripStyle>(false));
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

// On a phone the lanes fill the board, in thin frames.
void BattleBoard::set_form(Form form) {
  if (std::exchange(_form, form) == form) return;
  const bool phone = form != Form::wide;
  for (CellField* field : _fields) field->fold(form == Form::upright);
  for (Control* part : _wide_only) part->set_visible(!phone);
  const StyleRef arena = _arena->theme_style("panel")->copy();
  arena->content = arena_pad();
  _arena->override_style("panel", arena);
  for (int lane = 0; lane < layout->locations; ++lane) {
    const auto cells = static_cast<float>(layout->lane_slots(lane).count);
    Column &column = *_by_lane[lane].column, &inner = *_by_lane[lane].inner;
    column.set_stretch(phone ? CellField::span(static_cast<int>(cells), form == Form::upright).x
                             : cells + BESIDE_CELLS);
    column.fit(Fit::fill, phone ? Fit::fill : Fit::center);
    inner.fit(phone ? Fit::fill : Fit::center, Fit::fill).expand(false, phone);
    for (Panel* box : {lane_boxes_foe[lane], lane_boxes_own[lane]})
      box->fit(phone ? Fit::fill : Fit::center, Fit::fill).expand(false, phone);
    for (Label* text : {lane_headers[lane], lane_rules[lane]}) {
      text->set_wrap(phone ? Wrap::words : Wrap::none);
      text->set_minimum({});
      text->set_line_spacing(phone ? -4 : 0);
    }
    lane_strips[lane]->set_minimum({});
    _style_strip(lane);
  }
  _size_texts();
  _lift_texts();
  _style_lanes();
}

// Thin rails that replace the frame on phones
void BattleBoard::_draw_rails(Canvas& canvas) const {
  if (_form == Form::wide) return;
  constexpr float WIDTH = 2.4f;
  constexpr Color CUT = Color::hex("07040f"), GOLD = Color::hex("c99f55"), LIGHT = Color::hex("f9d282");
  const auto rail = [&](const Rect& line) {
    canvas.rect(line.grown(0.8f), CUT);
    canvas.rect(line, GOLD);
    canvas.rect(
        {line.position, line.size * Vec2{line.size.x > line.size.y ? 1 : 0.4f, line.size.x > line.size.y ? 0.4f : 1}},
        LIGHT);
  };
  const Vec2 end = size();
  rail({0, end.y - WIDTH / 2, end.x, WIDTH});
  if (_form == Form::upright) return rail({0, -WIDTH / 2, end.x, WIDTH});
  for (const float x : {-WIDTH, end.x}) rail({x, -20, WIDTH, end.y + 20});
}

float BattleBoard::arena_pad() const { return _form == Form::wide ? ARENA_PAD : PHONE_PAD; }

void BattleBoard::_size_texts() {
  constexpr float TITLE = 19, RULE = 16, PHONE_TITLE = 21, PHONE_RULE = 18;
  const bool phone = _form != Form::wide;
  for (Label* title : lane_headers) title->override_font_size("font_size", phone ? PHONE_TITLE : TITLE);
  for (Label* rule : lane_rules) rule->override_font_size("font_size", phone ? PHONE_RULE : RULE);
}

// Wrapped texts take the full width of their plate.
void BattleBoard::_fit_strips() {
  if (_form == Form::wide) return;
  float height = 0;
  for (size_t lane = 0; lane < lane_strips.size(); ++lane) {
    const Panel& strip = *lane_strips[lane];
    const Vec2 around = strip.theme_style("panel")->content.total();
    const float room = std::max(strip.size().x - around.x, 0.0f);
    for (Label* text : {lane_headers[lane], lane_rules[lane]}) text->set_minimum({room, 0});
    height =
        std::max(height, lane_headers[lane]->minimum_height(room) + lane_rules[lane]->minimum_height(room) + around.y);
  }
  for (Panel* strip : lane_strips) strip->set_minimum({0, height});
}

void BattleBoard::give_way() {
  for (const auto& texts : {lane_headers, lane_rules})
    for (Label* text : texts) text->set_minimum({});
  _queue_fit();
}

Vec2 BattleBoard::cell_span() const {
  Vec2 all;
  for (int lane = 0; lane < layout->locations; ++lane) {
    const Vec2 span = CellField::span(layout->lane_slots(lane).count, _form == Form::upright);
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

bool BattleBoard::set_lane(int index, LaneEffect effect) {
  constexpr float STRENGTH = 0.22f;
  Lane& lane = _by_lane[index];
  if (std::exchange(lane.effect, effect) == effect) return false;
  lane.tint = Fx::lane_tint(text_of(effect));
  lane.title = lane.tint.lightened(0.45f);
  lane_headers[index]->set_text(tr(BattleState::lane_name_key(effect)));
  lane_rules[index]->set_text(tr(BattleState::lane_short_key(effect)));
  Panel& strip = *lane_strips[index];
  ExplainPopup::attach(strip, Explain::key("lanes", text_of(effect)));
  _style_strip(index);
  if (arena_bg) {
    arena_bg->material->set("lane_tint_" + std::to_string(index), lane.tint);
    arena_bg->material->set("lane_strength", STRENGTH);
  }
  _style_lanes();
  _queue_fit();
  return true;
}

void BattleBoard::_style_strip(int lane) {
  constexpr float LIGHT = 0.3f;
  const auto style = std::make_shared<StripStyle>(_form != Form::wide);
  style->light = _by_lane[lane].tint.with_alpha(LIGHT);
  lane_strips[lane]->override_style("panel", style);
}

void BattleBoard::focus_lane(int lane) {
  if (lane == _focused) return;
  _focused = lane;
  _style_lanes();
}

void BattleBoard::set_crossed(bool on) {
  if (std::exchange(_crossed, on) != on) _lift_texts();
}

void BattleBoard::_lift_texts() {
  constexpr int OVER_RIBBONS = 2;
  constexpr float RIM = 6;
  const bool lifted = _crossed && _form != Form::wide;
  for (Label* title : lane_headers) title->parent()->as_control()->set_layer(lifted ? OVER_RIBBONS : 0);
  for (const auto& labels : {lane_headers, lane_rules})
    for (Label* label : labels) label->override_number("outline_size", lifted ? RIM : 0);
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
  style->slim = _form != Form::wide;
  if (!skinned && !style->slim) style->frame = PanelArt::board_lane(focused);
  style->border = focused ? UITheme::ACCENT : PresentationTokens::color("arena.look.lane.border");
  style->border_width = focused ? FOCUSED : 1;
  style->radius = token("arena.look.lane.radius");
  style->content = frame_pad();
  (own ? lane_boxes_own : lane_boxes_foe)[lane]->override_style("panel", style);
}

// ----- The players' skins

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

// ----- Fitting the backdrops to the lanes, once after any number of changes

void BattleBoard::_queue_fit() {
  if (_fit_queued || !in_tree()) return;
  _fit_queued = true;
  next_frame_call([this] {
    _fit_queued = false;
    _fit();
  });
}

void BattleBoard::_fit() {
  _fit_strips();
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

#include "ui/table/hand3d.h"

#include <algorithm>
#include <glm/gtc/constants.hpp>

#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

// Widths of the trays on the stage (the own one's grows with the hand's row); of one of size 1, in units
constexpr float OWN_TRAY = 820, WIDEST_TRAY = 1000, RIVAL_TRAY = 484, HAND_TRAY = 5;
constexpr Vec2 QUILL{4.4f, 1};

}  // namespace

Hand3D::Hand3D(Board3D& board, HandFan& own, HandFan& rival) : _board(board) {
  name = "Hand3D";
  pointer = Pointer::ignore;
  cover();
  _build(_sides[0], rival);
  _build(_sides[1], own);
  _shrink_rival(RIVAL_SIZE);
  updates(true);
}

void Hand3D::_build(Side& side, HandFan& fan) {
  const auto layer = [this](std::function<void(Canvas&)> draw) {
    auto& control = add<Control>();
    control.pointer = Pointer::ignore;
    control.cover();
    control.on_draw.connect(std::move(draw));
    return &control;
  };
  side.fan = fan;
  side.quill = layer([this, &side](Canvas& canvas) { _draw_quill(canvas, side); });
  side.shadows = layer([this, &side](Canvas& canvas) { _draw_shadows(canvas, side); });
  fan.changed.connect(*this, [this, &side] { _fill(side, true); });
  _fill(side, false);
}

void Hand3D::release() {
  set_darkness(0);
  _shrink_rival(1);
}

// Their number stays as large as it was.
void Hand3D::_shrink_rival(float size) {
  HandFan* rival = _sides[0].fan.get();
  if (!rival) return;
  rival->set_scale({size, size});
  rival->badge_control()->set_scale({1 / size, 1 / size});
}

// ----- Trays

// Half-way between the upper and the lower edge of a card at rest; that of the rival's lies a little nearer.
Vec2 Hand3D::_row_middle(bool own) const {
  constexpr float ABOVE = 16, EDGE = 8, NEARER = 15;
  const HandFan& fan = *side(own).fan;
  if (!own) {
    const float half = HandFan::card_size().y / 2;
    const float y = TouchKit::is_touch() ? HandFan::rival_height() - EDGE - half : HandFan::RIVAL_TOP + half;
    return fan.global_layout_transform() * Vec2{fan.size().x / 2, y} + Vec2{0, NEARER};
  }
  const Rect row = resting_place(fan);
  return {row.center().x, std::min(row.top() + ABOVE + HandFan::own_card_size().y / 2, row.bottom() - ABOVE)};
}

void Hand3D::relayout() {
  std::vector<BoardSet3D::Tray> trays;
  for (const bool own : {false, true}) {
    Side& side = _sides[own ? 1 : 0];
    if (!side.fan || !in_tree()) return;
    const std::optional<Vec3> middle = _board.eye().table_point(_row_middle(own) - resting_place(*this).position);
    side.middle = middle.value_or(Vec3(0, 0, own ? 4 : -4));
    const float width = own ? std::clamp(side.fan->size().x, OWN_TRAY, WIDEST_TRAY) : RIVAL_TRAY;
    side.size = width / (HAND_TRAY * _board.eye().pixels_a_unit(side.middle));
    trays.push_back({side.middle, side.size, !own});
    side.quill->redraw();
  }
  _board.set().place_trays(trays);
}

// With the first card the quill sinks into the stone; with the last one gone it rises again.
void Hand3D::_fill(Side& side, bool animate) {
  constexpr double SINKS = 0.2, RISES = 0.4;
  const bool filled = side.fan && side.fan->card_count() > 0;
  if (animate && filled == side.filled) return;
  side.filled = filled;
  if (side.sinking) side.sinking->stop();
  if (!animate || !Fx::tweens_on()) return side.quill->set_alpha(filled ? 0 : 1);
  side.sinking = make_tween(*side.quill);
  side.sinking->to(filled ? SINKS : RISES, alpha_of(*side.quill), filled ? 0.0f : 1.0f);
}

void Hand3D::_draw_quill(Canvas& canvas, const Side& side) const {
  std::vector<Vertex> corners;
  const float turn = &side == &_sides[0] ? glm::pi<float>() : 0;
  _board.eye().add_lying(corners, placed_at(side.middle, turn), QUILL * side.size);
  canvas.triangles(corners, Texture::load("assets/ui/table/quill.webp"));
}

// ----- Shadows

std::vector<Transform2D> Hand3D::_cards_of(const HandFan& fan) {
  std::vector<Transform2D> cards;
  for (const Control* card : fan.cards())
    if (card->tint.a > 0) cards.push_back(card->global_transform());
  return cards;
}

void Hand3D::update(double) {
  bool moved = false;
  for (Side& side : _sides) {
    if (!side.fan) continue;
    // On touch screens the rival's cards hang into the picture, and their lower edge stays where it was.
    side.fan->set_pivot({side.fan->size().x / 2, TouchKit::is_touch() ? side.fan->size().y : 0});
    const Rect row = resting_place(*side.fan);
    moved = moved || row != std::exchange(side.row, row);
    std::vector<Transform2D> cards = _cards_of(*side.fan);
    if (cards == side.seen) continue;
    side.seen = std::move(cards);
    side.shadows->redraw();
  }
  if (moved) relayout();
}

void Hand3D::_draw_shadows(Canvas& canvas, const Side& side) const {
  constexpr Vec2 AWAY{5, 9}, RISEN{60, 90}, AROUND{1.72f, 1.36f};  // pixels; shares of a card
  constexpr float DARK = 0.7f;
  const TextureRef shadow = Texture::load("assets/ui/table/shadow.webp");
  const Transform2D to_own = global_transform().inverse();
  const float usual = side.seen.empty() ? 1 : side.seen.front().scale().x;
  for (const Transform2D& card : side.seen) {
    const float lift = std::max(card.scale().x / usual - 1, 0.0f);
    const Vec2 away = AWAY + RISEN * lift, half = FanLayout::CARD * AROUND / 2, middle = FanLayout::CARD / 2;
    std::array<Vertex, 4> corners;
    const std::array<Vec2, 4> ways = {{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}};
    for (size_t i = 0; i < corners.size(); ++i)
      corners[i] = {to_own * (card * (middle + half * ways[i]) + away), (ways[i] + Vec2{1, 1}) / 2,
                    Color(1, 1, 1, DARK / (1 + lift))};
    canvas.quad(corners, shadow);
  }
}

void Hand3D::set_darkness(float strength) {
  constexpr float LEFT = 0.4f;  // of their light
  const float light = 1 - (1 - LEFT) * strength;
  for (const Side& side : _sides)
    if (side.fan) side.fan->tint = {light, light, light, side.fan->tint.a};
}

}  // namespace qm

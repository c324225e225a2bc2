/*
 * Shows both hands as 3D cards while the flat HandFans go on handling layout, hovering and
 * dragging. Each flat card has a twin: _match() pairs them when a fan changes, _dress() chooses
 * the twin's picture and _follow() puts it on the table where the flat card is seen. update()
 * repeats this in each frame for what has changed, and calls relayout() when a row has moved.
 * Cards that fly from a pile are separate and live in _flights until they land. release() gives
 * the fans back and should come before they are used flat again.
 */
#include "ui/table/hand3d.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "base/text.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/hand_drawing.h"
#include "ui/board/drop_zones.h"
#include "ui/cards/card_view.h"
#include "ui/hud/card_pile.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Widths of trays on the stage: the player's rims beside the hand, its limit, the rival's. HAND_TRAY: in units, at size
// 1
constexpr float RIMS = 80, WIDEST_TRAY = 1000, RIVAL_TRAY = 484, HAND_TRAY = 5;
constexpr Vec2 QUILL{4.4f, 1};
constexpr float GLOW_REACH = 0.3f;  // neighbours lie close

}  // namespace

// The order of adding is the order of drawing: the drop glow lies lowest, then the rival's side,
// the player's and the flights. _sides[0] is the rival, _sides[1] the player.
Hand3D::Hand3D(Board3D& board, HandFan& own, HandFan& rival) : _board(board) {
  name = "Hand3D";
  pointer = Pointer::ignore;
  cover();
  _drop_glow = &_add_layer();
  _drop_glow->set_alpha(0);
  _drop_glow->on_draw.connect([this](Canvas& canvas) { _draw_drop_glow(canvas); });
  _build(_sides[0], rival);
  _build(_sides[1], own);
  _flight_shadows = &_add_layer(), _flight_glows = &_add_layer(), _fliers = &_add_layer();
  _sides[1].cards->set_layer(1);  // like the flat hand, over the panels beside it
  _fliers->set_layer(CardFlights::LAYER);
  _shrink_rival(RIVAL_SIZE);
  updates(true);
}

Control& Hand3D::_add_layer() {
  auto& layer = add<Control>();
  layer.pointer = Pointer::ignore;
  layer.cover();
  return layer;
}

// The handlers keep a reference to the side, so the sides must not move in memory. No twins are
// made here: they come with the first relayout() or change of the fan, as the tray has no place
// yet.
void Hand3D::_build(Side& side, HandFan& fan) {
  side.fan = fan;
  side.quill = &_add_layer();
  side.quill->on_draw.connect([this, &side](Canvas& canvas) { _draw_quill(canvas, side); });
  side.shadows = &_add_layer(), side.glows = &_add_layer(), side.cards = &_add_layer();
  fan.set_mirrored(true);
  fan.changed.connect(*this, [this, &side] {
    if (side.fan) _fill(side, true), _match(side);
  });
  _fill(side, false);
}

// Flights that are cut short still report their landing, so nobody waits for them in vain. The
// list is emptied first, so a callback that comes back here finds nothing to repeat. The fans are
// let go last because _drop_zone() and _shrink_rival() reach through them.
void Hand3D::release() {
  for (const Flight& flight : std::exchange(_flights, {}))
    if (flight.landed) flight.landed();
  for (const Side& side : _sides)
    if (side.fan) side.fan->set_mirrored(false);
  if (HandDrop* zone = _drop_zone()) zone->mirrored = false;
  _shrink_rival(1);
  for (Side& side : _sides) side.fan = nullptr;
}

// The badge with their number keeps its size.
void Hand3D::_shrink_rival(float size) {
  HandFan* rival = _sides[0].fan.get();
  if (!rival) return;
  rival->set_scale({size, size});
  // The inverse scale cancels the fan's: 0.8 times 1.25 is 1.
  rival->badge_control()->set_scale({1 / size, 1 / size});
}

// ----- Trays

void Hand3D::relayout() {
  constexpr Vec2 NEARER{0, 15};  // the rival's cards lie at the far edge of their tray
  std::vector<BoardSet3D::Tray> trays;
  for (const bool own : {false, true}) {
    Side& side = _sides[own ? 1 : 0];
    // Needs both fans; without one of them, or outside the tree, no tray is placed.
    if (!side.fan || !in_tree()) return;
    const std::optional<Vec3> middle =
        _board.eye().table_point(side.fan->row_middle() + (own ? Vec2() : NEARER) - resting_place(*this).position);
    // When the line of sight misses the table, the tray falls back to a fixed place on its own
    // side.
    side.middle = middle.value_or(Vec3(0, 0, own ? 4 : -4));
    const float width = own ? std::min(side.fan->size().x + RIMS, WIDEST_TRAY) : RIVAL_TRAY;
    // Turns a width in pixels into a tray size: 500 pixels at 50 pixels a unit are 10 units, and
    // as a tray of size 1 is 5 wide, the size is 2.
    side.size = width / (HAND_TRAY * _board.eye().pixels_a_unit(side.middle));
    trays.push_back({side.middle, side.size, !own});
    side.quill->redraw();
  }
  _drop_glow->redraw();
  _board.set().place_trays(trays);
  for (Side& side : _sides) {
    // _follow() compares only the flat card's place and the lift, and neither tells of a camera
    // move. The odd value makes it place the twin again.
    for (Twin& twin : side.twins) twin.lift = -1;  // the camera has moved
    _match(side);
  }
}

// With the first card the quill sinks into the stone; with the last one gone it rises again.
void Hand3D::_fill(Side& side, bool animate) {
  constexpr double SINKS = 0.2, RISES = 0.4;
  const bool filled = side.fan && side.fan->card_count() > 0;
  // The fan reports each change, but the quill only moves when the hand turns from empty to filled
  // or back.
  if (animate && filled == side.filled) return;
  side.filled = filled;
  if (side.sinking) side.sinking->stop();
  if (!animate || !Fx::tweens_on()) return side.quill->set_alpha(filled ? 0 : 1);
  side.sinking = make_tween(*side.quill);
  // Starts from the present alpha, so a quill that is turned round halfway doesn't jump.
  side.sinking->to(filled ? SINKS : RISES, alpha_of(*side.quill), filled ? 0.0f : 1.0f);
}

void Hand3D::_draw_quill(Canvas& canvas, const Side& side) const {
  std::vector<Vertex> corners;
  // The rival's quill is turned by half a circle, to lie as seen from the other side.
  const float turn = &side == &_sides[0] ? glm::pi<float>() : 0;
  _board.eye().add_lying(corners, placed_at(side.middle, turn), QUILL * side.size);
  canvas.triangles(corners, Texture::load("assets/ui/table/quill.webp"));
}

// ----- The cards in space

// Makes one twin for each flat card, in the same order. A card that moves up in the hand keeps its twin.
void Hand3D::_match(Side& side) {
  std::vector<Twin> old = std::exchange(side.twins, {});
  for (Control* flat : side.fan->cards()) {
    // Matched by the identity of the flat control, not by its card, so two copies of one card keep
    // separate twins.
    const auto found = std::find_if(old.begin(), old.end(), [&](const Twin& twin) { return twin.flat.get() == flat; });
    if (found == old.end()) {
      side.twins.push_back({.flat = *flat, .card = &_make_card(side)});
    } else {
      side.twins.push_back(std::move(*found));
      old.erase(found);
      // Moved behind its siblings. As each kept or new card goes to the end in turn, the drawing
      // order ends up as that of the hand.
      side.twins.back().card->move_to(-1);
    }
  }
  // What is left in the old list has no flat card in the fan any more.
  for (const Twin& gone : old) gone.card->free_later();
  for (int i = 0; i < static_cast<int>(side.twins.size()); ++i) _dress(side, i), _follow(side, i);
}

Card3D& Hand3D::_make_card(const Side& side) {
  auto& card = side.cards->add<Card3D>(Card3D::Ground{_board.eye(), *side.shadows, *side.glows},
                                       CardFaceRenderer::hand_card_size(Board3DLayout::HAND_CARD_WIDTH),
                                       CardFaceRenderer::hand_uv());
  card.hover_lift = HOVER_LIFT;
  card.hover_scale = 1;  // the flat card sets its size
  card.sway_amount = CardFaceLab::SWAY;
  card.glow_reach = GLOW_REACH;
  return card;
}

Card3D* Hand3D::card_at(bool own, int index) const {
  const std::vector<Twin>& twins = side(own).twins;
  return index >= 0 && index < static_cast<int>(twins.size()) ? twins[index].card : nullptr;
}

// The look is a string of what decides the picture. It is compared with the last one, so pictures
// are only asked for again when something visible has changed. Alpha stays out of it and is set
// each time, or a fading card would be composed anew in each frame.
void Hand3D::_dress(Side& side, int index) {
  Twin& twin = side.twins[index];
  twin.tint = twin.flat->tint;
  if (!_is_own(side)) {
    const std::string& back = side.fan->back_id();
    if (std::exchange(twin.look, back) != back) _show_back(*twin.card, false, back, 2);
    return twin.card->set_alpha(twin.tint.a);
  }
  // Relies on the player's fan holding nothing but CardViews; the rival's cards have returned
  // above.
  const auto& flat = static_cast<const CardView&>(*twin.flat);
  if (flat.def->empty()) {  // it lies face down
    // The mark holds the id of the back to show.
    const std::string back = flat.mark<std::string>(HandDrawing::FACE_DOWN);
    if (std::exchange(twin.look, back) != back) _show_back(*twin.card, true, back, 1);
    return twin.card->set_alpha(twin.tint.a);
  }
  const std::string look =
      fill("%s %s %d %d%d %s", {CardFaceRenderer::unit_key(flat.def, flat.stats, flat.module),
                                CardFaceRenderer::hand_overlay_key(flat.def, flat.module, _notes_of(flat)),
                                flat.shown_cost(), flat.detail(), flat.playable(), flat.tint.with_alpha(1).to_hex()});
  if (std::exchange(twin.look, look) != look) _show_own(*twin.card, flat);
  twin.card->set_alpha(flat.tint.a);
}

HandNotes Hand3D::_notes_of(const CardView& flat) {
  return HandNotes::of(flat.def, flat.detail(), flat.mark<int>(HandDrawing::ESSENCE_SHORT));
}

void Hand3D::_show_own(Card3D& card, const CardView& flat) const {
  const Card3D::Shown shown{
      .request = {.card = flat.def, .stats = flat.stats, .cost = flat.shown_cost(), .look = flat.options().look},
      .layout = face_layout_at(flat.options().place, !flat.detail()),
      .tint = flat.tint.with_alpha(1)};
  // A card that rises shows its text.
  if (flat.detail())
    card.unveil(shown);
  else
    card.show_card(shown);
  const HandNotes notes = _notes_of(flat);
  // A card with neither module nor notes asks for no overlay and so takes up no viewport.
  if (flat.module || !notes.empty())
    card.show_face(_board.faces(), CardFaceRenderer::hand_overlay_key(flat.def, flat.module, notes),
                   CardFaceRenderer::build_hand_overlay(flat.def, flat.module, notes), 1, true);
  else
    card.clear_face();
  card.set_glow(CardView::PLAYABLE_COLOR, flat.playable() ? PLAYABLE_GLOW : 0);
}

// Backs of the same id and side have the same key, so a whole rival hand can share one face. The
// callers' priorities put flying cards (0) before the player's (1) and the rival's (2).
void Hand3D::_show_back(Card3D& card, bool own, const std::string& back_id, int priority) const {
  const Color tint = own ? UITheme::PLAYER : UITheme::ENEMY;
  card.show_face(_board.faces(), CardFaceRenderer::hand_back_key(back_id, tint),
                 CardFaceRenderer::build_hand_back(back_id, tint), priority);
}

// ----- Their places

// The place and size of a card that is seen at this point of the stage in this width.
Hand3D::Spot Hand3D::_spot_under(Vec2 stage, float width, float low, float lift, float scale) const {
  // Height and scale depend on each other: the scale sets how high the lift carries the card, and
  // the height sets how many pixels a unit takes. Each pass feeds the last scale back in. If a
  // card is 1 unit wide and seen 100 pixels wide at 50 pixels a unit, its scale is 2, and a lift
  // of 0.3 then counts as 0.6. The lift isn't part of the returned place, only `low` is.
  constexpr int PASSES = 3;  // the higher it is, the nearer and larger it is seen
  const Vec2 pixel = to_local(stage);
  Spot spot{{0, low, 0}, scale};
  for (int pass = 0; pass < PASSES; ++pass) {
    const std::optional<Vec3> point = _board.eye().table_point(pixel, low + lift * spot.scale);
    // Keeps the result of the pass before, or the starting spot when the first pass finds no
    // point.
    if (!point) break;
    spot.at = {point->x, low, point->z};
    spot.scale =
        width / (CardFaceRenderer::QM_INSET * Board3DLayout::HAND_CARD_WIDTH * _board.eye().pixels_a_unit(*point));
  }
  return spot;
}

// The turn about the vertical axis of a card that is seen turned by `seen`. Lines that run away from the viewer lean
// toward the middle of the view.
float Hand3D::_turn_at(Vec3 at, float seen) const {
  const Vec3 half(0, 0, 0.5f);
  // The direction in which a line of one unit along z is seen. Pixels count downward, hence the
  // minus below: (10, -100) leans right by about 0.1 radians, and a card seen turned by just that
  // needs no turn of its own.
  const Vec2 away = _board.eye().pixel_of(at - half) - _board.eye().pixel_of(at + half);
  return std::atan2(away.x, -away.y) - seen;
}

void Hand3D::_follow(Side& side, int index) {
  Twin& twin = side.twins[index];
  const Transform2D place = twin.flat->global_transform();
  const float lift = twin.card->live_lift();
  // Also read by _sharpen(), which leaves moving cards alone.
  twin.moves = place != twin.place || lift != twin.lift;
  if (!twin.moves) return;
  twin.place = place, twin.lift = lift;
  Card3D& card = *twin.card;
  Node3D& node = card.place();
  const float width = place.scale().x * FanLayout::CARD.x;
  // The card's middle is projected, not its corner. Each later card lies one step higher, so that
  // overlapping cards have a clear order. The node's last scale is a good first guess for the
  // passes.
  const Spot spot =
      _spot_under(place * (FanLayout::CARD / 2), width, STACK_STEP * static_cast<float>(index), lift, node.scale.x);
  node.position = spot.at, node.scale = Vec3(spot.scale);
  node.rotation.y = _turn_at(spot.at, std::atan2(place.axis_x.y, place.axis_x.x));
  // A new twin has no picture width yet and gets its first frame here. Later changes of size only
  // stretch the picture until _sharpen() renews it.
  if (card.picture_width > 0) return card.refresh();
  card.picture_width = std::round(width);
  card.framed();
}

// While cards grow or shrink their pictures are stretched. Then they get sharp ones, one in each frame; the card being
// read comes first.
void Hand3D::_sharpen(const Side& side) {
  const auto wanted = [](const Twin& twin) { return std::round(twin.place.scale().x * FanLayout::CARD.x); };
  const Twin* next = nullptr;
  for (const Twin& twin : side.twins)
    if (!twin.moves && wanted(twin) != twin.card->picture_width && (!next || twin.card->hovered())) next = &twin;
  if (!next) return;
  next->card->picture_width = wanted(*next);
  next->card->framed();
}

Rect Hand3D::live_screen_rect(bool own, int index) const {
  const Card3D* card = card_at(own, index);
  if (!card) return {};
  // Taken from the pivot, so hovering and tilting are included, and raised to the card's face. The
  // inset leaves out the empty margin of the quad. An index outside the hand gives an empty rect.
  const Transform3D place = glm::translate(card->pivot_node().global_transform(), Vec3(0, Card3D::FACE_Y, 0));
  return global_transform().bounds(_board.eye().bounds(place, card->card_size * CardFaceRenderer::QM_INSET));
}

// The card under the pointer leans toward it once it has risen.
void Hand3D::_lean(Side& side) {
  // While a card is dragged none counts as hovered: no card matches -1, and card_at() returns null
  // for it.
  const int hovered = side.fan->is_dragging() ? -1 : side.fan->hovered();
  for (int i = 0; i < static_cast<int>(side.twins.size()); ++i) side.twins[i].card->set_hover(i == hovered);
  Card3D* card = card_at(true, hovered);
  if (!card || !Fx::motion_on()) return;
  const Rect seen = side.fan->drawn_rect(hovered);
  const Vec2 pointer = side.fan->pointer();
  // The pointer's distance from the middle in halves of the card: (0, 0) in the middle, (1, 0) at
  // the right edge. Outside the card the tilt returns to zero.
  card->set_tilt(seen.contains(pointer) ? (pointer - seen.center()) / (seen.size / 2) : Vec2());
}

// The order within a side matters: hovering is set before _follow() reads the lift, the look is
// renewed before the card is placed, and _sharpen() needs the widths and `moves` that _follow()
// has just stored.
void Hand3D::update(double) {
  bool moved = false;
  for (Side& side : _sides) {
    if (!side.fan) continue;
    // On touch screens the rival's cards hang into the picture, and their lower edge stays where it was.
    side.fan->set_pivot({side.fan->size().x / 2, TouchKit::is_touch() ? side.fan->size().y : 0});
    const Rect row = resting_place(*side.fan);
    moved = moved || row != std::exchange(side.row, row);
    if (_is_own(side)) _lean(side);
    for (int i = 0; i < static_cast<int>(side.twins.size()); ++i) {
      Twin& twin = side.twins[i];
      // The flat card may be gone before the fan reports its change; _match() then removes the
      // twin.
      if (!twin.flat) continue;
      const bool detail = _is_own(side) && static_cast<const CardView&>(*twin.flat).detail();
      if (twin.flat->tint != twin.tint || detail != twin.detail) _dress(side, i);
      twin.detail = detail;
      _follow(side, i);
    }
    _sharpen(side);
  }
  // Waits until both sides are through, since relayout() places both trays.
  if (moved) relayout();
  if (HandDrop* zone = _drop_zone()) zone->mirrored = true, _set_drop_glow(zone->is_highlighted());
}

void Hand3D::light_from(Vec3 source, float strength) {
  for (const Side& side : _sides)
    for (const Twin& twin : side.twins) twin.card->light_from(source, strength);
}

// ----- Orders that are taken back

HandDrop* Hand3D::_drop_zone() const {
  // Null after release(), or when the fan lies in no such zone.
  const HandFan* own = side(true).fan.get();
  return own ? own->ancestor<HandDrop>() : nullptr;
}

void Hand3D::_set_drop_glow(bool on) {
  constexpr double SECONDS = 0.2;
  // Called in each frame, so it must do nothing unless the state has changed, or the fade would
  // start over each time.
  if (std::exchange(_takes_drop, on) == on) return;
  if (_glowing) _glowing->stop();
  _drop_glow->redraw();
  if (!Fx::tweens_on()) return _drop_glow->set_alpha(on ? 1 : 0);
  _glowing = make_tween(*_drop_glow);
  _glowing->to(SECONDS, alpha_of(*_drop_glow), on ? 1.0f : 0.0f);
}

// The rim of the player's tray shines, and a little of it falls inside.
void Hand3D::_draw_drop_glow(Canvas& canvas) const {
  constexpr float X = 2.42f, Z = 0.62f, CUT = 0.3f, FILL = 0.12f;                // of a tray of size 1
  constexpr std::array<Vec2, 3> LINES = {{{18, 0.16f}, {9, 0.3f}, {3, 0.95f}}};  // width, strength
  const Side& own = side(true);
  // A rectangle with cut corners: the one at (2.42, 0.62) becomes (2.42, 0.32) and (2.12, 0.62).
  // Each corner is projected by itself, so the rim follows the perspective of the tray.
  Polygon rim;
  for (const Vec2 corner : {Vec2{CUT - X, -Z}, Vec2{X - CUT, -Z}, Vec2{X, CUT - Z}, Vec2{X, Z - CUT}, Vec2{X - CUT, Z},
                            Vec2{CUT - X, Z}, Vec2{-X, Z - CUT}, Vec2{-X, CUT - Z}})
    rim.push_back(_board.eye().pixel_of(own.middle + Vec3(corner.x, 0, corner.y) * own.size));
  canvas.polygon(rim, Board3D::SLOT_VALID.with_alpha(FILL));
  // From wide and faint to narrow and strong, which together look like a soft shine.
  for (const Vec2 line : LINES) canvas.polyline(rim, Board3D::SLOT_VALID.with_alpha(line.y), line.x, true);
}

// ----- Flights

Card3D& Hand3D::_make_flier(const HandFlight& flight, float width) {
  auto& flier = _fliers->add<Card3D>(Card3D::Ground{_board.eye(), *_flight_shadows, *_flight_glows},
                                     CardFaceRenderer::hand_card_size(Board3DLayout::HAND_CARD_WIDTH),
                                     CardFaceRenderer::hand_uv());
  flier.picture_width = std::round(width);
  _show_back(flier, flight.own, flight.back, 0);
  // Unseen until its delay is over; the back is asked for already, so it can be drawn in the
  // meantime.
  flier.set_alpha(0);
  _flights.push_back({flier, flight.landed});
  return flier;
}

// In an arc, from the size of a card on its pile to that in the hand
void Hand3D::fly_to_hand(const HandFlight& flight) {
  // The goal is read once at the start; a hand that changes meanwhile doesn't bend the flight. The
  // side must still have its fan.
  constexpr double FLIGHT = 0.32, TURNED = 0.54;
  constexpr float ON_PILE = 0.1f, ABOVE = 0.05f, ARC = 0.9f, PI = glm::pi<float>();
  const HandFan::Target target = side(flight.own).fan->slot_target(flight.index);
  const float width = FanLayout::CARD.x * target.scale;
  Card3D& flier = _make_flier(flight, width);
  const Spot from = _spot_under(flight.from, FanLayout::CARD.x * CardPile::CARD_SCALE, ON_PILE, 0, 1),
             to = _spot_under(target.centre, width, ABOVE, 0, 1);
  const float turn = _turn_at(to.at, glm::radians(target.tilt));
  TweenRef way = make_tween(flier);
  way->wait(flight.delay).call([&flier] { flier.set_alpha(1); });
  way->each(FLIGHT * flight.pace, [&flier, from, to, turn](float t) {
    // Place and size slow down toward the end while turn and arc run evenly: at half time the card
    // has covered 87.5 % of the way and is at its highest, 0.9 units up. The arc is on the pivot,
    // so the node itself keeps to the straight line.
    const float share = ease(Curve::cubic_out, t);
    Node3D& place = flier.place();
    place.position = from.at + (to.at - from.at) * share;
    place.scale = Vec3(from.scale + (to.scale - from.scale) * share), place.rotation.y = turn * t;
    flier.pivot_node().position.y = ARC * std::sin(PI * t);
    flier.refresh();
  });
  // An empty card is one that mustn't be seen, so it lands with its back up. Others turn over at
  // the goal, and landing waits for that: at pace 2 the flight takes 0.64 s and the wait 1.08 s.
  if (!flight.card->empty()) {
    const auto show = [&flier, card = flight.card] {
      flier.clear_face();
      flier.show_card({.request = {.card = card}, .layout = face_layout_at(CardPlace::hand, true)});
    };
    way->call([&flier, show, pace = flight.pace] { flier.flip(show, pace); });
    way->wait(TURNED * flight.pace);
  }
  way->call([this, &flier] { _land(flier); });
}

void Hand3D::_land(const Card3D& flier) {
  const auto flight =
      std::find_if(_flights.begin(), _flights.end(), [&](const Flight& flight) { return flight.card.get() == &flier; });
  const Flight over = std::move(*flight);
  // Taken out of the list before the callback, which may start or clear flights itself.
  _flights.erase(flight);
  over.card->free_later();
  if (over.landed) over.landed();
}

// Unlike release(), this drops the flights without calling `landed`.
void Hand3D::clear_flights() {
  for (const Flight& flight : std::exchange(_flights, {}))
    if (flight.card) flight.card->free_later();
}

}  // namespace qm

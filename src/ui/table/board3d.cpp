/*
 * Builds the table as a stack of full-size layers and keeps them in step with one camera. The
 * stone is rendered into a still picture; titles, shadows, ink, cards and flames are controls
 * above it that place themselves through _eye, so each change of size or bands goes through
 * _frame(). set_slot(), dissolve() and set_slot_state() change a Place, and _show_mark() then
 * derives its glow from mark, kind, card and pointer. A dissolving card leaves its Place at once
 * and lives on in _dying until it has finished.
 */
#include "ui/table/board3d.h"

#include <algorithm>

#include "cardkit/kit_card.h"
#include "scene/stage.h"
#include "scene/viewport.h"
#include "ui/table/blow3d.h"
#include "ui/table/fire3d.h"
#include "ui/table/hand3d.h"
#include "ui/table/quality3d.h"
#include "ui/table/seat_ink3d.h"
#include "ui/table/sparks3d.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Vec2 USUAL_VIEW{1920, 1080};
constexpr Color NIGHT{0.03f, 0.05f, 0.2f}, DARK{0.016f, 0.012f, 0.047f, 0.7f}, ABYSS = Color::hex("04030c");

// Layers ignore the pointer, since slots are found by calculation in pick() and set_pointer().
Control& add_cover(Node& above, std::string_view name) {
  auto& layer = above.add<Control>();
  layer.name = name;
  layer.pointer = Pointer::ignore;
  layer.cover();
  return layer;
}

}  // namespace

Board3D::Board3D(LayoutRef board) : layout(board) {
  name = "Board3D";
  pointer = Pointer::ignore;
  cover();
  _build();
}

// Defined here because _blow is a unique_ptr to a type that the header only declares; deleting it
// needs the full type.
Board3D::~Board3D() = default;

// ----- Building, from below

void Board3D::_build() {
  // The order of the add calls is the order of drawing, from below. _frame() comes last because it
  // walks all the lists filled here.
  const QualityProfile& quality = Quality3D::profile();
  _faces = &add<CardFaceRenderer>();
  _still = &add<Viewport>(USUAL_VIEW);
  _still->samples = 4;  // drawn once
  _still->clear_color = ABYSS;
  _world = &_still->add<World3D>();
  _world->tone_mapping = false;
  _set = &_world->add<BoardSet3D>(*layout);
  Control& stone = add_cover(*this, "Stone");
  stone.on_draw.connect([this](Canvas& canvas) { canvas.picture(_still->texture(), {{}, size()}); });

  _night = &add_cover(*this, "Night");
  _night->on_draw.connect([this](Canvas& canvas) { canvas.rect({{}, size()}, NIGHT); });
  _dark = &add_cover(*this, "Dark");
  _dark->on_draw.connect([this](Canvas& canvas) { canvas.rect({{}, size()}, DARK); });
  for (Control* veil : {_night, _dark}) veil->set_alpha(0);

  _low = &add_cover(*this, "Titles");
  // The index in _titles is the lane's number, which lane_title() relies on.
  for (int lane = 0; lane < layout->locations; ++lane)
    _titles.push_back(&_low->add<LaneTitle3D>(_eye, Table::lane_center(*layout, lane), header_width(lane)));
  _shadows = &add_cover(*this, "Shadows");
  _glows = &add_cover(*this, "Ink");
  // FOE and OWN serve as indices into _places, and slots are added in ascending order, so _find()
  // can index directly.
  for (const int side : {Table::FOE, Table::OWN})
    for (int slot = 0; slot < layout->size; ++slot)
      _places[side].push_back({&_glows->add<SeatInk3D>(_eye, Table::slot_center(*layout, side, slot))});
  _cards = &add_cover(*this, "Cards");

  _air = &add_cover(*this, "Air");
  for (const BoardSet3D::Drop& drop : _set->drops()) _halos.push_back(&_air->add<Halo3D>(_eye, drop));
  for (const BoardSet3D::Fire& fire : _set->fires())
    _fires.push_back(&_air->add<Fire3D>(_eye, fire, BoardSet3D::WARM, quality.particles));
  if (quality.particles) _sparks = &_air->add<Sparks3D>(_eye);
  // Its veil joins _low after the titles, so a blow darkens stone and titles but not the shadows,
  // ink and cards above.
  _blow = std::make_unique<Blow3D>(_eye, *_low, *_air);
  for (const int side : {Table::FOE, Table::OWN})
    for (int slot = 0; slot < layout->size; ++slot) _show_mark({side, slot}, 0);
  _frame();
}

Hand3D& Board3D::attach_hand(HandFan& own, HandFan& rival) {
  // The hand is made once; later calls ignore their arguments and only lay it out again.
  if (!_hand) _hand = &add<Hand3D>(*this, own, rival);
  _hand->relayout();
  return *_hand;
}

// The fires keep it from getting as dark as on the flat board.
void Board3D::set_night(float alpha) { _night->set_alpha(alpha * 0.6f); }

void Board3D::lie_in_the_dark() {
  // DARK has an alpha of its own, 0.7, so some of the stone still shows at full strength.
  _dark->set_alpha(1);
  for (Fire3D* fire : _fires) fire->set_alpha(0);
  for (const auto& side : _places)
    for (const Place& place : side) place.ink->drain();
}

void Board3D::open_up() {
  constexpr double STAGGER = 0.12, INK = 0.5, LIGHT = 0.7;
  if (Fx::flights_on())
    tween(*_dark).to(LIGHT, alpha_of(*_dark), 0.0f).curve(Curve::sine_in_out);
  else
    _dark->set_alpha(0);
  for (size_t i = 0; i < _fires.size(); ++i) _fires[i]->catch_fire(STAGGER * static_cast<double>(i));
  float widest = 0;
  // Distance along x to the nearest drop. Without drops it is the table's width for every slot,
  // and all the ink starts together.
  const auto from_obelisk = [&](float x) {
    float nearest = Table::content_width(*layout);
    for (const BoardSet3D::Drop& drop : _set->drops()) nearest = std::min(nearest, std::abs(x - drop.middle.x));
    return nearest;
  };
  for (int slot = 0; slot < layout->size; ++slot) widest = std::max(widest, from_obelisk(Table::slot_x(*layout, slot)));
  for (auto& side : _places)
    for (int slot = 0; slot < layout->size; ++slot) {
      // 0 to 1 by distance, so ink near a drop starts first. If the widest distance is 2, a slot
      // at 0.5 gets a delay of 0.125 s and the farthest 0.5 s. The lower limit avoids a division
      // by zero when each slot lies right at a drop.
      const double late = from_obelisk(Table::slot_x(*layout, slot)) / std::max(widest, 0.01f);
      side[slot].ink->flow_in(late * INK, INK / 2);
    }
}

// ----- Camera

void Board3D::entered() {
  Fx::warm_up(*this, {"card_3d", "glow_3d"});
  _blow->warm_up();
}
void Board3D::resized() { _frame(); }

void Board3D::set_bands(float top, float bottom) {
  constexpr float SAME = 0.5f;
  const Vec2 bands{std::max(top, 0.0f), std::max(bottom, 0.0f)};
  // _bands changes only when the camera does, so small steps add up against the last framed value
  // and are not lost.
  if ((bands - _bands).length() < SAME) return;
  _bands = bands;
  _frame();
}

// Only the slots have to fit between the bands; on a board that fills them the frame would reach over the player's hand
// and behind the panels above.
void Board3D::_look(Vec2 view) {
  constexpr int PASSES = 4;
  constexpr float SHARE = 0.7f;  // the table shrinks as it is pushed
  constexpr float LOWER = 54;    // the rival's panel and the objectives reach below the band
  const float rail = Table::content_depth() / 2 + 0.5f;
  float top = _bands.x, bottom = _bands.y;
  // Each pass poses the camera, then measures how far the table's near and far edges reach beyond
  // the real bands, and widens the bands it asks for. With a view 1080 high and a bottom band of
  // 200, a near edge at 900 is 20 too low, so the next pass asks for 214. Half a pixel is good
  // enough; after the last pass the pose stays as it is.
  for (int pass = 0; pass < PASSES; ++pass) {
    _eye.look(Table::camera_pose(*layout, view.x / view.y, Table::FOV, Table::PITCH, {top / view.y, bottom / view.y}),
              view);
    const float over = _eye.pixel_of({0, 0, rail}).y - (view.y - _bands.y),
                above = _bands.x + LOWER - _eye.pixel_of({0, 0, -rail}).y;
    // Without a bottom band the first pose is kept, whatever the edges do.
    if ((over <= 0.5f && above <= 0.5f) || _bands.y <= 0) return;
    bottom += std::max(over, 0.0f) * SHARE, top += std::max(above, 0.0f) * SHARE;
  }
}

bool Board3D::covers_view() const {
  const Rect slab = _set->extent();
  // Compares the slab's side edges at the middle of its depth only.
  return _eye.pixel_of({slab.left(), 0, 0}).x < 0 && _eye.pixel_of({slab.right(), 0, 0}).x > _eye.pixels().x;
}

void Board3D::_frame() {
  // Before the first layout the size may be next to nothing, and _look() divides by the height.
  const Vec2 view = size().x > 2 && size().y > 2 ? size() : USUAL_VIEW;
  // _look() must come first: the camera and all the parts below read the pose it leaves in _eye.
  _look(view);
  const Table::Pose& pose = _eye.pose();
  Camera3D& camera = _world->camera();
  // The rendered stone and the controls above it match only while this camera repeats the pose of
  // _eye.
  camera.position = pose.position, camera.field_of_view = pose.fov;
  camera.nearest = 2, camera.farthest = 80;
  camera.look_at(pose.target);
  _still->transparent = !covers_view();  // then nothing below it is drawn
  // The picture is rendered in real pixels of the screen, not in units of the interface, and stays
  // at one to one without a stage.
  const Vec2 pixels = view * (Stage::exists() ? Stage::get().pixels_a_unit() : 1);
  _still->set_pixels({std::round(pixels.x), std::round(pixels.y)});

  for (Halo3D* halo : _halos) halo->place();
  for (Fire3D* fire : _fires) fire->place();
  for (LaneTitle3D* title : _titles) title->framed();
  for (const auto& side : _places)
    for (const Place& place : side) {
      place.ink->redraw();
      if (place.card) place.card->framed();
    }
  // Burning cards are no longer in _places, yet still have to follow the camera. A Ref is empty
  // once its card is gone.
  for (const Ref<Card3D>& card : _dying)
    if (card) card->framed();
  if (_hand) _hand->relayout();
}

// ----- Screen and table

std::optional<Board3D::Slot> Board3D::pick(Vec2 pixel) const {
  const std::optional<Vec3> point = _eye.table_point(pixel);
  return point ? Table::slot_at(*layout, *point) : std::nullopt;
}

int Board3D::header_at(Vec2 pixel) const {
  const std::optional<Vec3> point = _eye.table_point(pixel);
  // Slots go before titles, so no pixel counts as both.
  return point && !Table::slot_at(*layout, *point) ? Table::header_at(*layout, *point) : -1;
}

Rect Board3D::screen_rect(Slot slot) const {
  constexpr float RAISED = 0.03f;
  return _eye.bounds(placed_at(slot_point(slot) + Vec3(0, RAISED, 0)), Table::card());
}

std::optional<Vec2> Board3D::face_point(Slot slot, Vec2 pixel) const {
  const Card3D* card = card_at(slot);
  if (!card) return std::nullopt;
  // The ray is cut at the height of the card's face, not at the stone; otherwise a lifted card
  // would be hit beside the spot under the pointer.
  const std::optional<Vec3> point = _eye.table_point(pixel, card->live_lift() + Card3D::FACE_Y);
  if (!point) return std::nullopt;
  const Vec3 from = (*point - slot_point(slot)) / card->live_scale();
  // From the card's center, -0.5 to 0.5, to a share from the top left corner: a quarter of the
  // width right of the center gives 0.75.
  const Vec2 share = Vec2{from.x, from.z} / card->card_size + Vec2{0.5f, 0.5f};
  if (!Rect({}, {1, 1}).contains(share)) return std::nullopt;
  return share * CardFaceRenderer::FACE_SIZE;
}

// ----- Slots

const Board3D::Place* Board3D::_find(Slot slot) const {
  // The one check of a slot's range. Callers outside may pass any slot and get null, an empty text
  // or no effect.
  const bool known = (slot.side == Table::FOE || slot.side == Table::OWN) && layout->holds(slot.slot);
  return known ? &_places[slot.side][slot.slot] : nullptr;
}

Card3D* Board3D::card_at(Slot slot) const {
  const Place* place = _find(slot);
  return place ? place->card : nullptr;
}
Board3D::Mark Board3D::slot_state(Slot slot) const {
  const Place* place = _find(slot);
  return place ? place->mark : Mark::none;
}
std::string Board3D::slot_hint(Slot slot) const {
  const Place* place = _find(slot);
  // dissolve() leaves the hint in place, so the last one given shows again once the card has
  // burned.
  return place && place->kind == SlotSpec::Kind::empty ? place->hint : "";
}
std::string Board3D::slot_key(Slot slot) const {
  const Place* place = _find(slot);
  return place ? place->key : "";
}
Control* Board3D::face_view(Slot slot) const {
  const Place* place = _find(slot);
  return place && place->card ? _faces->face_root(place->key) : nullptr;
}
int Board3D::card_count() const {
  int count = 0;
  for (const auto& side : _places)
    count += static_cast<int>(std::count_if(side.begin(), side.end(), [](const Place& place) { return place.card; }));
  return count;
}

void Board3D::set_slot(Slot slot, const SlotSpec& spec) {
  Place* place = _find(slot);
  if (!place) return;
  // Has to be worked out before place->kind is overwritten: the ink runs around only when the slot
  // turns into an order, not when an order is updated.
  const bool order = spec.kind == SlotSpec::Kind::order, laid = order && place->kind != SlotSpec::Kind::order;
  place->kind = spec.kind;
  if (spec.kind == SlotSpec::Kind::empty) {
    place->hint = spec.hint;
    place->key.clear();
    // The card goes without a show here; dissolve() is the way to burn it.
    if (Card3D* card = std::exchange(place->card, nullptr)) card->free_later();
    return _show_mark(slot);
  }
  const bool fresh = !place->card;
  // An existing card is kept and only gets a new face, so updates don't make it enter again.
  if (fresh) place->card = &_make_card(slot);
  _show_card(slot, *place, spec);
  if (fresh && animated) _enter(*place->card, slot, spec);
  _show_mark(slot);
  if (laid && animated) place->ink->run_around(SLOT_HOVER, 0.3);
}

Card3D& Board3D::_make_card(Slot slot) {
  auto& card = _cards->add<Card3D>(ground(), Table::card());
  card.place().position = slot_point(slot);
  card.framed();
  // First among its siblings means drawn first, below all the others.
  if (slot.side == Table::FOE) card.move_to(0);  // near cards lie over far ones
  // The slot is copied into the callback: the blow starts from this seat, wherever the card itself
  // is at that moment.
  card.impacted.connect(*this, [this, slot](const Card3D::Blow& blow) { strike(slot_point(slot), blow); });
  return card;
}

void Board3D::_show_card(Slot slot, Place& place, const SlotSpec& spec) {
  constexpr float HIDDEN_ALPHA = 0.9f;
  Card3D& card = *place.card;
  if (spec.kind == SlotSpec::Kind::hidden) {
    const Color tint = slot.side == Table::OWN ? OWN_TINT : FOE_TINT;
    // face_view() looks the face up by this key, so it must be the one passed to show_face().
    place.key = CardFaceRenderer::back_key(spec.back_id, "unit", tint);
    card.hide_card();
    card.show_face(*_faces, place.key, CardFaceRenderer::build_back(spec.back_id, tint));
    return card.set_alpha(HIDDEN_ALPHA);
  }
  place.key = CardFaceRenderer::slot_key(spec.face);
  const SlotView::Face face = SlotView::lab_of(spec.face);
  const KitCard* before = card.lab_card();
  // Must be read before show_card() below replaces the card it compares with.
  const bool same = before && before->mark<CardRef>(CardSkins::META_CARD, no_card()) == face.card;
  if (face.card->empty())
    card.hide_card();
  else
    card.show_card({.request = {.card = face.card, .stats = face.stats, .show_cost = false, .look = spec.look},
                    .tint = {1, 1, 1, face.alpha}});
  card.show_face(*_faces, place.key, CardFaceRenderer::build_slot(spec.face), 0, same);  // old notes stay until then
  // Undoes HIDDEN_ALPHA when a hidden order is revealed on the same card.
  card.set_alpha(1);
}

void Board3D::_enter(Card3D& card, Slot slot, const SlotSpec& spec) {
  constexpr double FLIGHT_PACE = 0.9, POP_PACE = 0.45;
  // Nothing in this class resets pop_origin, so it holds for the player's next orders until its
  // owner changes it.
  if (pop_origin && spec.kind == SlotSpec::Kind::order && slot.side == Table::OWN)
    card.fly_from(*pop_origin, FLIGHT_PACE);
  else
    card.pop_in(POP_PACE);
}

void Board3D::dissolve(Slot slot, double pace, std::string_view cause) {
  constexpr Color POISON{0.5f, 1, 0.3f}, EMBERS{1, 0.5f, 0.15f};
  Place* place = _find(slot);
  if (!place || !place->card) return;
  // The slot is free from here on and can take a new card while the old one still burns.
  Card3D& card = *std::exchange(place->card, nullptr);
  place->key.clear(), place->kind = SlotSpec::Kind::empty;
  // After the exchange, so that set_pointer() no longer finds the burning card; the slot's ink
  // falls back to its usual glow.
  if (_hovered == slot) set_pointer(std::nullopt);
  std::erase_if(_dying, [](const Ref<Card3D>& dying) { return !dying; });
  _dying.push_back(card);
  // Connected before the burning starts, so its end can't be missed.
  card.finished.once(*this, [this, &card] {
    std::erase_if(_dying, [&](const Ref<Card3D>& dying) { return dying.get() == &card; });
    card.free_later();
  });
  card.dissolve(pace, cause, static_cast<float>(slot.slot));
  burst(slot, cause == "poison" ? POISON : EMBERS, 26, 1.5f);
  _show_mark(slot);
}

void Board3D::burst(Slot slot, Color color, int amount, float speed) {
  // _sparks is null on low quality, and bursts are then left out.
  if (_sparks) _sparks->burst(slot_point(slot) + Vec3(0, Card3D::THICKNESS + 0.25f, 0), color, amount, speed);
}

// ----- Marks

void Board3D::set_slot_state(Slot slot, Mark mark) {
  Place* place = _find(slot);
  if (!place || std::exchange(place->mark, mark) == mark) return;
  _show_mark(slot);
}

// The ink's color tells the side, a pending order, or a valid target of a drag.
void Board3D::_show_mark(Slot slot, double seconds) {
  constexpr Color ORDER{1, 0.76f, 0.32f};
  constexpr float EMPTY = 0.5f, HELD = 1.15f, POINTED = 1.5f, DIM = 0.25f, COVER = 0.9f;
  // The slot must exist; callers check it first or take it from the layout.
  const Place& place = *_find(slot);
  const bool pointed = _hovered == slot;
  const Color side = slot.side == Table::OWN ? UITheme::PLAYER : UITheme::ENEMY;
  const Color usual = place.kind == SlotSpec::Kind::order && slot.side == Table::OWN ? ORDER : side;
  switch (place.mark) {
    case Mark::valid: place.ink->glow_to(SLOT_VALID, 0.9f, seconds, COVER); break;
    case Mark::hover: place.ink->glow_to(SLOT_HOVER, 1.1f, seconds, COVER); break;
    case Mark::dim: place.ink->glow_to(side, DIM, seconds); break;
    // Only an unmarked slot reacts to the pointer or to holding a card. An own order at rest glows
    // in ORDER at 1.15, and at 1.5 while pointed at.
    case Mark::none: place.ink->glow_to(usual, pointed ? POINTED : place.card ? HELD : EMPTY, seconds); break;
  }
  if (!place.card) return;
  const bool valid = place.mark == Mark::valid, hover = place.mark == Mark::hover;
  // With no mark or a dim one the strength is 0, so the color doesn't matter.
  place.card->set_glow(hover ? SLOT_HOVER : SLOT_VALID, hover ? 1.3f : valid ? 0.9f : 0);
  place.card->set_dimmed(place.mark == Mark::dim);
}

// ----- The pointer

std::optional<Board3D::Slot> Board3D::set_pointer(std::optional<Vec2> pixel) {
  const std::optional<Vec3> point = pixel ? _eye.table_point(*pixel) : std::nullopt;
  const std::optional<Slot> now = point ? Table::slot_at(*layout, *point) : std::nullopt;
  _hover_header(point && !now ? Table::header_at(*layout, *point) : -1);
  if (now != _hovered) {
    // _hovered has to change before the loop, because _show_mark() reads it for both slots.
    const std::optional<Slot> before = std::exchange(_hovered, now);
    for (const std::optional<Slot>& slot : {before, now}) {
      if (!slot) continue;
      if (Card3D* card = card_at(*slot)) card->set_hover(slot == now);
      _show_mark(*slot, slot == now ? 0.12 : 0.2);
    }
  }
  // Runs on every call, not just on a change of slot, so the card follows the pointer. The tilt is
  // 0 at the center and 1 or -1 at the edges.
  if (Card3D* card = now ? card_at(*now) : nullptr) {
    const Vec3 from = *point - slot_point(*now);
    card->set_tilt(Vec2{from.x, from.z} / (Table::CARD / 2));
  }
  return now;
}

void Board3D::_hover_header(int lane) {
  if (lane == _hovered_header) return;
  // A braced list is evaluated from left to right: the exchange yields the old lane, then comes
  // the new one. -1 has no title and is skipped.
  for (const int changed : {std::exchange(_hovered_header, lane), lane})
    if (LaneTitle3D* title = lane_title(changed)) title->set_lit(changed == lane);
}

// ----- Lanes

LaneTitle3D* Board3D::lane_title(int lane) const {
  return lane >= 0 && lane < static_cast<int>(_titles.size()) ? _titles[lane] : nullptr;
}
void Board3D::set_lane_title(int lane, const std::string& text, Color tint) {
  if (LaneTitle3D* title = lane_title(lane)) title->set_title(text, tint);
}
void Board3D::set_lane_rule(int lane, const std::string& text) {
  if (LaneTitle3D* title = lane_title(lane)) title->set_rule(text);
}
void Board3D::set_lane_tint(int lane, Color tint) {
  constexpr float SHARE = 0.35f;
  // The tint's own alpha is dropped before it is mixed with the stone's usual color.
  _set->tint_lane(lane, tint.with_alpha(1).mixed(LANE_TINT, SHARE));
}
void Board3D::focus_lane(int lane) {
  if (lane == _focused_lane) return;
  for (const int changed : {std::exchange(_focused_lane, lane), lane})
    if (LaneTitle3D* title = lane_title(changed)) title->set_focused(changed == lane);
}

// ----- A blow

void Board3D::strike(Vec3 from, const Card3D::Blow& blow) {
  constexpr Color GOLD{1, 0.78f, 0.36f}, RED{1, 0.3f, 0.34f};
  constexpr float MIGHTY = 1, USUAL = 0.6f;
  const Vec3 at = blow.at;
  // `at` is copied because the callback goes on running after this call, when `blow` may be gone.
  // The last light is 0, which turns the leaning shadows off again.
  _blow->strike(from, at, blow.pace, blow.heavy ? MIGHTY : USUAL, [this, at](float light) { light_from(at, light); });
  if (!_sparks || !Fx::flights_on()) return;
  const Vec3 above = at + Vec3(0, 0.3f, 0);
  // A heavy blow asks for 150 sparks in all, a usual one for 60.
  _sparks->burst(above, GOLD, blow.heavy ? 90 : 36, 1.5f);
  _sparks->burst(above, RED, blow.heavy ? 60 : 24, 1.7f);
}

void Board3D::light_from(Vec3 source, float strength) {
  for (const auto& side : _places)
    for (const Place& place : side)
      if (place.card) place.card->light_from(source, strength);
  if (_hand) _hand->light_from(source, strength);
}

}  // namespace qm

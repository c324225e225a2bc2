/*
 * Shows a large card that turns, leans and morphs between an art face and a details face. Input
 * changes the yaw, the pitch and the yaw the card eases toward; update() then eases them, hands
 * the turn to the faces, drives the lean and lastly fits the flat keyword layer to the projected
 * card. Faces are made on demand and may load later, so code that needs the kit card checks for it
 * first. set_full_art() swaps the face pointer at once, and a tween blends the two faces until
 * _finish_morph() leaves the current one visible.
 */
#include "ui/cards/card_art_flip.h"

#include <cmath>

#include "cardkit/card_kit.h"
#include "cardkit/kit_card_view.h"
#include "core/player/cosmetics.h"
#include "scene/stage.h"
#include "ui/cards/card_shape.h"
#include "ui/cards/keyword_layers.h"
#include "ui/cards/module_medallions.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float HALF_TURN = 3.14159265f;
constexpr float FRAME_WIDTH = 3.3f;   // units
constexpr float CLICK_REACH = 1;      // pixels: a press without a longer movement is a click
constexpr double SWAY_EVERY = 0.045;  // seconds: the sway is so slow that it can skip frames
constexpr Vec2 MIDDLE{0.5f, 0.5f};

// Rounds to a multiple of the step: half a turn allows either side of the card, a whole turn just
// the front. A yaw of 2.0 with half a turn goes to 3.14.
float nearest_turn(float angle, float step) { return std::round(angle / step) * step; }
Vec2 clamped(Vec2 value, float low, float high) {
  return {std::clamp(value.x, low, high), std::clamp(value.y, low, high)};
}

}  // namespace

CardArtFlip::CardArtFlip(Vec2 area, Shown shown, const std::string& back, Vec2 card_box)
    : card_size(area), back_id(Cosmetics::sanitize_card_back(back)), _shown(std::move(shown)) {
  name = "CardArtFlip";
  pointer = Pointer::ignore;
  set_layer(LAYER);
  // A card of 300 x 420 gives a control of 348 x 487.2, with the holder centered in it. Without a
  // card_box the holder takes the card's own size.
  const Vec2 padded = card_size * (1 + 2 * MARGIN), box = card_box.x > 0 ? card_box : card_size;
  set_minimum(padded), set_size(padded);
  _holder = &add<Control>();
  _holder->name = "Card";
  _holder->pointer = Pointer::ignore;
  _holder->set_rect({(padded - box) / 2, box});
  _lean = &_holder->add<Control>();
  _lean->name = "KeywordLean";
  _lean->pointer = Pointer::ignore;
  _lean->cover();
  _hit = &add<Control>();
  _hit->name = "Hit";
  _hit->cover();
  _hit->cursor = Cursor::drag;
  _hit->on_input.connect(*this, [this](InputEvent& event) { _press(event); });

  face = &_make_face(_shown.full_art);
  // Comes after the face is set, because _show_keywords() reads it.
  _make_keywords();
  set_alpha(0);
  updates(true);
  listen(early);
}

// ---- Faces ----

CardFaceLab& CardArtFlip::_make_face(bool full_art) {
  // A reference to the member itself, so the assignment below fills _art or _details, and a later
  // call returns the existing face.
  CardFaceLab*& made = full_art ? _art : _details;
  if (made) return *made;
  made = &_holder->add<CardFaceLab>();
  // Whichever face is made first, the art ends up above the details. The morph relies on this: it
  // fades the art out over details that stay opaque.
  made->move_to(full_art && _details ? 1 : 0);  // both faces below the keywords
  made->outline_at_rest = false;
  made->setup(_shown.card, full_art,
              {.sway = 0,  // this class moves it
               .keep_reveal = full_art,
               .look = _shown.look,
               .stats = _shown.stats,
               .module = _shown.module,
               .box = _holder->size()});
  if (full_art) made->set_reveal(CardFaceLab::REVEAL_FULL);
  if (_dress) _dress(*made);
  made->loaded.connect(*this, [this] { _ensure_backs(), _show_keywords(); });
  // If setup() has loaded the face at once, the signal was sent before the connection above, and
  // this call gives the face its back.
  _ensure_backs();
  return *made;
}

void CardArtFlip::each_face(std::function<void(CardFaceLab&)> dress) {
  _dress = std::move(dress);
  for (CardFaceLab* each : {_details, _art})
    if (each) _dress(*each);
}

KitCard* CardArtFlip::lab() const { return face && face->is_loaded() ? face->lab() : nullptr; }

// May be called at any time and as often as needed: a face that is not loaded is passed over until
// a later call, and the mark keeps the back from being loaded twice.
void CardArtFlip::_ensure_backs() {
  constexpr std::string_view DONE = "back_loaded";
  for (CardFaceLab* each : {_details, _art}) {
    if (!each || !each->is_loaded() || each->has_mark(DONE)) continue;
    each->set_mark(DONE, true);
    KitCard& card = *each->lab();
    if (const std::string folder = Cosmetics::lab_back_dir(back_id); !folder.empty()) card.load_back(folder);
    card.thickness = THICKNESS, card.relief = RELIEF, card.smaller = true;
    each->view()->refresh();
  }
}

// A loaded face that is hidden and not in front keeps its old turn, which saves work. During a
// morph both take part, so they lie exactly on each other.
template <class Act>
void CardArtFlip::_each_moving_face(Act act) {
  for (CardFaceLab* each : {_details, _art})
    if (each && each->is_loaded() && (each == face || each->visible() || is_morphing())) act(*each);
}

void CardArtFlip::set_full_art(bool on, bool animated) {
  CardFaceLab* before = face;
  // During a morph a request for the same side passes this test, reaches the same face below and
  // so ends the morph at once.
  if (before->full_art == on && !is_morphing()) return;
  CardFaceLab& wanted = _make_face(on);
  face = &wanted;
  _show_keywords();
  if (_morph) _morph->stop();
  _morph = nullptr;
  // If the old front face is hidden, the last swap still waits for its picture and the wanted face
  // is on screen already, so there is nothing to blend.
  if (before == &wanted || !before->visible() || !animated || !in_tree() || !Fx::tweens_on()) return _finish_morph();
  face->hide();
  _start_morph();
}

void CardArtFlip::_start_morph() {
  if (!face->view()->prepare())  // a web page is still loading its picture, and the other face stays
    return next_frame_call([this] {
      // Another set_full_art() may have started or finished a morph since the last frame; the
      // retry then ends here.
      if (!_morph && !face->visible()) _start_morph();
    });
  if (!Fx::motion_on()) return _finish_morph();
  const float from = face->full_art ? 1 : 0;  // 0: all art, 1: all text
  _morph = make_tween(*this);
  _morph->each(DETAIL_MORPH, from, 1 - from, [this](float roll) { _apply_morph(roll); }).curve(Curve::cubic_out);
  _morph->call([this] { _finish_morph(); });
  // Puts both faces into the starting state now, without waiting for the tween's first step.
  _apply_morph(from);
}

// The height at which the art's reveal ends on the details face: the middle of its art window, so
// a window at 0.1 with height 0.5 gives 0.35. The constant stands in until that face is loaded, or
// if it has no window.
float CardArtFlip::_detail_window() const {
  if (_details && _details->is_loaded())
    if (const ArtWindow window = _details->lab()->art_window(); window.on)
      return std::clamp(window.y + window.h / 2, 0.1f, 1.0f);
  return DETAIL_WINDOW;
}

void CardArtFlip::_apply_morph(float roll) {
  _details->show(), _art->show();
  _details->set_alpha(1);
  _art->set_alpha(1 - std::clamp((roll - DETAIL_FADE_FROM) / (1 - DETAIL_FADE_FROM), 0.0f, 1.0f));
  _art->set_reveal(DETAIL_ROLL_FROM + (_detail_window() - DETAIL_ROLL_FROM) * roll);
  _art->set_shine(std::sin(HALF_TURN * std::clamp(roll / DETAIL_FADE_FROM, 0.0f, 1.0f)) * 0.9f);
}

// Also ends swaps that are not animated, so it resets whatever an interrupted morph may have left:
// visibility, alpha, reveal and shine.
void CardArtFlip::_finish_morph() {
  _morph = nullptr;
  for (CardFaceLab* each : {_details, _art}) {
    if (!each) continue;
    each->set_visible(each == face);
    each->set_alpha(1);
  }
  if (_art) _art->set_reveal(CardFaceLab::REVEAL_FULL), _art->set_shine(0);
  _show_keywords();
}

// ---- Turning ----

void CardArtFlip::_press(InputEvent& event) {
  if (event.type != InputEvent::Type::mouse_button || event.button != MouseButton::left) return;
  event.take();
  // Checked before the morph, so that a drag begun earlier can still end while the faces blend.
  if (!event.pressed) return _let_go(event);
  if (is_morphing()) return;
  _dragging = true, _moved = false, _way = {}, _pressed_for = 0;
  _yaw_target = _yaw;
}

void CardArtFlip::_let_go(const InputEvent& event) {
  if (!_dragging) return;
  if (_moved || event.lost_release()) return release();
  _dragging = false;
  const bool back = showing_back();
  // From the back, a click turns the card to its front and emits nothing. At exactly half a turn
  // the quotient is 0.5, which std::round takes away from zero, so the card goes on to a whole
  // turn instead of back to 0.
  _yaw_target = nearest_turn(_yaw, back ? 2 * HALF_TURN : HALF_TURN);
  if (!back) clicked.emit();
}

void CardArtFlip::_count_press(double dt) {
  constexpr double LONG_PRESS = 0.5, SLOW_FRAME = 0.1;  // a tap that falls into a longer frame is still a tap
  if (!_dragging || _moved || !held.connected()) return;
  // A frame adds at most 0.1 seconds, so a long press takes at least five frames, however slow
  // they are.
  if ((_pressed_for += std::min(dt, SLOW_FRAME)) < LONG_PRESS) return;
  // Clears _dragging first, so _let_go() ignores the button's later release and no click follows.
  release();
  held();
}

// During a drag, the pointer counts anywhere in the window.
void CardArtFlip::early_input(InputEvent& event) {
  if (!_dragging || event.type != InputEvent::Type::motion) return;
  _way += event.relative;  // adds up slow drags, and the trembling of a finger
  // One mouse step of more than a pixel counts as a drag. A finger has to travel beyond the tap
  // slop in sum, so its trembling does not spoil a tap.
  const bool jumps = !event.from_touch && event.relative.length() > CLICK_REACH;
  _moved = _moved || jumps || _way.length() > TouchKit::tap_slop();
  drag_by(event.relative);
  event.take();
}

// The yaw has no limit, and about 262 pixels make half a turn. The pitch stops at its limit, 90
// pixels from level.
void CardArtFlip::drag_by(Vec2 pixels) {
  _yaw += pixels.x * DRAG_YAW;
  _pitch = std::clamp(_pitch - pixels.y * DRAG_PITCH, -MAX_PITCH, MAX_PITCH);
  // Without a pointer drag the target follows, or the card would ease back to its old side. After
  // a drag, release() or _let_go() sets it.
  if (!_dragging) _yaw_target = _yaw;
  _apply_turn();
}

// Compares this frame with the last one, so release() runs once, in the frame where the input
// falls to zero. If a pointer drag has taken over, its own end does that instead.
void CardArtFlip::steer(Vec2 pixels) {
  const bool before = std::exchange(_steered, pixels != Vec2() && !_dragging && !is_morphing());
  if (_steered)
    drag_by(pixels);
  else if (before && !_dragging)
    release();
}

void CardArtFlip::turn_to(Vec2 turn) {
  _yaw = _yaw_target = turn.x, _pitch = turn.y;
  _apply_turn();
}

void CardArtFlip::release() {
  _dragging = false;
  _yaw_target = nearest_turn(_yaw, HALF_TURN);
}

void CardArtFlip::settle_now() {
  if (_dragging) release();
  _yaw = _yaw_target, _pitch = 0;
  _apply_turn();
}

bool CardArtFlip::showing_back() const { return std::cos(_yaw) < 0; }
bool CardArtFlip::is_resting() const { return !is_dragging() && _yaw == _yaw_target && _pitch == 0; }
// Falls to 0 well before the card is edge-on, and stays 0 on the back, where the cosine is
// negative. At yaw 0.3 without pitch the cosine is 0.955, which gives about 0.7.
float CardArtFlip::_facing() const {
  constexpr float GONE = 0.85f;
  return std::clamp((std::cos(_yaw) * std::cos(_pitch) - GONE) / (1 - GONE), 0.0f, 1.0f);
}
float CardArtFlip::front_facing() const { return _facing() * tint.a; }

void CardArtFlip::_apply_turn() {
  _each_moving_face([this](CardFaceLab& each) {
    each.lab()->set_turn(_yaw, _pitch);
    each.medallions().set_alpha(_facing());
  });
  if (_keywords) _keywords->set_alpha(_facing());
}

// ---- Leaning ----

std::optional<CardArtFlip::Lean> CardArtFlip::pointer_tilt() const {
  if (!pointer_override && !Stage::exists()) return std::nullopt;
  const Vec2 at = pointer_override ? *pointer_override : Stage::get().pointer();
  const Rect area = tilt_area ? tilt_area->global_rect() : Rect({}, Stage::get().size()), card = _holder->global_rect();
  if (!area.contains(at)) return std::nullopt;
  // A size of at least 1 keeps the divisions below valid for a card that has no extent yet.
  const Vec2 offset = at - card.center(), size{std::max(card.size.x, 1.0f), std::max(card.size.y, 1.0f)};
  // Both axes of the lean are divided by half the area's height, so a pixel counts the same in
  // either direction. The light is in shares of the card: 0.5 at its center, 1 with the pointer on
  // its right edge, and it may run one card size beyond the edges.
  return Lean{clamped(offset / std::max(area.size.y / 2, 1.0f), -1, 1),
              clamped(MIDDLE + offset / size, LIGHT_REACH.x, LIGHT_REACH.y)};
}

void CardArtFlip::_apply_lean(double dt) {
  if (!lab()) return;
  Lean lean{{}, MIDDLE};
  _time += dt, _since_sway += dt;
  if (is_dragging()) {
    lean.light += Vec2{std::sin(_yaw), -std::sin(_pitch)} * DRAG_LIGHT;
  } else if (const auto pointed = hover_tilt ? pointer_tilt() : std::nullopt) {
    lean = *pointed;
  } else if (hover_tilt) {
    // Returns without clearing _since_sway, so the skipped time adds up and is passed on whole. At
    // 60 frames a second every third frame drives the sway, with 0.05 seconds. A card that is
    // still turning is driven in every frame.
    if (is_resting() && _since_sway < SWAY_EVERY) return;
    const float t = static_cast<float>(_time);
    lean.target = Vec2{std::sin(0.9f * t), std::cos(0.7f * t)} * CardFaceLab::SWAY;
    lean.light += lean.target * 0.5f;
  }
  // Seen from behind, left and right are swapped on the card, so a light at 0.2 has to be given as
  // 0.8.
  if (showing_back()) lean.light.x = 1 - lean.light.x;  // the lamp stays where it is
  _last_drive = lean;
  const double passed = std::exchange(_since_sway, 0);
  _each_moving_face([&](CardFaceLab& each) { each.drive_tilt(lean.target, passed, false, lean.light); });
}

// ---- Every frame ----

void CardArtFlip::entered() { _ensure_backs(); }

void CardArtFlip::update(double dt) {
  constexpr int SHOWN_IN = 3;
  constexpr float THERE = 0.0005f;
  _ensure_backs();
  // The constructor made the card transparent; the comparison with the exact count shows it and
  // sends the signal in that one frame.
  if (++_frames == SHOWN_IN) set_alpha(1), ready_to_show.emit();
  _count_press(dt);
  if (!is_dragging()) {
    // Exponential easing, so the pace does not depend on the frame rate: two frames of half the
    // length come to the same place as one. At 60 frames a second a frame closes about 18% of the
    // gap.
    const float rate = 1 - std::exp(-EASE_RATE * static_cast<float>(dt));
    _yaw += (_yaw_target - _yaw) * rate, _pitch -= _pitch * rate;
    // Easing alone comes close but need not arrive, and is_resting() compares for equality.
    if (std::abs(_yaw_target - _yaw) < THERE) _yaw = _yaw_target;
    if (std::abs(_pitch) < THERE) _pitch = 0;
  }
  _apply_turn();
  _apply_lean(dt);
  lay_keywords();
}

// ---- Positions on the turned card ----

Polygon CardArtFlip::element_quad(std::string_view element) const {
  return lab() ? face->element_quad(element) : Polygon();
}

void CardArtFlip::_make_keywords() {
  // A card without keywords has no layer: _keywords stays null, and the methods that use it check
  // for that.
  if (KeywordLayers::of_card(_shown.card, false).empty()) return;
  _keywords = &static_cast<KeywordLayer&>(_lean->adopt(KeywordLayers::make()));
  _keywords->cover();
  _keywords->frame_width = FRAME_WIDTH;
  _keywords->on_resized.connect(*this, [this] { _show_keywords(); });
  _outline = CardKit::outline(CardShape::style_of_card(_shown.card, _shown.look));
  _show_keywords();
}

void CardArtFlip::_show_keywords() {
  if (!_keywords) return;
  _keywords->set_looks(KeywordLayers::of_card(_shown.card, !face->full_art));
  KeywordLayers::fit(*_keywords, _shown.card, face, _shown.look);
}

// The keyword layer is flat. It is stretched to bring its corners as close as possible to those of the turned card,
// then slanted and moved so that the column of badges is exactly in place.
void CardArtFlip::lay_keywords() {
  KitCard* card = lab();
  if (!_keywords || !card || !card->in_tree()) return;
  constexpr Vec2 CORNERS[] = {{-1, 1}, {1, 1}, {-1, -1}, {1, -1}};
  const Vec2 size = _holder->size();
  Vec2 rest[4], seen[4], rest_middle, seen_middle;
  for (int i = 0; i < 4; ++i) {
    const Vec2 corner = CORNERS[i] * CardGeometry::POINTS / 2;
    rest[i] = CardGeometry::point_to_box(corner, size), seen[i] = face->project_unit(corner);
    rest_middle += rest[i] / 4, seen_middle += seen[i] / 4;
  }
  float along = 0;
  Transform2D fit{{}, {}, {}};
  // A least squares fit of the seen corners against their flat x. With corners 150 to either side
  // of the middle that are now seen at 120, the sums are 72000 and 90000, so the x axis shrinks to
  // 0.8.
  for (int i = 0; i < 4; ++i) {
    const float from = rest[i].x - rest_middle.x;
    along += from * from, fit.axis_x += (seen[i] - seen_middle) * from;
  }
  // A holder with almost no width gives no usable fit, and the division below would fail.
  if (along < 1) return;
  constexpr int LOWER = 2;  // a badge in the middle of the column
  const Vec2 mark = _keywords->badge_middle(0), lower = _keywords->badge_middle(LOWER);
  const auto on_card = [&](Vec2 place) { return face->project_unit(CardGeometry::box_to_point(place, size)); };
  fit.axis_x = fit.axis_x / along;
  // Taken from two badges and not from the corners, so both land exactly on the card. The two must
  // differ in height.
  fit.axis_y = (on_card(lower) - on_card(mark)) / (lower.y - mark.y);
  // Moves the layer so that the first badge maps to its own projected place.
  fit.origin = on_card(mark) - fit.turn(mark);
  // An unchanged fit also spares the outline, which is rebuilt for a new matrix.
  if (fit == _lean->display().matrix) return;
  _lean->display().matrix = fit;

  Polygon outline;
  const Transform2D back = fit.inverse();
  // Projected onto the turned card and then taken back through the inverse, so that the layer's
  // own matrix puts the outline on the card's true edge and not on the approximate one.
  for (Vec2 point : _outline) outline.push_back(back * face->project_unit(point));
  if (!outline.empty()) _keywords->set_outline(std::move(outline));
}

}  // namespace qm

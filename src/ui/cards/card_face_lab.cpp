/*
 * Draws one card face through a KitCardView and spreads the costly loading over frames. setup
 * builds the children; then entered loads the skin at once or leaves it to update, where
 * _check_turn asks a time budget shared by all faces. Visibility, hover, pause and an outside tilt
 * together decide whether the view processes its own motion. Once loaded, points of the flat card
 * are mapped through the view's current turn, which the ring uses to stay on the edge of the
 * leaning card.
 */
#include "ui/cards/card_face_lab.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <set>

#include "base/clock.h"
#include "base/log.h"
#include "cardkit/card_kit.h"
#include "cardkit/kit_card_view.h"
#include "core/player/match_config.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/module_medallions.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/modal_motion.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr double OPENING_BUDGET_MS = 30;  // a frame, while a list has just been opened

// The time that all faces together may spend on loading in one frame
struct Budget {
  // Matches no real frame, so the first _may_load starts a fresh budget.
  uint64_t frame = ~0ull;
  double used_ms = 0;
  // Unsigned subtraction wraps around here: in frame 5 the distance to this start value is 6, so
  // nearby faces are not held back before any visible face has waited.
  uint64_t seen_waited = ~0ull;  // the last frame in which a visible face had to wait
} budget;

uint64_t frame_now() { return Stage::exists() ? Stage::get().frame_number() : 0; }

// Faces that were shown before
std::set<std::pair<CardRef, bool>>& known_faces() {
  // The layout is part of the key because the same card can be shown in either one. An entry only
  // says that asking for a cached picture is worthwhile; _is_cached still checks it.
  static std::set<std::pair<CardRef, bool>> cards_and_layouts;
  return cards_and_layouts;
}

void spend_since(double start) {
  // Time counts only if _may_load has already opened the budget for this frame; a load from
  // entered that comes earlier in the frame is not charged.
  if (budget.frame == frame_now()) budget.used_ms += (steady_seconds() - start) * 1000;
}

}  // namespace

// ---- Shared geometry and colors ----

Vec2 CardFaceLab::module_center(bool permanent) { return permanent ? Vec2{89.6f, 18} : Vec2{89.6f, 38.2f}; }
Color CardFaceLab::tone_color(std::string_view tone) {
  return tone == "up" ? NUMBER_BUFF : tone == "down" || tone == "damaged" ? NUMBER_NERF : Color(1, 1, 1);
}
MaterialRef CardFaceLab::premultiplied() {
  static const MaterialRef shared = Fx::material("premultiplied");
  return shared;
}

// ---- The ring around a card: only the part outside the silhouette shows ----

class CardFaceLab::Ring : public Control {
 public:
  explicit Ring(CardFaceLab& face) : _face(face) {
    pointer = Pointer::ignore;
    cover();
  }
  void forget() { _key.reset(), redraw(); }

  void track() {
    if (!_face._options.draw_card || !_face._loaded || !(_face._outline_hot || _face.outline_at_rest)) return;
    const Vec3 key = _face.tilt_key();
    // The edge is mapped again only while the view moves by itself and has turned far enough.
    // After forget there is no key, so the next call maps it in any case.
    if (_key && (!_face._view->processing() || !key_changed(*_key, key))) return;
    if (_face.project_outline(_edge)) _key = key, redraw();
  }

  void draw(Canvas& canvas) override {
    if (!_face._options.draw_card || !(_face._outline_hot || _face.outline_at_rest)) return;
    Polygon edge = _edge;
    // Until an edge has been mapped, the flat silhouette stands in, closed by repeating its first
    // point.
    if (!_key || edge.size() < 4) {
      edge = _face.outline_polygon();
      if (edge.size() < 3) return;
      edge.push_back(edge.front());
    }
    // A width of 0.6 gives a line of 2.4 pixels, or 8.4 when hot. The card covers the inner half.
    const float width = _face._outline_width * 4;
    if (_face._outline_hot)
      canvas.polyline(edge, _face._outline_color.lightened(0.45f), width + 6);
    else
      canvas.polyline(edge, _face._outline_color, width);
  }

 private:
  CardFaceLab& _face;
  Polygon _edge;
  std::optional<Vec3> _key;  // the card's turn when the edge was mapped
};

// ---- Building ----

CardFaceLab::CardFaceLab() {
  pointer = Pointer::ignore;
  cover();
}
CardFaceLab::~CardFaceLab() = default;

FaceRequest CardFaceLab::_request() const {
  return {def, _options.stats, _cost, _options.show_mana, _options.look, _options.variant};
}
KitCard* CardFaceLab::lab() const { return _view ? &_view->card() : nullptr; }

CardFaceLab& CardFaceLab::setup(CardRef card, bool as_full_art, const Options& options) {
  def = card, full_art = as_full_art, _options = options;
  set_minimum(options.box);
  content = CardSkins::content_for(_request());
  // The ring is made before the view, because _load uses it without a check and the card has to
  // lie over it.
  _ring = &add<Ring>(*this);
  on_visibility_changed.connect(*this, [this] { _settle(); });
  if (options.draw_card && options.defer_load)
    _waiting = add<WaitingCard>(UITheme::faction_color(text_of(card->faction)));
  if (options.draw_card) _make_view();
  _medallions = &add<ModuleMedallions>();
  _medallions->name = "Medallions";
  _medallions->show_modules(options.module, ModuleState::active, nullptr, ModuleState::active);
  updates(options.draw_card);
  // entered does nothing while there is no view, so a face that was put into the tree before setup
  // has to run it again here.
  if (in_tree()) entered();
  return *this;
}

// Before the layout has given the face a size, the box from the options is used.
Vec2 CardFaceLab::_face_box() const { return size().x > 1 ? size() : _options.box; }

void CardFaceLab::_make_view() {
  auto& view = add<KitCardView>();
  _view = view;
  view.name = "Lab";
  view.interactive = true;
  view.idle_sway = _options.sway > 0 && Fx::motion_on(), view.sway_amount = _options.sway;
  view.set_fit_margin(1 + 2 * MARGIN);
  view.set_canvas_material(premultiplied());
  view.set_live(_options.live);
  // A waiting face renders at a fraction of its size; _load sets this back to 1.
  if (_options.defer_load) view.set_render_shrink(WAITING_SHRINK);
  resized();
}

void CardFaceLab::resized() {
  if (!_view) return;
  const bool low = MatchConfig::saved_quality() == "low", touch_list = _options.defer_load && TouchKit::is_touch();
  const float scale = low ? RESOLUTION_LOW : touch_list ? RESOLUTION_TOUCH_LIST : RESOLUTION;
  const Vec2 box = _face_box();
  // The view is larger than the box by the margin on each side. With a margin of 0.1, a box 100
  // wide and scale 2, it starts at -10 and is 240 wide, shown as 120, so it ends at 110.
  _view->set_rect({box * -MARGIN, box * (1 + 2 * MARGIN) * scale});
  _view->set_scale({1 / scale, 1 / scale});
  if (_ring) _ring->forget();
}

// ---- Loading ----

void CardFaceLab::entered() {
  _entered_frame = frame_now();
  if (!_view) return;
  if (!_load_done && !_options.load_later && (!_options.defer_load || _is_cached())) _load();
  _settle();
}

// A face whose picture is still cached skips the queue.
bool CardFaceLab::_is_cached() {
  if (!known_faces().contains({def, full_art})) return false;
  CardSkins::setup(*lab(), _request(), layout_name());
  // This also has an effect: on success the skin is already set up, and _load then only asks
  // whether it is there instead of setting it up again.
  return _load_begun = lab()->is_cached();
}

void CardFaceLab::load_now() {
  if (_options.load_later && !_load_done && _view && in_tree()) _load();
}

void CardFaceLab::_load() {
  const double start = steady_seconds();
  // Set before the outcome is known, so a face that finds no skin does not try again each frame.
  // _loaded tells whether it worked.
  _load_done = true;
  _view->set_render_shrink(1);
  _loaded = _load_begun ? lab()->has_skin() : CardSkins::setup(*lab(), _request(), layout_name());
  if (_loaded) {
    lab()->thickness = THICKNESS;
    _outline = CardKit::outline(lab()->frame_style());
    if (frame_now() > _entered_frame && shown() && !_paused)
      _view->prepare();  // its size is known by now, and there is time for it here
  } else {
    QM_WARN("CardFaceLab: no skin could be loaded for " + (def->name.empty() ? "?" : def->name));
  }
  _ring->forget();
  if (_loaded) known_faces().insert({def, full_art}), loaded.emit();
  spend_since(start);
}

bool CardFaceLab::_may_load(double budget_ms) const {
  if (budget.frame != frame_now()) budget.frame = frame_now(), budget.used_ms = 0;
  // Checked before the work, not during it: with 3.9 of 4 ms used a step may still start and run
  // over the limit.
  return budget.used_ms < budget_ms;
}

void CardFaceLab::_check_turn() {
  if (_load_done) return;
  if (_options.load_later) {
    if (frame_now() > _entered_frame && _may_load(LOAD_BUDGET_MS)) _load();
    return;
  }
  if (!_options.defer_load) return;
  const bool seen = _on_screen();  // faces near the screen wait until all visible ones are loaded
  if (seen) budget.seen_waited = frame_now();
  // One frame of distance still counts as waiting, since a nearby face may be updated before the
  // visible one in the same frame. If a visible face last waited in frame 10, nearby ones start in
  // frame 12.
  if (!seen && (frame_now() - budget.seen_waited <= 1 || !_on_screen(NEAR))) return;
  // A list that shows its beginning has just been opened: nothing moves that could stutter, and the player waits for
  // its first cards.
  const Scroll* list = seen ? ancestor<Scroll>() : nullptr;
  const bool opens = list && list->scroll() == Vec2();
  // While a dialog fades in, nobody sees its cards yet, but its panel moves. Its first frame has enough to do.
  const Modal* dialog = opens ? ancestor<Modal>() : nullptr;
  const bool fades = dialog && ModalMotion::is_animating(*dialog);
  // A face that entered in frame 10 does nothing in frames 10 and 11 and may begin in frame 12.
  if (fades && frame_now() <= _entered_frame + 1) return;
  if (!_may_load(fades ? LOAD_BUDGET_MS : opens ? OPENING_BUDGET_MS : LIST_BUDGET_MS)) return;
  // A face takes several turns, to keep the frame rate: first its pictures are loaded, then it is composed.
  const double start = steady_seconds();
  // The exchange is true only on the first turn. Even if the pictures are ready then, _load waits
  // for a later turn, so the two costs do not fall into one frame.
  const bool begins = !std::exchange(_load_begun, true);
  if (begins) CardSkins::setup(*lab(), _request(), layout_name());
  const bool read = _view->prepare_pictures(opens ? Texture::Pace::at_once : Texture::Pace::in_steps);
  spend_since(start);
  if (read && !begins) _load();
}

// ---- Every frame ----

void CardFaceLab::update(double dt) {
  if (!_view) return updates(false);
  if (_waiting && _load_done && !_view->is_blank()) _waiting->free_later();
  if (_paused) return _hold_paused();
  _check_turn();
  if (_options.follows) _follow(dt);
  _ring->track();
  // Adding the number of the face spreads the checks over frames: number 3 is checked in frames 5,
  // 13 and 21.
  if ((frame_now() + number()) % ON_SCREEN_EVERY == 0) _apply_on_screen(_on_screen());
}

bool CardFaceLab::_on_screen(float reach) const {
  if (!_view || !shown()) return false;
  const auto* stage = ancestor<Viewport>();
  // The face may sit inside a nested viewport, so the size is taken from the root.
  const Vec2 screen = stage ? stage->root().size() : Stage::exists() ? Stage::get().size() : Vec2();
  // With a reach of 0.5 and a screen 1000 high, the area starts at -500 and is 2000 high, half a
  // screen more on either side.
  return _view->global_rect().overlaps({{0, -reach * screen.y}, {screen.x, (1 + 2 * reach) * screen.y}});
}

void CardFaceLab::_apply_on_screen(bool on) {
  // A hovered face stays active even off the screen, but pause wins over both. While the tilt is
  // driven from outside, the view must not move the card as well.
  _active = (on || _hovered) && !_paused;
  _view->process(_active && !_driven);
}
void CardFaceLab::_hold_paused() {
  _view->set_updates(KitCardView::Updates::never);
  _active = false;
  _view->process(false);
}

void CardFaceLab::_settle() {
  if (!_view || !shown()) return;
  if (_paused) return _hold_paused();
  // Taken to be on the screen for now, so that it starts without delay; the regular check in
  // update corrects this.
  _apply_on_screen(true);
  _view->set_live(_options.live);
  if (!_hovered) _view->refresh();
}

void CardFaceLab::set_paused(bool on) {
  if (_paused == on) return;
  _paused = on;
  if (!_view) return;
  if (on) return _hold_paused();
  _view->set_updates(KitCardView::Updates::always);  // even if it is hidden: it may be shown later
  _settle();
  _apply_on_screen(_on_screen());
}

void CardFaceLab::set_hovered(bool on) {
  _hovered = on;
  if (!_view) return;
  if (on) _apply_on_screen(true);
  (on ? _view->on_entered : _view->on_exited).emit();
}

// ---- What it shows ----

void CardFaceLab::_push_content() {
  content = CardSkins::content_for(_request());
  // Before a skin is there, only the stored values change. _load builds its request from them, so
  // a cost set early is not lost.
  if (!lab() || !lab()->has_skin()) return;
  lab()->set_layout(layout_name());  // the window may have become a phone's
  lab()->set_card_content(content);
}
void CardFaceLab::show_cost(int cost) { _cost = cost, _push_content(); }
void CardFaceLab::update_stats(const ShownStats& stats) { _options.stats = stats, _push_content(); }
void CardFaceLab::show_modules(CardRef permanent, ModuleState permanent_state, CardRef tactical,
                               ModuleState tactical_state) {
  _medallions->show_modules(permanent, permanent_state, tactical, tactical_state);
}

void CardFaceLab::flash(Color color, double seconds) {
  if (!_loaded || !in_tree()) return;
  constexpr float STRENGTH = 0.9f;
  KitCard* card = lab();
  card->set_feedback(std::nullopt, STRENGTH, color);
  tween(*card)
      .each(seconds, STRENGTH, 0, [card, color](float strength) { card->set_feedback(std::nullopt, strength, color); })
      .curve(Curve::quad_out);
}

void CardFaceLab::set_reveal(float bottom) {
  _reveal = bottom;
  if (!_view) return;
  const bool whole = bottom >= REVEAL_FULL;
  if (whole && !_options.keep_reveal) return _view->set_canvas_material(premultiplied());
  // Each face has its own material for the cut, because its values are changed here; the
  // premultiplied one is shared.
  if (!_reveal_material) _reveal_material = Fx::material("reveal");
  // Turns box heights into a share of the view, which begins one margin higher. With a margin of
  // 0.1, a bottom of 0.5 gives 0.6 / 1.2 = 0.5. The value 2 lies beyond the lower end, so nothing
  // is cut.
  _reveal_material->set("edge", whole ? 2.0f : (MARGIN + bottom) / (1 + 2 * MARGIN));
  _reveal_material->set("feather", REVEAL_FEATHER / (1 + 2 * MARGIN));
  _view->set_canvas_material(_reveal_material);
}
void CardFaceLab::set_shine(float amount) {
  // Has no effect until set_reveal has made the material.
  if (!_reveal_material) return;
  _reveal_material->set("shine", amount);
  if (_view) _view->set_canvas_material(_view->canvas_material());
}

Transform2D CardFaceLab::print(Canvas& canvas) const {
  if (_loaded) lab()->print(canvas);
  const Rect card = CardGeometry::card_in_box(_face_box());
  const float unit = card.size.x / UNITS.x;
  // The printed units include the margin, so the origin moves up and left by it and the card
  // itself lands on its rectangle.
  return {{unit, 0}, {0, unit}, card.position - UNITS * (MARGIN * unit)};
}

std::vector<Rect> CardFaceLab::effect_zones() const { return _loaded ? lab()->effect_zones() : std::vector<Rect>(); }

// ---- Leaning ----

void CardFaceLab::drive_tilt(Vec2 target, double dt, bool exact, std::optional<Vec2> light) {
  if (!_loaded) return;
  // The first call takes the card away from the view's own motion, and release_tilt gives it back.
  // Without that call the view would stay still.
  if (!std::exchange(_driven, true)) _view->process(false);
  lab()->tilt({std::clamp(target.x, -1.0f, 1.0f), std::clamp(target.y, -1.0f, 1.0f)}, exact ? KitCard::SNAP : dt,
              light);
}
void CardFaceLab::release_tilt() {
  // Returns to _active rather than to true, so a face that is off the screen or paused stays at
  // rest.
  if (std::exchange(_driven, false)) _view->process(_active);
}

void CardFaceLab::_follow(double dt) {
  const Control& source = *_options.follows;
  const Vec2 spot = source.to_global(source.pivot());
  // The first frame and a jump count as standing still, so a card put elsewhere does not swing
  // wildly. A way of 10 pixels in 0.02 seconds gives a speed of 500.
  const bool moved = _last_spot && dt > 0 && (spot - *_last_spot).length() < MOTION_JUMP;
  const Vec2 velocity = moved ? (spot - *_last_spot) / static_cast<float>(dt) : Vec2();
  _last_spot = spot;
  if (Fx::motion_on())
    swing.step(velocity, dt);
  else
    swing.reset();
  if (_loaded && !swing.is_settled()) {
    _swinging = true;
    // _swinging marks a tilt that came from the swing, so the release below does not end one that
    // a host drives while the swing is at rest.
    drive_tilt(swing.tilt, dt, true);
  } else if (std::exchange(_swinging, false)) {
    release_tilt();
  }
}

// ---- From the flat face to the leaning card ----

Polygon CardFaceLab::outline_polygon() const {
  return CardFrame::silhouette(_face_box(), _loaded ? lab()->frame_style() : Json::object());
}

bool CardFaceLab::project_outline(Polygon& into) const {
  if (!_loaded || !lab()->in_tree() || _outline.empty()) return false;
  // One place more than the outline has, for the repeated first point: 5 corners give 6 points. On
  // failure the polygon is left as it was.
  into.resize(_outline.size() + 1);
  for (size_t i = 0; i < _outline.size(); ++i) into[i] = project_unit(_outline[i]);
  into.back() = into.front();
  return true;
}
Polygon CardFaceLab::tilted_outline() const {
  Polygon outline;
  return project_outline(outline) ? outline : Polygon();
}

Vec2 CardFaceLab::project_unit(Vec2 point) const {
  if (!_loaded || !lab()->in_tree()) return {NOWHERE, NOWHERE};
  // Half the thickness puts the point on the front surface instead of the middle of the card, so
  // marks do not drift from the face as it leans.
  const Vec3 place(lab()->shown_transform() * glm::vec4(point.x, point.y, lab()->thickness / 2, 1));
  // Goes from the view's pixels to those of the face: 300 at scale 0.5 in a view that starts at
  // -10 gives 140.
  return _view->position() + _view->project(place) * _view->scale();
}

Polygon CardFaceLab::project_flat(Polygon points) const {
  if (!_loaded || !lab()->in_tree()) return points;
  for (Vec2& point : points) point = project_unit(CardGeometry::box_to_point(point, _face_box()));
  return points;
}

Polygon CardFaceLab::element_quad(std::string_view element) const {
  const int index = _loaded ? lab()->element(element) : -1;
  if (index < 0) return {};
  Polygon quad;
  // Each corner goes from a share of the card to the flat box, then onto the leaning card, then to
  // the stage.
  for (Vec2 share : lab()->element_corners(index))
    quad.push_back(CardGeometry::point_to_box(CardGeometry::share_to_point(share), _face_box()));
  quad = project_flat(std::move(quad));
  for (Vec2& point : quad) point = to_global(point);
  return quad;
}

Transform2D CardFaceLab::tilt_transform() const {
  const Vec2 origin = project_unit({0, 0});
  if (origin.x >= NOWHERE) return {};
  const Vec2 box = _face_box();
  const float pixels = CardGeometry::pixels_a_point(box);
  // Card points count upward and pixels downward, hence the reversed order in the second axis.
  // Dividing by the pixels in a point gives the lean for each pixel of the box.
  Transform2D lean{(project_unit({1, 0}) - origin) / pixels, (origin - project_unit({0, 1})) / pixels, {}};
  // Makes the middle of the box land on the projected centre of the card. An upright card centred
  // at (100, 150) in a box of 200 by 300 gets the origin (0, 0).
  lean.origin = origin - lean.axis_x * (box.x / 2) - lean.axis_y * (box.y / 2);
  return lean;
}

Vec3 CardFaceLab::tilt_key() const { return _loaded ? lab()->rotation : Vec3(NOWHERE); }
bool CardFaceLab::key_changed(Vec3 before, Vec3 now) {
  // A key without a loaded card counts as changed, so callers map again as soon as there is
  // something to map.
  return now.x >= NOWHERE || before.x >= NOWHERE || glm::length(now - before) >= RING_EPSILON;
}

void CardFaceLab::set_outline(Color color, float width, bool hot) {
  _outline_color = color, _outline_width = width, _outline_hot = hot;
  if (_ring) _ring->redraw();
}

// ---- The placeholder ----

WaitingCard::WaitingCard(Color tint_color) : _tint(tint_color) {
  name = "Waiting";
  pointer = Pointer::ignore;
  cover();
}

void WaitingCard::draw(Canvas& canvas) {
  // The corners are shares of the size: in a placeholder of 200 by 300, (0.97, 0.15) becomes (194,
  // 45).
  Polygon shape = {{0.5f, 0}, {0.97f, 0.15f}, {0.97f, 0.85f}, {0.5f, 1}, {0.03f, 0.85f}, {0.03f, 0.15f}};
  for (Vec2& point : shape) point = point * size();
  canvas.polygon(shape, {0.09f, 0.1f, 0.17f, 0.92f});
  canvas.polyline(shape, _tint.with_alpha(0.55f), 2, true);
  const float half = size().x * 0.1f;
  const Vec2 middle = size() / 2;
  canvas.polygon({middle - Vec2{0, half}, middle + Vec2{half, 0}, middle + Vec2{0, half}, middle - Vec2{half, 0}},
                 _tint.with_alpha(0.3f));
}

}  // namespace qm

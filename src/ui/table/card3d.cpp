/*
 * Draws one card from three sources that must stay in step: live card views in a chain of nodes
 * (place, pivot, moment, holder), an overlay projected through the eye, and shadow and glow layers
 * that hang under the ground's nodes. Place, pivot and moment are moved separately, and refresh()
 * redraws what depends on them. lab_card() is the switch between the two looks: with a card shown,
 * tilt, flash and burning go to the card itself; without one, the overlay draws a back and leans
 * with the pivot. Fades from several sources are kept as separate factors and multiplied into one
 * tint.
 */
#include "ui/table/card3d.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

#include "base/log.h"
#include "cardkit/card_kit.h"
#include "cardkit/kit_card_view.h"
#include "core/i18n.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_view.h"
#include "ui/table/quality3d.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

// The pictures of shadow and light are made for a card of this width.
constexpr float PICTURED_WIDTH = 0.93f;
// Size of the quad for shadow and glow around a card of the pictured width; other cards scale it.
// A card 0.93 wide gets 1.6 by 2 units.
constexpr Vec2 AROUND_CARD{1.6f, 2};

TextureRef table_picture(const char* name) { return Texture::load(std::string("assets/ui/table/") + name + ".webp"); }

// The layer covers its parent, so what is drawn in it can use the pixels that the eye returns, and
// it lets the pointer through.
Control& add_layer(Node& above, std::function<void(Canvas&)> draw) {
  auto& layer = above.add<Control>();
  layer.pointer = Pointer::ignore;
  layer.cover();
  layer.on_draw.connect(std::move(draw));
  return layer;
}

}  // namespace

Color Card3D::burn_color(std::string_view cause) {
  if (cause == "poison") return {0.5f, 1, 0.3f};
  if (cause == "burn") return {1, 0.3f, 0.1f};
  return BURN_DEFAULT;
}

// Overlay and nodes are children of this card, but shadow and glow go under the ground's nodes, so
// that they lie below all cards. The glow starts hidden and is shown by set_glow() alone.
Card3D::Card3D(const Ground& ground, Vec2 size, const Rect& face_rect)
    : card_size(size), _eye(ground.eye), _face_rect(face_rect) {
  pointer = Pointer::ignore;
  cover();
  _place = &add<Node3D>();
  _pivot = &_place->add<Node3D>();
  _moment = &_pivot->add<Node3D>();
  _moment->name = "Moment";
  _holder = &_moment->add<Node3D>();
  _holder->position.y = THICKNESS / 2;
  _holder->rotation.x = -glm::half_pi<float>();  // face up
  // From here down the units are points of the card. _add_view() divides the thickness by the same
  // scale, so it comes out as THICKNESS on the table.
  _holder->scale = Vec3(_kit_scale());
  _overlay = &add_layer(*this, [this](Canvas& canvas) { _draw_overlay(canvas); });
  _shadow = add_layer(ground.shadows, [this](Canvas& canvas) { _draw_shadow(canvas); });
  _glow = add_layer(ground.glows, [this](Canvas& canvas) { _draw_glow(canvas); });
  _glow->blend = Blend::add;
  _shadow->set_visible(Quality3D::profile().shadows);
  _glow->hide();
}

Card3D::~Card3D() {
  // These two are not children of the card, so they would stay on the table after it.
  for (const Ref<Control>& layer : {_shadow, _glow})
    if (layer) layer->free_later();
}

// Catches up on a show_card() that came while the card was outside the tree.
void Card3D::entered() {
  if (_shown) _sync_card();
}

// The picture goes back to the renderer. entered() does not fetch it again: the owner has to call
// show_face() anew.
void Card3D::left() { _drop_face(); }

void Card3D::refresh() {
  _overlay->redraw();
  if (_shadow) _shadow->redraw();
  if (_glow) _glow->redraw();
  if (_view) _view->refresh();
  if (_veil && _veil->visible()) _veil->refresh();
}

float Card3D::_kit_scale() const {
  const Vec2 room = card_size * CardFaceRenderer::QM_INSET;
  return std::min(room.x / KitCard::width(), room.y / KitCard::height());
}

// ----- What lies on it

void Card3D::show_face(CardFaceRenderer& faces, const std::string& key, CardFaceRenderer::Builder build, int priority,
                       bool keep_old) {
  // The same key from the same renderer changes nothing, so alpha and dimming also stay as they
  // are.
  if (_faces.get() == &faces && _face_key == key) return;
  // Read before _drop_face(), which clears both the picture and the flag.
  const TextureRef old = keep_old && _face_shown ? _face : nullptr;
  _drop_face();
  _faces = faces, _face_key = key;
  _face = faces.acquire(key, std::move(build), priority);
  _face_shown = true;
  // A null picture is not waited for: _face_shown stays true and the overlay draws the plain back.
  // A pending one stays unseen until _face_ready(), unless an old picture can stand in; then the
  // new one waits in _next_face.
  if (_face && faces.is_pending(key)) {
    _drawn = faces.face_drawn.connect(*this, [this](const std::string& drawn) { _face_ready(drawn); });
    _face_shown = old != nullptr;
    if (old) _next_face = std::exchange(_face, old);
  }
  _alpha = 1, _dimmed = false;
  _apply_feedback();
}

// The signal tells of every face the renderer draws, so other keys are passed over. Setting _drawn
// to 0 keeps _drop_face() from disconnecting a second time.
void Card3D::_face_ready(const std::string& key) {
  if (key != _face_key) return;
  if (_next_face) _face = std::exchange(_next_face, nullptr);
  _face_shown = true;
  if (_faces) _faces->face_drawn.disconnect(std::exchange(_drawn, 0));
  _overlay->redraw();
}

// Every acquired key is released here, whether its picture was drawn yet or not. With no face
// held, this merely resets the fields.
void Card3D::_drop_face() {
  if (_faces) {
    if (!_face_key.empty()) _faces->release(_face_key);
    if (_drawn) _faces->face_drawn.disconnect(_drawn);
  }
  _faces = nullptr, _face = _next_face = nullptr, _face_key.clear(), _drawn = 0, _face_shown = false;
}

void Card3D::clear_face() {
  _drop_face();
  _overlay->redraw();
}

// ----- The card

void Card3D::show_card(const Shown& shown) {
  _shown = shown;
  if (!_view) {
    _view = &_add_view();
    _view->idle_sway = sway_amount > 0 && Fx::motion_on() && Quality3D::profile().art_idle;
    _view->sway_amount = sway_amount;
  }
  // The tween that would hide the veil at its end is cut short, so the veil is hidden here.
  // _unveiling is only made once _veil exists, hence no check for it.
  if (_unveiling) _unveiling->stop(), _veil->hide();
  _view->show();
  // While hovered, update() tilts the card, and the view's own processing would work against it.
  _view->process(!_hovered);
  if (in_tree()) _sync_card();
  _apply_feedback();
}

KitCardView& Card3D::_add_view() {
  auto& view = _holder->add<KitCardView>();
  view.cover();
  view.set_live(true);
  view.card().thickness = THICKNESS / _kit_scale();
  view.card().max_tilt = MAX_TILT;
  return view;
}

// The new face is shown at once, and the last one is laid over it on a second view, the veil,
// which is then cut away. Without an earlier card, a change of layout, a tree or flights, the new
// face simply stands there.
void Card3D::unveil(const Shown& shown) {
  constexpr double SECONDS = CardView::DETAIL_MORPH;
  const std::optional<Shown> before = _shown;
  show_card(shown);
  if (!before || before->layout == shown.layout || !in_tree() || !Fx::flights_on()) return;
  if (!_veil) _veil = &_add_view(), _veil->process(false);
  // show_card() has just brought _skin up to date, so the veil loads a skin only if its own
  // differs; otherwise layout and content are enough.
  if (std::exchange(_veil_skin, _skin) == _skin) {
    _veil->card().set_layout(before->layout);
    _veil->card().set_card_content(CardSkins::content_for(before->request));
  } else if (!CardSkins::setup(_veil->card(), before->request, before->layout)) {
    return _veil->hide();
  }
  if (!_cut) _cut = Fx::material("reveal");
  _veil->show();
  // Again after show_card(), since the veil may only now have been made and needs the camera and
  // picture width too.
  framed();
  _unveiling = make_tween(*this);
  _unveiling->each(SECONDS, [this](float t) { _cut_veil(t); }).curve(Curve::cubic_out);
  _unveiling->call([this] { _veil->hide(); });
  // Sets the start at once, so that the veil is not seen with the values of an earlier cut.
  _cut_veil(0);
}

// As on the flat card: the cut ends where the text begins, and the rest of the picture fades into that of the new face.
void Card3D::_cut_veil(float share) {
  constexpr float FROM = 1.02f, TO = 0.5f, FADES = 0.6f, PI = 3.14159265f;
  const KitCard& card = _veil->card();
  // Turns a height on the card, as a share, into a height on the view, as a share. It is projected
  // anew at each step, so the cut follows the card when it or the camera moves.
  const auto height = [&](float at) {
    const Vec2 point = CardGeometry::share_to_point({0.5f, at});
    return _eye.pixel_of(Vec3(card.shown_transform() * glm::vec4(point.x, point.y, card.thickness / 2, 1))).y /
           std::max(size().y, 1.0f);
  };
  // The edge runs from 1.02, just beyond the card, to 0.5; at a share of 0.5 it stands at 0.76.
  _cut->set("edge", height(FROM + (TO - FROM) * share));
  _cut->set("feather", (height(1) - height(0)) * CardFaceLab::REVEAL_FEATHER);
  // The shine swells to 0.9 at a share of 0.3 and is gone at 0.6. From there the veil fades: half
  // at 0.8, nothing at 1.
  _cut->set("shine", std::sin(PI * std::min(share / FADES, 1.0f)) * 0.9f);
  _veil->set_canvas_material(_cut);
  _veil->set_alpha(1 - std::clamp((share - FADES) / (1 - FADES), 0.0f, 1.0f));
  _veil->refresh();
}

// View and loaded skin are kept, so the same card can return without loading.
void Card3D::hide_card() {
  _shown.reset();
  if (!_view) return;
  _view->hide();
  _view->process(false);
  refresh();
}

KitCard* Card3D::lab_card() const { return _shown && _view ? &_view->card() : nullptr; }

// All cards of the table share pictures of one size: that of the player's row.
void Card3D::framed() {
  // Rows with a smaller z count as the player's row; a card with a greater z gets a width for its
  // own place. A picture_width set by the owner goes before both.
  const float z = std::max(_place->position.z, Board3DLayout::row_z(Board3DLayout::OWN));
  const float width = picture_width > 0 ? picture_width : std::round(2 * _kit_scale() * _eye.pixels_a_unit({0, 0, z}));
  for (KitCardView* view : {_view, _veil})
    if (view) view->stand_before(_eye.camera(), width);
  refresh();
}

// Its skin is loaded once; after that only what changes is set.
void Card3D::_sync_card() {
  // Needs _shown and _view; both callers see to that.
  KitCard& kit = _view->card();
  const FaceRequest& request = _shown->request;
  framed();
  // Another look or language makes another skin, even for the same card.
  const std::string skin = CardSkins::card_id(request.card) + "/" + CardSkins::variant_for(request.card, request.look) +
                           "/" + std::string(I18n::active_language());
  if (std::exchange(_skin, skin) == skin) {
    kit.set_layout(_shown->layout);
    kit.set_card_content(CardSkins::content_for(request));
  } else if (!CardSkins::setup(kit, request, _shown->layout)) {
    QM_WARN("Card3D: no skin could be loaded for " + (request.card->name.empty() ? "?" : request.card->name));
  }
}

// Empty outside the tree, while no card is shown, or if the card has no such element. The points
// lie on the front, half the thickness above the card's middle.
std::vector<Vec3> Card3D::element_points(std::string_view element) const {
  const KitCard* kit = in_tree() ? lab_card() : nullptr;
  const int index = kit ? kit->element(element) : -1;
  std::vector<Vec3> points;
  if (index < 0) return points;
  for (const Vec2 share : kit->element_corners(index)) {
    const Vec2 point = CardGeometry::share_to_point(share);
    points.push_back(Vec3(kit->shown_transform() * glm::vec4(point.x, point.y, kit->thickness / 2, 1)));
  }
  return points;
}

void Card3D::play_art_intro() {
  KitCard* kit = in_tree() ? lab_card() : nullptr;
  if (!kit) return;
  ArtMotionHost& host = ArtMotionHost::of(*this, ArtMotionHost::TABLE);
  host.watch = Ref<Node>(*_view);
  host.play(*kit);
}

// ----- Under the pointer

void Card3D::set_hover(bool on) {
  constexpr double SECONDS = 0.14;
  if (on == _hovered) return;
  _hovered = on;
  if (!on) _tilt = {};
  // A shown card is tilted step by step in update(), which therefore runs only while hovered.
  if (lab_card()) _view->process(!on), updates(on);
  _pose(SECONDS);
}

void Card3D::set_tilt(Vec2 tilt) {
  constexpr double SECONDS = 0.08;
  if (!_hovered) return;
  _tilt = {std::clamp(tilt.x, -1.0f, 1.0f), std::clamp(tilt.y, -1.0f, 1.0f)};
  // A back has no view to tilt, so its pivot is turned instead.
  if (!lab_card()) _pose(SECONDS);
}

void Card3D::update(double dt) {
  // The last argument is the pointer's place as a share of the card: a tilt of (-1, 0) gives (0,
  // 0.5), the middle of the left edge. The veil tilts along, or the two faces would part.
  for (KitCardView* view : {_view, _veil})
    if (view && _shown && _hovered) view->card().tilt(_tilt, dt, Vec2{0.5f, 0.5f} + _tilt / 2);
  _overlay->redraw();
}

// _lift is stored even if an action is running, because the action reads it on its way to rest.
void Card3D::_pose(double seconds) {
  _lift = _hovered ? hover_lift : 0;
  const float scale = _hovered ? hover_scale : 1;
  const float most = glm::radians(MAX_TILT);
  // At the edges a back turns by 11 degrees: a tilt of 1 in y about the x axis, a tilt of 1 in x
  // about z the other way.
  const Vec3 turn = _leans() ? Vec3(_tilt.y * most, 0, -_tilt.x * most) : Vec3(0, 0, 0);
  if (_posing) _posing->stop();
  set_layer(_hovered ? 1 : 0);
  if (_action && _action->running()) return;  // the action ends at rest, wherever that is by then
  if (!Fx::tweens_on() || !in_tree()) {
    _pivot->position.y = _lift, _pivot->scale = Vec3(scale), _pivot->rotation = turn;
    return refresh();
  }
  _posing = make_tween(*this);
  // Starts from the live values, so a hover that is broken off turns around without a jump.
  const Vec3 from = _pivot->position, size = _pivot->scale, turned = _pivot->rotation;
  _posing
      ->each(seconds,
             [this, from, size, turned, scale, turn](float t) {
               _pivot->position = from + (Vec3(0, _lift, 0) - from) * t;
               _pivot->scale = size + (Vec3(scale) - size) * t, _pivot->rotation = turned + (turn - turned) * t;
               refresh();
             })
      .curve(Curve::quad_out);
}

// ----- Feedback

void Card3D::_apply_tint() {
  constexpr Color DIM{0.55f, 0.55f, 0.5775f}, PLAIN{1, 1, 1};
  const Color card = _shown ? _shown->tint : PLAIN;
  tint = card * (_dimmed ? DIM : PLAIN) * Color(_light, _light, _light);
  // Owner, arrival and moment each have a factor of their own, so none overwrites another: 0.5 and
  // 0.85 give 0.425. Light and dimming change only the color.
  tint.a = card.a * _alpha * _there * _moment_alpha;
}

void Card3D::_apply_feedback() {
  _apply_tint();
  // The card takes flash and burning itself; for a back, _draw_overlay() hands the same values to
  // its material.
  if (KitCard* kit = lab_card()) {
    kit->set_feedback(std::nullopt, _flash, _flash_color);
    kit->set_dissolve(_burnt, _burn);
  }
  refresh();
}

void Card3D::set_alpha(float alpha) { _alpha = alpha, _apply_feedback(); }
void Card3D::set_dimmed(bool on) {
  if (std::exchange(_dimmed, on) != on) _apply_feedback();
}
void Card3D::flash(float amount, Color color) { _flash = amount, _flash_color = color, _apply_feedback(); }

// At full strength a card within 1.1 units keeps its light, one at 2.65 has 0.71, and from 4.2 on
// 0.42. The shadow's lean shrinks with distance, to 0.15 at 2.1 units. A strength of 0 undoes
// both.
void Card3D::light_from(Vec3 source, float strength) {
  constexpr float LEAN = 0.3f, REACH = 4.2f, DARKEST = 0.42f, LIT = 1.1f;  // units around the blow keep their light
  const Vec2 way{_place->position.x - source.x, _place->position.z - source.z};
  const float far = way.length();
  _shadow_lean = way.normalized() * (LEAN * std::max(1 - far / REACH, 0.0f) * strength);
  _light = 1 - strength * (1 - DARKEST) * std::clamp((far - LIT) / (REACH - LIT), 0.0f, 1.0f);
  _apply_tint();
  if (_shadow) _shadow->redraw();
}

void Card3D::set_glow(Color color, float level) {
  constexpr float UNSEEN = 0.01f;
  _glow_color = color, _glow_level = level > UNSEEN ? level : 0;
  if (!_glow) return;
  _glow->set_visible(_glow_level > 0);
  _glow->redraw();
}

void Card3D::glow_pulse(Color color, float peak, double seconds, float rest) {
  // Two pulses would both write the level.
  if (_pulse) _pulse->stop();
  if (!Fx::tweens_on()) return set_glow(color, rest);
  _pulse = make_tween(*this);
  _pulse->each(seconds, peak, rest, [this, color](float level) { set_glow(color, level); });
}

// ----- Drawing

// The xz plane in which a face lies, with the card as it leans.
Transform3D Card3D::_face_plane() const {
  const KitCard* kit = lab_card();
  if (!kit) return glm::translate(_moment->global_transform(), Vec3(0, FACE_Y, 0));
  const float unit = 1 / _kit_scale();
  // Makes the upright card lie in the plane that add_lying() takes: y becomes the way out of the
  // face, z the way down it. The unit cancels the card's scale, since the corners are given in
  // table units.
  const Transform3D upright({unit, 0, 0, 0}, {0, 0, unit, 0}, {0, -unit, 0, 0}, {0, 0, kit->thickness / 2, 1});
  return kit->shown_transform() * upright;
}

Polygon Card3D::_outline() const {
  const Transform3D plane = _face_plane();
  Polygon outline;
  for (const Vec2 unit : CardGeometry::PANEL) {
    const Vec2 point = CardGeometry::unit_to_point(unit) * _kit_scale();
    outline.push_back(_eye.pixel_of(Vec3(plane * glm::vec4(point.x, 0, -point.y, 1))));
  }
  return outline;
}

void Card3D::_draw_overlay(Canvas& canvas) {
  constexpr Color PLACEHOLDER{0.25f, 0.28f, 0.36f}, EDGE{0.55f, 0.47f, 0.33f};
  // Cleared first, so that a return below or a face without effects leaves no old material behind.
  _overlay->material = nullptr;
  // Without a picture, a shown card is left bare rather than covered by the plain back.
  if (_face_key.empty() || !_face_shown || (!_face && lab_card())) return;
  if (!_face) {  // every picture is in use: a plain back
    canvas.polygon(_outline(), PLACEHOLDER.darkened(0.45f));
    return canvas.polyline(_outline(), EDGE, 3, true);
  }
  if (_shows_effects() && !_material) _material = Fx::material("card_3d");
  if (_shows_effects()) {
    _material->set("sheen", _leans() ? 1.0f : 0.0f), _material->set("sheen_pos", Vec2{0.5f, 0.5f} + _tilt * 0.4f);
    _material->set("uv_rect", Color(_face_rect.left(), _face_rect.top(), _face_rect.size.x, _face_rect.size.y));
    _material->set("flash", _flash), _material->set("flash_color", _flash_color);
    _material->set("dissolve", _burnt), _material->set("burn_color", _burn), _material->set("seed", _seed);
    _overlay->material = _material;
  }
  std::vector<Vertex> corners;
  // With effects the corners run from 0 to 1 and the material gets the face's part of the picture
  // as uv_rect; otherwise the corners carry that part.
  _eye.add_lying(corners, _face_plane(), card_size, {1, 1, 1}, _shows_effects() ? Rect{{0, 0}, {1, 1}} : _face_rect);
  canvas.triangles(corners, _face);
}

// The shadow moves away from the lamp as the card rises.
void Card3D::_draw_shadow(Canvas& canvas) const {
  constexpr float DARK = 0.75f;
  const float lift = std::max(_pivot->position.y, 0.0f), size = 2 * _kit_scale() / PICTURED_WIDTH * live_scale();
  Vec3 at(_place->transform() * glm::vec4(_pivot->position.x, 0, _pivot->position.z, 1));
  // At the hover lift of 0.38 the shadow moves by 0.154 and 0.217 and keeps 0.83 of its darkness.
  // It stays at the height of the place, however high the pivot is.
  at += Vec3(0.04f + 0.3f * lift + _shadow_lean.x, 0, 0.065f + 0.4f * lift + _shadow_lean.y);
  at.y = _place->position.y;
  std::vector<Vertex> corners;
  const float alpha = DARK * std::clamp(1 - 0.45f * lift, 0.35f, 1.0f) * tint.a * _shadow_strength;
  _eye.add_lying(corners, placed_at(at, _place->rotation.y), AROUND_CARD * size, {1, 1, 1, alpha});
  canvas.triangles(corners, table_picture("shadow"));
}

void Card3D::_draw_glow(Canvas& canvas) const {
  if (_glow_level <= 0) return;
  if (!_glow->material) _glow->material = Fx::material("glow_3d");
  constexpr Vec2 CARD{0.852f, 1.284f};  // within that light
  // A reach of 1 fills the whole quad, 0 ends at the card's edge, and 0.5 gives 1.226 by 1.642.
  const Vec2 room = CARD + (AROUND_CARD - CARD) * glow_reach;
  _glow->material->set("hue", _glow_color), _glow->material->set("strength", _glow_level);
  _glow->material->set("quad_size", room);
  std::vector<Vertex> corners;
  // Unlike the shadow, the glow rises and turns with the pivot.
  _eye.add_lying(corners, glm::translate(_pivot->global_transform(), Vec3(0, GLOW_Y, 0)),
                 room * (2 * _kit_scale() / PICTURED_WIDTH), {1, 1, 1, tint.a});
  canvas.triangles(corners);
}

}  // namespace qm

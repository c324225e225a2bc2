/*
 * Projects the card through a camera onto a flat view and draws its face there as one picture cut
 * into triangles. update() tilts or sways the card; the card then signals a change, _changed()
 * decides whether it is worth a drawing, and refresh() redraws the view together with its Beside
 * children. _draw_face() settles the picture's width, the rotation drawn and the material, and
 * _draw_stones(), _changed() and _sharpen() rely on what it stored. Layers and the card's edge are
 * drawn by the child behind the view, stones by one added later. A picture that is still for_now
 * is drawn anyway and asked for again in the next frame.
 */
#include "cardkit/kit_card_view.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "base/platform.h"
#include "cardkit/card_body.h"
#include "cardkit/card_kit.h"
#include "cardkit/face_painter.h"
#include "cardkit/finish.h"
#include "scene/stage.h"

namespace qm {

namespace {

constexpr float PARALLAX_REACH = 0.1f;  // of the card's width, for a layer of depth 1 at the largest tilt
constexpr double SWAY_SECONDS = 0.045;
constexpr float UNSEEN_SWAY = 0.7f;  // radians times the card's width: its edge moves by a tenth of that
constexpr float THIN_EDGE = 0.6f;    // pixels below which the card's edge is not worth drawing

// The edge is a height in shares of the view, so the fallback of 2 lies far below its bottom and
// cuts nothing; from 1.99 up, the material counts as not cutting.
bool cuts(const MaterialRef& material) { return material && material->number("edge", 2) < 1.99f; }
bool inks(const MaterialRef& material) { return material && material->number("inked") > 0; }

// Pixels of the screen, or of the Viewport around the view, for one unit of the view under this transform
float pixels_a_unit(const KitCardView& view, const Transform2D& transform) {
  const Vec2 scale = transform.scale();
  const float own = std::max(scale.x, scale.y);  // a card that turns over gets narrow, but keeps its picture
  // Inside a Viewport, the scale comes from its own pixels. A root without a size counts as one
  // unit wide, which avoids a division by zero.
  if (const auto* stage = view.ancestor<Viewport>())
    return own * stage->pixels().x / std::max(stage->root().size().x, 1.0f);
  return own * (Stage::exists() ? Stage::get().pixels_a_unit() : 1);
}

// The width of the card when nothing moves it
float resting_pixels(const KitCardView& view, int shrink) {
  return std::round(view.pixels_a_point() * KitCard::width() * pixels_a_unit(view, view.global_layout_transform()) /
                    static_cast<float>(shrink));
}

}  // namespace

// A child that covers the view and calls one of its private drawing methods, so that parts of the
// card can lie behind or over the face that the view itself draws. It keeps a plain reference to
// the view that owns it.
class KitCardView::Beside : public Control {
 public:
  using Drawing = void (KitCardView::*)(Canvas&);
  Beside(KitCardView& view, Drawing drawing) : _view(view), _drawing(drawing) {
    pointer = Pointer::ignore;
    cover();
  }
  void draw(Canvas& canvas) override {
    // Stricter than draw(): a card without a skin can still show its back there, but it has no
    // layers, edge or stones drawn here.
    if (!no_display() && _view._card->has_skin() && _view._shrink <= 8) (_view.*_drawing)(canvas);
  }

 private:
  KitCardView& _view;
  const Drawing _drawing;
};

KitCardView::KitCardView()
    : _card(&add<KitCard>()), _camera(&add<Camera3D>()), _below(&add<Beside>(*this, &KitCardView::_draw_below)) {
  _below->behind_parent = true;
  pointer = Pointer::ignore;
  _camera->field_of_view = ANGLE;
  _card->on_drawing_changed.connect(*this, [this] { _changed(); });
  on_entered.connect(*this, [this] { _hovered = true, updates(_processing); });
  on_exited.connect(*this, [this] { _hovered = false, updates(_processing); });
}

// ---- When it draws ----

void KitCardView::set_live(bool on) {
  _live = on;
  updates(_processing);
  if (on) refresh();
}
void KitCardView::set_updates(Updates mode) {
  // `once` is stored as `never`: the refresh below brings the single drawing, and later changes of
  // the card no longer ask for one in _changed().
  _updates = mode == Updates::once ? Updates::never : mode;
  if (mode != Updates::never) refresh();
}
void KitCardView::process(bool on) {
  if (_processing == on) return;
  _processing = on;
  updates(on);
}
void KitCardView::refresh() {
  // The two children for stones are made at the first refresh that finds a relief, and they stay
  // even if it returns to 0. They are made together, so testing one is enough; until then both are
  // null and the loop skips them.
  if (!_above && _card->relief > 0) {
    _above = &add<Beside>(*this, &KitCardView::_draw_above);
    _stones = &add<Beside>(*this, &KitCardView::_draw_stones);
  }
  for (Control* part : {static_cast<Control*>(this), static_cast<Control*>(_below), static_cast<Control*>(_above),
                        static_cast<Control*>(_stones)})
    if (part) part->redraw();
}
void KitCardView::_changed() {
  if (_updates != Updates::always) return;
  // The change is measured against the rotation last drawn, not the last step, so small sways add
  // up until they show. At 350 pixels, a sway is drawn once it exceeds 0.7 / 350 = 0.002 radians.
  // Changes from anything but the sway are drawn at once.
  const float moved = glm::length(_card->rotation - _drawn_rotation) * _drawn_pixels;
  if (!_swaying || moved > UNSEEN_SWAY) refresh();
}

bool KitCardView::prepare_pictures(Texture::Pace pace) {
  return no_display() || _card->prepare_pictures(_full_pixels(), pace);
}
bool KitCardView::prepare() {
  if (no_display() || !_card->has_skin()) return true;
  // Prepares the size at rest, not the present one, so a card that is still growing into place
  // finds its final picture ready.
  const float pixels = resting_pixels(*this, _shrink);
  const FacePart part = _face_part();
  FaceRef face = _card->face(pixels, part);
  // A provisional face is asked for once more, and the second answer decides the result. No face
  // at all counts as prepared, so a caller that waits for true does not wait forever.
  if (face && face->for_now) face = _card->face(pixels, part);
  for (size_t i = 0; _layered() && i < _card->layers().size(); ++i)
    if (const TextureRef picture = _card->layer_picture(i)) picture->prepare();
  return !face || !face->for_now;
}

void KitCardView::set_fit_margin(float margin) {
  _fit_margin = margin;
  _fit_camera(), refresh();
}
void KitCardView::set_render_shrink(int by) {
  // The face is composed smaller and stretched: a card 400 pixels wide with a shrink of 4 gets a
  // picture 100 pixels wide. Above 8, neither the view nor its children draw anything.
  _shrink = std::clamp(by, 1, 64);
  refresh();
}
void KitCardView::set_canvas_material(MaterialRef next) {
  _canvas_material = std::move(next);
  redraw();
}

// ---- Camera ----

void KitCardView::resized() { _fit_camera(), refresh(); }

void KitCardView::_fit_camera() {
  if (size().x <= 0 || size().y <= 0) return;
  // The height in points that the camera must see: the card's own, or more if its width is the
  // tighter fit. For a card of 200 by 300 points in a view of 100 by 200, the width decides: 200 *
  // 200 / 100 = 400, and a margin of 1.1 makes it 440. pixels_a_point() repeats this formula, so
  // both must change together.
  const float seen = std::max(KitCard::height(), KitCard::width() * size().y / size().x) * _fit_margin;
  _camera->position = {0, 0, seen / 2 / std::tan(glm::radians(_camera->field_of_view) / 2)};
  _camera->rotation = {0, 0, 0};
}
void KitCardView::stand_before(const Camera3D& eye, float card_width) {
  // Keeps a pointer to the camera, which must therefore outlive its use here. From now on the
  // card's scale comes from `card_width`, and _rests() is false, so the face is always projected.
  _scene_eye = &eye, _scene_width = card_width;
  refresh();
}
float KitCardView::pixels_a_point() const {
  // The result is in units of the view for one point; _full_pixels() multiplies it by the pixels
  // of a unit.
  if (_scene_eye) return _scene_width / KitCard::width();
  return size().x <= 0 || size().y <= 0
             ? 1
             : size().y / (std::max(KitCard::height(), KitCard::width() * size().y / size().x) * _fit_margin);
}
float KitCardView::_pixels_a_unit() const { return pixels_a_unit(*this, global_transform()); }
float KitCardView::_full_pixels() const { return pixels_a_point() * KitCard::width() * _pixels_a_unit(); }
// Rounded to whole pixels, so that comparing it with _drawn_pixels for equality is meaningful.
float KitCardView::_card_pixels() const { return std::round(_full_pixels() / static_cast<float>(_shrink)); }

// ---- Every frame ----

void KitCardView::update(double dt) {
  _sharpen();
  if (!_card->has_skin()) return;
  if (_hovered && interactive && Stage::exists()) {
    const Vec2 at = to_local(Stage::get().pointer()) / size(), from_middle = at - Vec2{0.5f, 0.5f};
    // The margin is taken out, so that the target reaches 1 at the card's edge where the card
    // fills the view. With a margin of 1.2, a pointer at 0.9 of the width gives 0.4 * 2 * 1.2 =
    // 0.96. The light gets 0.5 + 0.4 * 1.2 = 0.98 and is not clamped, so it may leave the face.
    const Vec2 target{std::clamp(from_middle.x * 2 * _fit_margin, -1.0f, 1.0f),
                      std::clamp(from_middle.y * 2 * _fit_margin, -1.0f, 1.0f)};
    return _card->tilt(target, dt, Vec2{0.5f, 0.5f} + from_middle * _fit_margin);
  }
  if (idle_sway && _live) return _sway(dt);
  // Eases back to the front until the rotation is exactly zero and the lamp is out; after that, a
  // resting card is left alone.
  if (_card->rotation != Vec3(0, 0, 0) || _card->is_lit()) _card->tilt({}, dt);
}

// The sway is so slow that it can skip frames.
void KitCardView::_sway(double dt) {
  _sway_time += dt;
  if (_sway_time < SWAY_SECONDS) return;
  _swaying = true;
  // Passes on all the time collected, so skipped frames do not slow the sway. At 60 frames a
  // second it moves every third frame. The flag around the call lets _changed() tell this movement
  // from others.
  _card->sway(_sway_time, sway_amount);
  _swaying = false, _sway_time = 0;
}

// A card that has settled at another size gets a picture of that size; while it grows or shrinks, the old one stays.
void KitCardView::_sharpen() {
  constexpr uint64_t EVERY = 8;
  // Adding the node's number spreads the checks of different views over different frames.
  if (!Stage::exists() || (Stage::get().frame_number() + number()) % EVERY != 0) return;
  if (_card_pixels() != _drawn_pixels) refresh();
}

// ---- Drawing ----

bool KitCardView::_rests() const {
  // Only an exact rest counts, as the face is then drawn as an upright rectangle on whole pixels,
  // without the camera.
  return !_scene_eye && _card->rotation == Vec3(0, 0, 0) && _card->position == Vec3(0, 0, 0) &&
         _card->turn() == Vec2() && _card->pose("card") == KitCard::Pose();
}

Vertex KitCardView::_corner(Vec2 point, float z) const {
  const KitCard::Pose pose = _card->pose("card");
  // Points have y up while a pose has y down, hence the negated angle and offset. The pose acts
  // within the card's plane, before the card itself is turned.
  point = (point * pose.scale).rotated(-glm::radians(pose.rotation)) +
          Vec2{pose.offset.x, -pose.offset.y} * CardGeometry::POINTS;
  const Vec3 place(_card->shown_transform() * glm::vec4(point.x, point.y, z, 1));
  // The camera looks along negative z, so this is the distance in front of it. It is kept above
  // zero because positions are later divided by it.
  const float depth = -Vec3(_eye().view() * glm::vec4(place, 1)).z;
  return {project(place), {}, {1, 1, 1, pose.opacity}, std::max(depth, 0.01f)};
}

KitCardView::Corners KitCardView::_corners(bool back) const {
  const Vec2 half = CardGeometry::POINTS * CardGeometry::WITH_MARGINS / 2;
  // Seen from behind, the card's left edge is at positive x. Swapping the sides keeps the corners
  // in the order top left, top right, bottom right, bottom left for whoever looks at them.
  const float left = back ? half.x : -half.x, z = back ? -_card->thickness / 2 : _card->thickness / 2;
  Corners corners = {_corner({left, half.y}, z), _corner({-left, half.y}, z), _corner({-left, -half.y}, z),
                     _corner({left, -half.y}, z)};
  corners[0].uv = {0, 0}, corners[1].uv = {1, 0}, corners[2].uv = {1, 1}, corners[3].uv = {0, 1};
  const float light = CardBody::light(_eye(), *_card, back ? -1.0f : 1.0f);
  for (Vertex& corner : corners) corner.color = Color(light, light, light, corner.color.a);
  return corners;
}

void KitCardView::draw(Canvas& canvas) {
  if (!_card->has_skin() && !_card->shows_back(_eye_place())) return;
  if (no_display() || _shrink > 8) return;
  _draw_face(canvas);
}

// While a card grows or shrinks, its last picture is stretched, or the one for its size at rest; a new one is composed
// when the size has settled.
float KitCardView::_pixels_to_draw(float wanted) {
  constexpr float STRETCHES = 1.3f;
  constexpr uint64_t SETTLES = 15;  // frames
  const uint64_t frame = Stage::exists() ? Stage::get().frame_number() : 0;
  // Each new width restarts the wait; 15 frames without a change make it settled.
  if (wanted != std::exchange(_wanted_pixels, wanted)) _wanted_since = frame;
  if (wanted == _drawn_pixels || frame >= _wanted_since + SETTLES) return wanted;
  const auto serves = [this](float pixels) {
    return _drawn_pixels * STRETCHES > pixels && pixels * STRETCHES > _drawn_pixels;
  };
  // With 200 drawn, 240 is still served, as 200 * 1.3 = 260. If 300 is wanted and the card rests
  // at 400, neither is served, and the picture for 400 is used.
  const float rest = resting_pixels(*this, _shrink), drawn = serves(wanted) || serves(rest) ? _drawn_pixels : rest;
  // Without this call, nothing might draw the view again once the size has settled.
  if (drawn != wanted) next_frame_call([this] { refresh(); });
  return drawn;
}

void KitCardView::_draw_face(Canvas& canvas) {
  const bool back = _card->shows_back(_eye_place()), rests = _rests();
  const float wanted = _card_pixels();
  _drawn_pixels = _pixels_to_draw(wanted), _drawn_rotation = _card->rotation;
  const FaceRef face = back ? _card->back(_drawn_pixels) : _card->face(_drawn_pixels, _face_part());
  if (face && face->for_now) next_frame_call([this] { refresh(); });
  if (!face || !face->picture) return;
  _blank = false;
  const float unit = _pixels_a_unit();
  // The size follows the wanted width, not that of the picture, so a stretched picture still fills
  // the right place.
  Rect flat({}, FaceCache::shown_size(wanted) / unit * static_cast<float>(_shrink));
  flat.position = (size() - flat.size) / 2 * unit;  // pixel on pixel
  flat.position = Vec2{std::round(flat.position.x), std::round(flat.position.y)} / unit;
  const Corners corners = rests ? Corners{{{flat.position, {0, 0}},
                                           {{flat.right(), flat.top()}, {1, 0}},
                                           {flat.end(), {1, 1}},
                                           {{flat.left(), flat.bottom()}, {0, 1}}}}
                                : _corners(back);
  _choose_material(back, corners);

  // Points between the corners, in perspective: position times depth is linear.
  const auto at = [&](Vec2 uv) {
    // Three corners are enough, since they span the plane. With depth 1 at x = 0 and depth 3 at x
    // = 100, the middle has depth 2 and position (0 + 300) / 2 / 2 = 75, not 50: the far half
    // looks narrower.
    const auto linear = [&](auto value) {
      return value(0) + (value(1) - value(0)) * uv.x + (value(3) - value(0)) * uv.y;
    };
    const float w = linear([&](int i) { return corners[i].w; });
    const Vec2 place = linear([&](int i) { return corners[i].position * corners[i].w; });
    return Vertex{place / w, uv, corners[0].color, w};
  };
  std::vector<Vertex> triangles;
  // Each pair of neighbouring rows bounds a strip with its own left and right ends, drawn as two
  // triangles. Fewer than two rows draw nothing.
  for (size_t i = 1; i < face->rows.size(); ++i) {
    const FaceRow &above = face->rows[i - 1], &below = face->rows[i];
    const Vertex a = at({above.left, above.y}), b = at({above.right, above.y}), c = at({below.right, below.y}),
                 d = at({below.left, below.y});
    triangles.insert(triangles.end(), {a, b, c, a, c, d});
  }
  if (!triangles.empty()) canvas.triangles(triangles, face->picture);
}

// The material is chosen while drawing, when all that it depends on is known. A reveal cuts the picture at a height of
// the view; for each point, that height is a quotient of two sums that are linear in its uv.
void KitCardView::_choose_material(bool back, const Corners& corners) {
  const bool cut = cuts(_canvas_material), inked = inks(_canvas_material);
  // A plain back needs no material. A cut or ink needs one even when the card would do without, so
  // it is demanded. All values below are set each time, neutral ones included, so that no earlier
  // reveal lingers.
  material = back && !cut && !_card->is_lit() ? nullptr : _card->material(cut || inked);
  if (!material) return;
  const auto set = [&](const char* name, Material::Value value) { Finish::set(*material, name, std::move(value)); };
  const auto linear = [&](auto value) {
    const float origin = value(corners[0]), across = value(corners[1]) - origin, down = value(corners[3]) - origin;
    // Packed into a color: the value at a uv is r + g * u + b * v.
    return Color(origin, across, down, 0);
  };
  set("view_y", linear([&](const Vertex& v) { return v.position.y / size().y * v.w; }));
  set("view_w", linear([](const Vertex& v) { return v.w; }));
  if (back) set("effect", 0);  // the finish is on the front
  set("edge", cut ? _canvas_material->number("edge", 2) : 2.0f);
  set("feather", cut ? _canvas_material->number("feather", 0.02f) : 0.02f);
  set("shine", cut ? _canvas_material->number("shine") : 0.0f);
  set("inked", inked && !back ? _canvas_material->number("inked") : 0.0f);
  set("frame_inked", inked ? _canvas_material->number("frame_inked", 1) : 1.0f);
  set("ink_light", inked ? _canvas_material->number("ink_light") : 0.0f);
  const Material::Value* tint = inked ? _canvas_material->get("ink_tint") : nullptr;
  set("ink_tint", tint ? *tint : Color(1, 1, 1));
}

// ---- Below the face ----

void KitCardView::_draw_below(Canvas& canvas) {
  const Vec3 front = glm::normalize(Vec3(_card->shown_transform()[2]));
  const bool back = _card->shows_back(_eye_place()), settings = back && _card->relief > 0;
  // The sideways part of the front's direction is the sine of its tilt, so the product is the
  // visible width of the edge. At 6 units thick, 5 degrees give 0.52 and no edge, 10 degrees give
  // 1.04. With stones on a card seen from behind, the body is drawn regardless.
  if (settings || _card->thickness * pixels_a_point() * std::hypot(front.x, front.y) > THIN_EDGE)
    _body().draw_below(canvas);
  if (!_layered() || back) return;
  for (size_t i = 0; i < _card->layers().size(); ++i) _draw_layer(canvas, i);
}

CardBody KitCardView::_body() const {
  const bool cut = cuts(_canvas_material);
  // Made anew for each drawing, as it carries the camera and the cut of that moment. Its callback
  // holds `this`, so it must not outlive the view. A cut at 1e9 is beyond any view and means none.
  return {*_card,
          _eye(),
          [this](Vec2 point, float z) { return _corner(point, z); },
          {cut ? _canvas_material->number("edge", 2) * size().y : 1e9f, inks(_canvas_material)}};
}

void KitCardView::_draw_above(Canvas& canvas) { _body().draw_above(canvas); }

void KitCardView::_draw_stones(Canvas& canvas) {
  if (_card->shows_back(_eye_place())) return;
  // Uses the width and material that _draw_face() chose, so the stones match the face beneath
  // them.
  const FaceRef face = _card->face(_drawn_pixels, _face_part());
  _stones->material = material;
  if (face && face->picture) _body().draw_stones(canvas, face->picture);
}

// A layer shows through the frame's opening. It shifts against the others as the card leans: the deeper, the more.
void KitCardView::_draw_layer(Canvas& canvas, size_t index) {
  const Json& layer = _card->layers()[index];
  if (Finish::changes(layer)) return _draw_finish(canvas, index);
  const TextureRef picture = _card->layer_picture(index);
  if (!picture) return;
  const float depth = static_cast<float>(get_real(layer, "depth")), amount = _card->parallax();
  const FacePainter::Placed placed = FacePainter::place_of(layer, picture->size());
  const KitCard::Pose pose = _card->pose(get_text(layer, "name"));
  // Turning about y shifts the picture sideways, turning about x shifts it up or down. At half the
  // largest tilt, with a parallax of 1 and a depth of 0.5, the shift is 0.5 * 0.1 * 0.5 = 0.025.
  const Vec2 lean{_card->rotation.y, _card->rotation.x},
      shift = lean / glm::radians(_card->max_tilt) * (PARALLAX_REACH * amount * depth);

  Polygon outline;
  for (Vec2 point : CardKit::outline(_card->frame_style())) outline.push_back(CardGeometry::point_to_unit(point));
  std::vector<Vertex> corners;
  Polygon shape = inset(outline, 3.4f);
  if (cuts(_canvas_material)) {  // like the face above it
    // Two points around the middle tell how heights on the card map to the view. If they lie at
    // 199 and 201 and the cut is at 150, the result is 1 - 2 * (150 - 199) / 2 = 50 points above
    // the middle.
    const float top = _corner({0, 1}, 0).position.y, bottom = _corner({0, -1}, 0).position.y;
    const float at = 1 - 2 * (_canvas_material->number("edge", 2) * size().y - top) / (bottom - top);
    shape = between(shape, 0, CardGeometry::point_to_unit({0, at}).y);
  }
  for (Vec2 unit : shape) {
    Vertex corner = _corner(CardGeometry::unit_to_point(unit), _card->thickness / 2);
    // The outline stays and the picture moves inside it, so the layer's pose is applied in reverse
    // to the place that is read. At scale 2, share 0.75 reads 0.25 / 2 + 0.5 = 0.625, which
    // doubles the picture. The proportions make both axes equally long while rotating, or the
    // picture would skew.
    Vec2 share = CardGeometry::unit_to_share(unit) + shift - pose.offset - Vec2{0.5f, 0.5f};
    const Vec2 proportions{1, CardGeometry::UNITS.y / CardGeometry::UNITS.x};
    share = (share * proportions).rotated(-glm::radians(pose.rotation)) / proportions / pose.scale + Vec2{0.5f, 0.5f};
    corner.uv = placed.from + share * placed.step;
    // Multiplied, because the corner already carries the opacity of the whole card's pose.
    corner.color.a *= pose.opacity;
    corners.push_back(corner);
  }
  std::vector<Vertex> triangles;
  // A fan from the first corner, which suits convex outlines. If the cut leaves fewer than three
  // corners, there are no triangles.
  for (size_t i = 2; i < corners.size(); ++i)
    triangles.insert(triangles.end(), {corners[0], corners[i - 1], corners[i]});
  canvas.triangles(triangles, picture);
}

// A layer that a finish changes or adds is composed once and does not shift.
void KitCardView::_draw_finish(Canvas& canvas, size_t index) {
  // Works out the width itself, since _drawn_pixels may still hold that of the last drawing.
  const FaceRef made = _card->face(_pixels_to_draw(_card_pixels()), {static_cast<int>(index), true});
  if (made && made->for_now) next_frame_call([this] { refresh(); });
  if (!made || !made->picture) return;
  std::vector<Vertex> triangles;
  Polygon outline;
  for (Vec2 point : CardKit::outline(_card->frame_style())) outline.push_back(CardGeometry::point_to_unit(point));
  const Polygon shape = inset(outline, 3.4f);
  const auto corner = [&](Vec2 unit) {
    Vertex vertex = _corner(CardGeometry::unit_to_point(unit), _card->thickness / 2);
    const float margin = CardGeometry::MARGIN;
    // This picture includes the card's margins, so shares of the card are moved inward. With a
    // margin of 0.05 and a total of 1.1, share 0 reads at 0.045 and share 1 at 0.955.
    vertex.uv = (unit / CardGeometry::UNITS + Vec2{margin, margin}) / CardGeometry::WITH_MARGINS;
    triangles.push_back(vertex);
  };
  for (size_t i = 2; i < shape.size(); ++i) corner(shape[0]), corner(shape[i - 1]), corner(shape[i]);
  canvas.triangles(triangles, made->picture);
}

}  // namespace qm

/*
 * Shows a card's art as a scene: its layers lie in front of a camera that travels over them while
 * the kit card tilts. `_load` reads the skin, measures the art, scales the figure and adds frame
 * and name. `play` starts the clock, `update` advances it, and `_apply_pose` turns the time into a
 * camera position and a tilt. `_corner` takes the points of layers, eyes and glow through the same
 * pose, so they stay together. An embedded view plays as soon as it enters; an opened one has
 * controls and takes input until it is closed.
 */
#include "ui/cards/card_immersive.h"

#include <cmath>

#include "base/text.h"
#include "cardkit/face_painter.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "scene/viewport.h"
#include "ui/cards/art_facts.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_figure.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/scene_dress.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/metal_text.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color BACKDROP{0.015f, 0.018f, 0.03f};
constexpr int FULL_LAYER = 50;
constexpr float SUBJECT_HIGH = 0.6f;         // share of the view's height that a head or a whole subject takes
constexpr float SUBJECT_WIDE = 0.82f;        // and the most of its width
constexpr Vec2 STARTS_BESIDE{0.16f, 0.02f};  // how far from a face the camera may start, as a share of the view
constexpr float MOST_OF_LAYER = 1.95f, LEAST_OF_LAYER = 1.3f;  // height of the figure's picture, in heights of the view
constexpr float LEAST_OF_WIDE = 0.8f;                          // the same when the figure has to fit a narrow window
constexpr float SIDE_FADE = 0.14f, FOOT_FADE = 0.4f,
                END_FADE = 0.15f;    // of a figure's picture that ends within the window
constexpr float ABOVE_HEAD = 0.05f;  // share of the view
constexpr float LAYER_REACH = 0.1f;  // of the card's width: how far a layer of depth 1 shifts at the largest tilt
constexpr double TITLE_DELAY = 0.8, TITLE_FADE = 0.9;

// Starts and ends gently: 0.25 gives 0.16, and 0.5 stays 0.5. It needs a `t` from 0 to 1; beyond
// that it turns back, so 1.5 would give 0.
float smooth_step(float t) { return t * t * (3 - 2 * t); }
Vec2 lerp_both(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }

// A layer of the art, drawn where the view sees it
class ArtLayers : public Control {
 public:
  explicit ArtLayers(std::function<void(Canvas&)> drawing) : _drawing(std::move(drawing)) {
    pointer = Pointer::ignore;
    cover();
  }
  void draw(Canvas& canvas) override { _drawing(canvas); }

 private:
  const std::function<void(Canvas&)> _drawing;
};

}  // namespace

// ---- Opening and closing ----

CardImmersive* CardImmersive::open(Node& host, CardRef card, const std::optional<Look>& look) {
  // `play` returns without effect unless `entered` has loaded the art, so adding the view to
  // `host` has to come first.
  auto& view = host.add<CardImmersive>(card, false, look);
  view.play();
  return &view;
}

std::unique_ptr<Control> CardImmersive::scene_for(CardRef card) {
  // The temporary figure only tells whether the card's art can be loaded. Null means that there is
  // no scene to show.
  if (!CardFigure(card).has_art()) return nullptr;
  return std::make_unique<CardImmersive>(card, true);
}

CardImmersive::CardImmersive(CardRef shown, bool inside, const std::optional<Look>& look)
    : card(shown), embedded(inside), _look(look), _kit(&add<KitCard>()), _camera(&add<Camera3D>()) {
  name = "CardImmersive";
  pointer = embedded ? Pointer::ignore : Pointer::stop;
  cover();
  _camera->field_of_view = FOV;
  // From here on the order of the `add` calls is the order of drawing, from the backdrop up to the
  // letters. The drawings check `_loaded`, because a view whose skin failed still exists and is
  // drawn.
  ColorBox& backdrop = add<ColorBox>(BACKDROP);
  backdrop.cover();
  backdrop.pointer = Pointer::ignore;
  _ground = &add<ArtLayers>([this](Canvas& canvas) {
    if (_loaded) _draw_layer(canvas, 0);
  });
  _behind_figure = &add<Control>();
  _figure = &add<ArtLayers>([this](Canvas& canvas) {
    for (size_t i = 1; _loaded && i < _kit->layers().size(); ++i) _draw_layer(canvas, i);
  });
  _eyes = &add<ArtLayers>([this](Canvas& canvas) {
    if (_loaded) _draw_eyes(canvas);
  });
  _glow = &_eyes->add<ArtLayers>([this](Canvas& canvas) {
    if (_loaded) _draw_glow(canvas);
  });
  _letters = &add<Control>();
  for (Control* part : {_behind_figure, _letters}) part->pointer = Pointer::ignore, part->cover();
  if (!embedded) _add_controls();
}

void CardImmersive::_add_controls() {
  constexpr Vec2 BUTTON{52, 52};
  constexpr float EDGE = 20, HINT_HEIGHT = 26, HINT_SIZE = 15, HINT_WIDTH = 800;
  const float hint_from = TouchKit::is_phone() ? 46 : 66;  // larger text would touch the ornament above it
  set_layer(FULL_LAYER);
  listen(early);
  FocusKit::attach_modal(*this);  // keys must not press what lies below
  InputHub::set_hints(*this, {{std::string(GameInput::CANCEL), tr("hints.back")}});
  auto& hint = add<Label>();
  InputHub::write(hint, [] { return tr("card_immersive.hint"); });
  hint.name = "Hint";
  hint.pointer = Pointer::ignore;
  hint.set_align(Align::center, Align::center);
  hint.override_font_size("font_size", HINT_SIZE);
  hint.override_color("font_color", UITheme::MUTED.with_alpha(0.7f));
  hint.pin({0.5f, 1}, {-HINT_WIDTH / 2, -hint_from, HINT_WIDTH, HINT_HEIGHT});
  hint.set_pivot({HINT_WIDTH / 2, hint_from});      // both grow from the window's edge
  const auto dark = std::make_shared<FlatStyle>();  // makes the button visible on any art
  dark->fill = BACKDROP.with_alpha(0.55f);
  auto& corner = add<Panel>(dark);  // as large as the button, which grows on phones
  corner.pin({1, 0}, {-EDGE - BUTTON.x, EDGE, BUTTON.x, BUTTON.y});
  // The panel begins 72 to the left of the window's top right corner and 20 below it, so (72, -20)
  // is that corner in the panel's own space. Scaling in `_dress` therefore keeps the distances to
  // the edges in proportion.
  corner.set_pivot({BUTTON.x + EDGE, -EDGE});
  auto& button = corner.adopt(UITheme::close_button([this] { close(); }, tr("card_detail.close")));
  button.name = "Close";
  button.focus_mode = FocusMode::none;
  button.fit(Fit::fill, Fit::fill);
  _controls = {&hint, &corner};
}

void CardImmersive::close() {
  // The button, a tap and the cancel key can all end here; only the first call gets through, so
  // `closed` is sent once.
  if (std::exchange(_closed, true)) return;
  _moving = false;
  if (ArtMotionHost* host = ArtMotionHost::find_on(this)) host->clear();
  closed.emit();
  free_later();
}

// ---- Loading ----

void CardImmersive::entered() {
  // Entering again with the skin in place keeps everything as it was and doesn't restart the move.
  if (_kit->has_skin()) return;
  _load();
  if (embedded) play();
}

void CardImmersive::_load() {
  const std::string variant = _look ? _look->variant : "";
  // If this fails, `_loaded` stays false: the drawings, `play` and `resized` then do nothing,
  // `update` turns itself off, and the backdrop remains.
  if (!CardSkins::load_skin(*_kit, card, variant) || _kit->layers().empty()) return;
  _kit->set_layout(CardSkins::LAYOUT_FULL_ART);
  _kit->max_tilt = MAX_TILT;
  _kit->on_drawing_changed.connect(*this, [this] { _redraw_art(); });
  _loaded = true;
  // The order matters: `_scale_figure` needs the focus and the art's area from `_measure`, and the
  // first pose needs the results of both.
  _measure();
  _scale_figure();
  _dress();
  _light_eyes();
  _apply_pose(KitCard::SNAP);
  // The background decides: if it has no larger file, none are read for the figure either.
  if (const std::string& usual = _kit->layer_file(0); CardFigure::great_file(usual) == usual) return;
  start([](CardImmersive& view) -> Task<> {  // pictures of twice the size; the usual ones show until they are loaded
    // `_great` must keep the result: these references hold the textures in memory while `_picture`
    // asks for them by name.
    Task<std::vector<TextureRef>> reading = CardFigure::read_great(view.card);
    view._great = co_await reading;
    view._redraw_art();
  }(*this));
}

TextureRef CardImmersive::_picture(size_t layer) const {
  const std::string& file = _kit->layer_file(layer);
  // `_great` stays empty until all larger pictures are ready, so the layers change over together.
  // A layer without a larger file gets its usual one here too.
  return _great.empty() ? _kit->layer_picture(layer) : Texture::load(CardFigure::great_file(file));
}

// Parallax enlarges the art, and a layer may have a place of its own.
CardImmersive::Placed CardImmersive::_place(size_t layer) const {
  const Json& record = _kit->layers()[layer];
  const TextureRef picture = _kit->layer_picture(layer);
  const LayerPlace written = LayerPlace::of(record), place = written.on ? written : LayerPlace();
  // Half of the parallax is added as a margin: if parallax times boost is 0.2, the art grows by 1
  // / (1 - 0.1) = 1.11.
  const float nearer = 1 / (1 - _kit->parallax() * DEPTH_BOOST / 2);
  const Vec2 fit = picture ? FacePainter::fit_of(picture->size()) : Vec2{1, 1}, card_size = CardGeometry::POINTS;
  // Written offsets count y downward, the scene counts it upward, hence the sign. `half` reaches
  // from the center to an edge, which is why the size is halved; the sign of a mirrored scale is
  // dropped, so it is never negative.
  Placed placed{Vec2{place.offset.x, -place.offset.y} * card_size * nearer,
                Vec2{std::abs(place.scale.x), std::abs(place.scale.y)} / fit * card_size * (nearer / 2)};
  if (layer > 0 && _focus) {  // smaller in a wide window, or only a part of the face would be seen
    // Shrinks around the focus, which thus stays where it is: at a scale of 0.5 a center 10 away
    // from it ends up 5 away.
    placed.center = *_focus + (placed.center - *_focus) * _figure_scale;
    placed.half = placed.half * _figure_scale;
  }
  return placed;
}

// The height of the art that the view shows at first
float CardImmersive::_first_height() const {
  // Takes the largest height at which a view of the window's shape still fits into the art. Art of
  // 100 by 150 in a window of 200 by 100 gives min(150, 50) = 50, before `OVERSCAN` makes it
  // smaller.
  return std::min(_art.size.y, _art.size.x * size().y / std::max(size().x, 1.0f)) / OVERSCAN;
}

void CardImmersive::_scale_figure() {
  // Reset first, because `_place` applies the scale itself and the picture has to be measured at
  // its full size. Without a face `_subject` is zero and the scale stays 1; a top of 1e9 sets no
  // limit to the camera.
  _figure_scale = 1, _figure_top = 1e9f;
  if (!_focus || _subject.y <= 0 || _kit->layers().size() < 2) return;
  const float seen = _first_height(), picture = 2 * _place(1).half.y;
  // The scale at which the subject takes 0.6 of the view's height, within the limits for the whole
  // picture. With 100 seen, a subject of 80 and a picture of 200 that is 0.75, between 0.65 and
  // 0.975.
  const float high =
      std::clamp(SUBJECT_HIGH * seen / _subject.y, LEAST_OF_LAYER * seen / picture, MOST_OF_LAYER * seen / picture);
  const float wide = SUBJECT_WIDE * seen * size().x / std::max(size().y, 1.0f) / _subject.x;
  // A narrow window may press the scale below the limit in `high`, but not so far that the picture
  // gets lower than 0.8 of the view. The 1 means that a figure is never enlarged.
  _figure_scale = std::min({1.0f, high, std::max(wide, LEAST_OF_WIDE * seen / picture)});
  constexpr float SPARE = 0.02f;  // for its shifts
  // Asked again, now with the final scale. A picture that is opaque up to its top edge would show
  // that edge as a hard line, so `_apply_pose` keeps the view below it.
  const Placed place = _place(1);
  if (ArtFacts::of(_kit->layer_file(1)).opaque[3]) _figure_top = place.center.y + place.half.y - SPARE * seen;
}

void CardImmersive::_measure() {
  constexpr float OPEN = 1e9f;
  const Vec2 half = CardGeometry::POINTS / 2;
  // Begins without bounds; each opaque edge of an untiled layer then narrows the area that the
  // camera may show.
  Vec2 low{-OPEN, -OPEN}, high{OPEN, OPEN};
  // The scale has to be 1 before the loop, or `_place` would measure with that of an earlier
  // window.
  _focus.reset(), _subject = {}, _figure_scale = 1;
  // Goes from the front to the back, so the focus comes from the frontmost layer that offers one.
  // The background gives bounds but never a focus.
  for (size_t i = _kit->layers().size(); i-- > 0;) {
    const std::string& file = _kit->layer_file(i);
    if (file.empty()) continue;
    const ArtFacts& facts = ArtFacts::of(file);
    const Placed place = _place(i);
    const bool tiled = LayerPlace::of(_kit->layers()[i]).tile;
    if (!tiled && facts.opaque[0]) low.x = std::max(low.x, place.center.x - place.half.x);
    if (!tiled && facts.opaque[1]) low.y = std::max(low.y, place.center.y - place.half.y);
    if (!tiled && facts.opaque[2]) high.x = std::min(high.x, place.center.x + place.half.x);
    if (!tiled && facts.opaque[3]) high.y = std::min(high.y, place.center.y + place.half.y);
    if (_focus || i == 0) continue;
    const auto look_at = [&](Vec2 head) {
      // `head` is a share of the picture, counted from the top left: (0.5, 0.5) is the layer's
      // center, and a y of 0 its upper edge.
      _focus = place.center + Vec2{head.x - 0.5f, 0.5f - head.y} * place.half * 2;
    };
    // Only a face sets `_subject`. A figure without one gives a point to look at, but no size to
    // scale by.
    if (const auto face = ArtFacts::face_of(card))
      look_at(face->center()), _subject = face->size * place.half * 2;
    else if (!facts.figure.empty())
      look_at({facts.figure.center().x, facts.figure.top() + HEAD_AT * facts.figure.size.y});
  }
  // A side that no layer has bounded takes the card's own edge. The limits of 0 keep the card's
  // middle within the area, so its size can't become negative.
  const auto bound = [](float value, float card_edge, float least, float most) {
    return std::clamp(std::abs(value) >= OPEN ? card_edge : value, least, most);
  };
  const Vec2 far = half * OVERFLOW_FACTOR;
  low = {bound(low.x, -half.x, -far.x, 0), bound(low.y, -half.y, -far.y, 0)};
  high = {bound(high.x, half.x, 0, far.x), bound(high.y, half.y, 0, far.y)};
  _art = {low, high - low};
}

// The frame and the name depend on the window's size.
void CardImmersive::_dress() {
  _behind_figure->clear(), _letters->clear();
  // The title belonged to `_letters`, which has just been emptied. The pointer must go before the
  // early return, or `_show_name` could use a dead control.
  _title = nullptr;
  if (size().x < 1 || size().y < 1) return;
  if (embedded) _behind_figure->adopt(SceneDress::grown_frame(size(), SceneDress::accent_of(card)));
  _letters->adopt(SceneDress::night());
  _title = &SceneDress::add_name(*_letters, card, size());
  // A window of 1000 by 1500 enlarges the controls 1.5 times; wide ones leave them at 1.
  const float larger = std::clamp(size().y / size().x, 1.0f, 1.7f);  // like everything in tall windows
  for (Control* control : _controls) control->set_scale({larger, larger});
}

// The brightest parts around the eyes flare, and burn on in a glow of the faction's color.
void CardImmersive::_light_eyes() {
  const auto face = ArtFacts::face_of(card);
  // Leaving here keeps `_eyes_at` empty, and that alone switches off `_draw_eyes` and
  // `_draw_glow`.
  if (!face || !Fx::shaders_on() || !Fx::motion_on() || _kit->layers().size() < 2) return;
  constexpr Rect EYES{0.18f, 0.28f, 0.64f, 0.42f};  // shares of a face
  // From shares of the face to shares of the figure's picture: for a face that starts at 0.2 and
  // is 0.5 wide, the eyes start at 0.2 + 0.18 * 0.5 = 0.29 and are 0.32 wide.
  _eyes_at = {face->position + EYES.position * face->size, EYES.size * face->size};
  constexpr float BRIGHT = 0.88f;
  Control& eyes = *_eyes;
  eyes.material = Fx::material("figure");
  eyes.material->set("glow_from", BRIGHT);
  eyes.material->set("glow_at", _eyes_at.center());
  eyes.material->set("glow_size", _eyes_at.size / 2);
  eyes.material->blend = _glow->blend = Blend::add;
  eyes.set_alpha(0);
  Tween& flares = tween(eyes);
  // Five steps, which take 0.8 seconds in an embedded view and 1.8 otherwise. The last level, 0.9,
  // stays.
  for (float level : {1.0f, 0.45f, 1.0f, 0.7f, 0.9f}) flares.to(embedded ? 0.16 : 0.36, alpha_of(eyes), level);
}

void CardImmersive::resized() {
  if (!_loaded) return;
  // `_measure` isn't needed again, as the art's area is in the card's units. The figure's scale,
  // the frame, the name and the camera do depend on the window.
  _scale_figure();
  _dress();
  _apply_pose(0);
}

// ---- The camera's way ----

void CardImmersive::play() {
  if (!_loaded) return;
  _time = 0, _moving = Fx::motion_on();
  if (ArtMotionHost& host = ArtMotionHost::of(*this, ArtMotionHost::IMMERSIVE); host.play(*_kit))
    host.watch = Ref<Node>(*this);
  if (_moving) {
    _letters->set_alpha(0);
    next_frame_call([this] { _show_name(); });  // its size is known by then
  } else {
    // Without motion the last pose shows at once. `finished` waits for the end of the step, so
    // that the caller of `open`, who gets the view only after `play`, can still connect to it.
    _time = MOVE_TIME;
    _apply_pose(KitCard::SNAP);
    at_end_of_step([this] { finished.emit(); });
  }
  updates(true);
}

// A match doesn't wait for the name, so there it drops into its place.
void CardImmersive::_show_name() {
  constexpr float FALLS = 1.25f;
  if (embedded && _title) {
    _letters->set_alpha(1);
    tween(*_title).from_to(0.14, scale_of(*_title), {FALLS, FALLS}, {1, 1}).delay(0.1).curve(Curve::quad_in);
    return;
  }
  tween(*_letters).wait(TITLE_DELAY).to(TITLE_FADE, alpha_of(*_letters), 1.0f).curve(Curve::sine_out);
}

void CardImmersive::seek_move(float share) {
  // Leaves `_moving` alone: a move that is under way goes on from the new time.
  _time = std::clamp(share, 0.0f, 1.0f) * MOVE_TIME;
  _apply_pose(KitCard::SNAP);
}

void CardImmersive::update(double dt) {
  if (!_loaded) return updates(false);
  constexpr float KEYS_LOOK = 260;  // pixels of a drag a second
  // Held keys count as a steady drag: at 60 frames a second a full push moves by about 4.3 pixels
  // a frame.
  if (!embedded) drag_by(GameInput::held_look() * (KEYS_LOOK * static_cast<float>(dt)));
  // Clearing `_moving` sends `finished` only once for a move. Updates go on afterwards, because
  // the player can still look around.
  if (_moving && (_time += dt) >= MOVE_TIME) {
    _time = MOVE_TIME, _moving = false;
    finished.emit();
  }
  _apply_pose(dt);
}

void CardImmersive::_apply_pose(double dt) {
  if (size().x < 1 || size().y < 1 || _art.size.y <= 0) return;
  const float along = smooth_step(_share()), aspect = size().x / size().y;
  // The seen height shrinks by the factor `DOLLY` over the whole way, starting from
  // `_first_height`.
  const float seen_height = _first_height() / (1 + (DOLLY - 1) * along);
  const Vec2 seen{seen_height * aspect, seen_height}, middle = _art.center();
  // How far the center may leave the middle of the art before the view would pass its edge; 0
  // where the view is larger than the art.
  const Vec2 room{std::max((_art.size.x - seen.x) / 2, 0.0f), std::max((_art.size.y - seen.y) / 2, 0.0f)};
  Vec2 center = middle + room * lerp_both(PAN_FROM, PAN_TO, along);
  if (_focus) {
    const Vec2 spare = seen / 2 + Vec2{FOCUS_SPARE, FOCUS_SPARE} * seen_height;
    const auto kept = [&](Vec2 place) {
      // The center stays half a view and some spare away from the art's edges. Where the art is
      // too small for that, both limits meet in the middle; without this `low` could exceed
      // `high`, which `std::clamp` doesn't allow.
      const Vec2 low{std::min(_art.left() + spare.x, middle.x), std::min(_art.top() + spare.y, middle.y)};
      const Vec2 high{std::max(_art.right() - spare.x, middle.x), std::max(_art.bottom() - spare.y, middle.y)};
      return Vec2{std::clamp(place.x, low.x, high.x), std::clamp(place.y, low.y, high.y)};
    };
    // Large subjects are placed lower, so that all of them is seen.
    const float head = _subject.y * _figure_scale / 2,
                high = std::min(FOCUS_HIGH, 0.5f - ABOVE_HEAD - head / seen_height);
    // The center lies below the focus, which so appears above the middle of the view. If half of
    // the head takes 0.3 of the view, `high` is at most 0.5 - 0.05 - 0.3 = 0.15.
    const Vec2 goal = kept(*_focus - Vec2{0, high * seen_height});
    const float aside = std::max(0.0f, (seen.x - _subject.x * _figure_scale) / 2);
    // The start may lie beside the goal by no more than the free room next to the subject, so that
    // a wide face isn't cut off when the move begins.
    const Vec2 most{std::min(STARTS_BESIDE.x * seen.x, aside), STARTS_BESIDE.y * seen.y},
        beside = room * (PAN_FROM - PAN_TO) / 2;
    const Vec2 start{std::clamp(beside.x, -most.x, most.x), std::clamp(beside.y, -most.y, most.y)};
    center = lerp_both(kept(goal + start), goal, along);
  }
  // Comes after the rest, since it has to win over pan and focus: the upper edge of the view may
  // not pass the figure's top.
  center.y = std::min(center.y, _figure_top - seen_height / 2);
  // The distance at which the field of view spans `seen_height`. Dividing by 360 instead of 180
  // gives half the angle in radians: 60 degrees become 0.52, which is 30 degrees.
  const Vec3 place{center.x, center.y, seen_height / 2 / std::tan(FOV / 360 * 3.14159265f)};
  const bool moved = place != _camera->position;
  _camera->position = place;
  // Swings from -`SWING` at the start through 0 halfway to +`SWING` at the end; the player's own
  // look is added on top.
  const Vec2 target = SWING * (2 * along - 1) + _look_offset;
  _kit->tilt({std::clamp(target.x, -1.0f, 1.0f), std::clamp(target.y, -1.0f, 1.0f)}, dt, Vec2{0.5f, 0.5f} + target / 2);
  // The kit card asks for redraws itself through `on_drawing_changed`; only a moved camera has to
  // be reported here.
  if (moved) _redraw_art();
}

Rect CardImmersive::visible_rect() const {
  if (size().y < 1) return {};
  // Solves the distance formula of `_apply_pose` for the height, so the answer fits the camera as
  // it stands now.
  const float height = 2 * _camera->position.z * std::tan(FOV / 360 * 3.14159265f);
  const Vec2 seen{height * size().x / size().y, height};
  return {Vec2{_camera->position.x, _camera->position.y} - seen / 2, seen};
}

// ---- Drawing ----

void CardImmersive::_redraw_art() {
  for (Control* part : {_ground, _figure, _eyes, _glow}) part->redraw();
}

Vertex CardImmersive::_corner(size_t layer, Vec2 uv) const {
  const Placed place = _place(layer);
  const KitCard::Pose pose = _kit->pose(get_text(_kit->layers()[layer], "name")), whole = _kit->pose("card");
  const float depth = static_cast<float>(get_real(_kit->layers()[layer], "depth")) * _kit->parallax() * DEPTH_BOOST;
  // Turns the rotation from radians into a share of the largest tilt, so that 1 stands for a full
  // lean.
  const Vec2 lean = Vec2{-_kit->rotation.y, _kit->rotation.x} / (MAX_TILT / 180 * 3.14159265f);
  const Vec2 shift = lean * (depth * LAYER_REACH * CardGeometry::POINTS.x) +
                     Vec2{pose.offset.x + whole.offset.x, -pose.offset.y - whole.offset.y} * CardGeometry::POINTS;
  // Pictures count downward and the scene upward: the uv (0, 0) becomes (-1, 1), the top left. The
  // rotation changes its sign for the same reason.
  const Vec2 from_middle =
      (Vec2{2 * uv.x - 1, 1 - 2 * uv.y} * place.half * pose.scale).rotated(-pose.rotation / 180 * 3.14159265f);
  // The layer's own pose acts around its center, then the whole card's scale acts around the
  // card's middle. The shift is added last and isn't scaled.
  const Vec2 point = (place.center + from_middle) * whole.scale + shift;
  const Vec3 seen(_kit->shown_transform() * glm::vec4(point.x, point.y, 0, 1));
  return {_camera->project(seen, size()), uv, {1, 1, 1, pose.opacity * whole.opacity}, _camera->position.z - seen.z};
}

void CardImmersive::_draw_eyes(Canvas& canvas) const {
  const TextureRef picture = _eyes_at.empty() ? nullptr : _picture(1);
  if (!picture) return;
  const Vec2 a = _eyes_at.position, b = _eyes_at.end();
  // The uvs are those of the figure's picture, so this part lies exactly on the figure below, and
  // the material leaves only its bright spots.
  canvas.quad({_corner(1, a), _corner(1, {b.x, a.y}), _corner(1, b), _corner(1, {a.x, b.y})}, picture);
}

void CardImmersive::_draw_glow(Canvas& canvas) {
  if (_eyes_at.empty() || !_picture(1) || size().y < 1) return;
  if (!_light) _compose_light();
  if (!_light) return;  // a web page is still loading for it; the next pose tries again
  const Vec2 a = _light_at.position, b = _light_at.end();
  std::array<Vertex, 4> corners{_corner(1, a), _corner(1, {b.x, a.y}), _corner(1, b), _corner(1, {a.x, b.y})};
  constexpr Vec2 UVS[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  // `_corner` returned uvs of the figure's picture. The light is a picture of its own and is drawn
  // whole, so they are replaced.
  for (size_t i = 0; i < corners.size(); ++i) corners[i].uv = UVS[i];
  canvas.quad(corners, _light);
}

// Many faint copies of the eyes around them, composed once: too much to draw in each frame.
void CardImmersive::_compose_light() {
  constexpr int AROUND = 10;
  constexpr float FARTHEST = 0.036f, DETAIL = 0.5f;  // it is soft
  const TextureRef picture = _picture(1);
  // Measured between opposite corners in the pose of this moment. The light keeps that size in
  // pixels, while `_light_at` lets it follow later poses.
  const Vec2 whole = _corner(1, {1, 1}).position - _corner(1, {0, 0}).position;  // of the figure's picture, as seen
  const Vec2 edge = Vec2{FARTHEST, FARTHEST} * size().y, eyes = _eyes_at.size * whole;
  const Color glow = SceneDress::accent_of(card).lightened(0.2f);
  Control copies;
  copies.material = _eyes->material;
  copies.on_draw.connect([&](Canvas& canvas) {
    // Three circles of ten copies each, fainter the wider they are: in a view 1000 high they lie
    // 9, 20 and 36 away from the eyes.
    for (const auto& [reach, light] : {std::pair(0.009f, 0.2f), {0.02f, 0.12f}, {FARTHEST, 0.07f}})
      for (int i = 0; i < AROUND; ++i) {
        const Vec2 aside = Vec2(1, 0).rotated(6.2831853f * static_cast<float>(i) / AROUND) * (reach * size().y);
        canvas.picture_part(picture, {edge + aside, eyes},
                            {_eyes_at.position * picture->size(), _eyes_at.size * picture->size()},
                            glow.with_alpha(light));
      }
  });
  const Vec2 units = eyes + edge * 2;
  _light = compose(copies, units, units * (DETAIL * Stage::get().pixels_a_unit()), false, true);
  // Back to shares of the figure's picture, for `_corner`: with a picture 1000 wide and a margin
  // of 36, the light begins 0.036 to the left of the eyes.
  _light_at = {_eyes_at.position - edge / whole, units / whole};
}

void CardImmersive::_draw_layer(Canvas& canvas, size_t layer) const {
  const TextureRef picture = _picture(layer);
  if (!picture) return;
  // A background, or a figure at full size, needs no faded sides, so a single quad will do.
  if (layer == 0 || _figure_scale >= 1)
    return canvas.quad({_corner(layer, {0, 0}), _corner(layer, {1, 0}), _corner(layer, {1, 1}), _corner(layer, {0, 1})},
                       picture);

  // The figure's sides are inside the window. They fade out where the picture is cut off, and over a longer way further
  // down, where the figure is dark anyway.
  constexpr int COLUMNS = 12, ROWS = ArtFacts::HEIGHTS;
  const auto& cut = ArtFacts::of(_kit->layer_file(layer)).cut;
  const auto at = [&](int column, int row) {
    const float u = static_cast<float>(column) / COLUMNS, v = static_cast<float>(row) / ROWS;
    // The fade is 0.14 wide down to 0.4 of the height, 0.27 at 0.6, and 0.4 from 0.8 on.
    const float width = SIDE_FADE + (FOOT_FADE - SIDE_FADE) * smooth_step(std::clamp((v - 0.4f) / 0.4f, 0.0f, 1.0f));
    Vertex corner = _corner(layer, {u, v});
    // Takes the alpha to 0 over the lowest 0.15 of the picture, whether or not its sides are cut.
    corner.color.a *= smooth_step(std::min(1.0f, (1 - v) / END_FADE));
    // Side 0 is the left one and side 1 the right. A `cut` of 0 leaves the edge as it is, 1 makes
    // it fully transparent. Rows run up to and including `ROWS`, so each side needs one entry more
    // than there are rows of cells.
    for (const auto& [side, within] : {std::pair(0, u), {1, 1 - u}})
      corner.color.a *= 1 - cut[side][row] * (1 - smooth_step(std::min(1.0f, within / width)));
    return corner;
  };
  std::vector<Vertex> triangles;
  for (int row = 0; row < ROWS; ++row)
    for (int column = 0; column < COLUMNS; ++column) {
      const Vertex a = at(column, row), b = at(column + 1, row), c = at(column + 1, row + 1), d = at(column, row + 1);
      // Two triangles for each cell, which share the diagonal from `a` to `c`. Neighboring cells
      // compute the same values at shared points, so no seams appear.
      triangles.insert(triangles.end(), {a, b, c, a, c, d});
    }
  canvas.triangles(triangles, picture);
}

// ---- Looking around ----

void CardImmersive::drag_by(Vec2 pixels) {
  // The offset adds up and stays after the drag; it shows with the next `_apply_pose`. The limit
  // spares the player from dragging back through a way that had no effect.
  const Vec2 look = _look_offset + pixels * DRAG_LOOK;
  _look_offset = {std::clamp(look.x, -1.0f, 1.0f), std::clamp(look.y, -1.0f, 1.0f)};
}

void CardImmersive::input(InputEvent& event) {
  if (embedded) return;
  if (event.type == InputEvent::Type::motion && _pressed) {
    drag_by(event.relative);
    // Once set, this lasts until the next press: a drag that returns to its start is still no tap.
    _dragged = _dragged || (event.position - *_pressed).length() > TAP_SLOP;
    event.take();
  }
  if (event.type != InputEvent::Type::mouse_button || event.button != MouseButton::left) return;
  event.take();
  // A release closes the view only if its press arrived here too and the pointer stayed within
  // `TAP_SLOP`. The exchange forgets the press in either case, so later motion no longer turns the
  // view.
  if (event.pressed) {
    _pressed = event.position, _dragged = false;
  } else if (std::exchange(_pressed, std::nullopt) && !_dragged) {
    close();
  }
}

void CardImmersive::early_input(InputEvent& event) {
  if (_closed || !shown()) return;
  if (!GameInput::is_cancel(event) && event.type != InputEvent::Type::back) return;
  // Taken before closing, so that the same key doesn't also act on the screen below.
  event.take();
  close();
}

}  // namespace qm

/*
 * Draws flames and halos as flat controls over the 3D table. The constructors choose pictures,
 * colours and shader values; place() projects a point of the table through the eye and sizes
 * everything by the pixels a unit takes there, so it has to run before the first sight and after
 * each camera move. The eye is held by reference and must outlive these controls.
 */
#include "ui/table/fire3d.h"

#include "scene/tween.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

// In units of the table: at 100 pixels a unit the flame is 46 by 55 pixels.
constexpr Vec2 FLAME{0.46f, 0.55f};
constexpr float GLOW = 1.15f, HALO = 0.55f;

TextureRef fire_picture(const char* name) { return Texture::load(std::string("assets/ui/table/") + name + ".webp"); }

}  // namespace

// A picture that faces the player, drawn by its own shader.
class Fire3D::Picture : public Control {
 public:
  Picture(const char* picture, Color tint_, Blend blend_) : _picture(fire_picture(picture)) {
    pointer = Pointer::ignore;
    own_tint = tint_, blend = blend_;
  }
  void draw(Canvas& canvas) override { canvas.picture(_picture, {{}, size()}); }

 private:
  TextureRef _picture;
};

// The motion setting is read here once; a later change doesn't reach a fire that already burns.
Fire3D::Fire3D(const TableEye& eye, const BoardSet3D::Fire& fire, Color embers, bool with_embers)
    : _eye(eye), _fire(fire), _ember_color(embers), _with_embers(with_embers && Fx::motion_on()) {
  pointer = Pointer::ignore;
  _glow = &add<Picture>("spot", Color(1, 0.45f, 0.14f, 0.62f), Blend::add);
  _flame = &add<Picture>("flame", Color(1, 1, 1), Blend::normal);
  _flame->material = Fx::material("flame_3d");
  _flame->material->set("phase", fire.phase);
  _flame->material->set("speed", Fx::motion_on() ? 1.0f : 0.0f);
}

void Fire3D::place() {
  const float unit = _eye.pixels_a_unit(_fire.foot);
  const Vec2 foot = _eye.pixel_of(_fire.foot), middle = foot - Vec2{0, FLAME.y * unit / 2};
  // The control itself has no size and sits on the foot, so its children are placed by their
  // distance from there. At 100 pixels a unit the flame starts at (-23, -55) and the glow, centred
  // on the flame's middle, at (-57.5, -85) with a side of 115.
  set_rect({foot, {}});
  _flame->set_rect({Vec2{-FLAME.x / 2, -FLAME.y} * unit, FLAME * unit});
  _glow->set_rect({middle - foot - Vec2{GLOW, GLOW} * unit / 2, Vec2{GLOW, GLOW} * unit});
  if (_with_embers) _rise();
}

// Sizes and speeds of particles are in pixels, so a new camera distance needs a new emitter. The
// former one is freed and its embers with it.
void Fire3D::_rise() {
  const float unit = _eye.pixels_a_unit(_fire.foot);
  ParticleLook look;
  look.amount = 10, look.lifetime = 3.2, look.one_shot = false, look.run_ahead = 2.5;
  look.box = Vec2{0.1f, 0.06f} * unit, look.spread = 0.38f;
  look.speed_min = 0.12f * unit, look.speed_max = 0.32f * unit;
  look.gravity = Vec2{0.04f, -0.05f} * unit;
  look.size_min = 0.025f * unit, look.size_max = 0.06f * unit;
  look.color = _ember_color.lightened(0.25f);
  look.color_over_life = {{0, {1, 1, 1, 0}}, {0.1f, {1, 1, 1}}, {0.6f, {1, 0.8f, 0.6f, 0.8f}}, {1, {1, 0.5f, 0.3f, 0}}};
  look.texture = Fx::dot(), look.blend = Blend::add;
  if (_embers) _embers->free_later();
  _embers = &add<Particles>(look);
  _embers->pointer = Pointer::ignore;
  _embers->set_position({0, -FLAME.y * unit * 0.8f});
}

// The flame takes its small size at once, before the delay. The fade starts from the present
// alpha, which isn't set to 0 here, and takes 0.175 s of the 0.35 s that the growth lasts.
void Fire3D::catch_fire(double delay) {
  constexpr double SECONDS = 0.35;
  if (!Fx::flights_on()) return set_alpha(1);
  // The pivot is the middle of the lower edge, so the flame grows up from its foot.
  _flame->display().pivot = {0.5f, 1};
  _flame->display().scale = {0.4f, 0.2f};
  Tween& burning = tween(*this);
  if (delay > 0) burning.wait(delay);
  burning.to(SECONDS / 2, alpha_of(*this), 1.0f);
  burning.with().to(SECONDS, zoom_of(*_flame), Vec2(1, 1)).curve(Curve::back_out);
}

Halo3D::Halo3D(const TableEye& eye, const BoardSet3D::Drop& drop) : _eye(eye), _middle(drop.middle) {
  pointer = Pointer::ignore;
  blend = Blend::add;
  material = Fx::material("halo_3d");
  material->set("light", drop.tint), material->set("strength", 0.5f);
  material->set("flicker", Fx::motion_on() ? 0.1f : 0.0f), material->set("phase", drop.middle.x);
  // A plain white area; the material gives it its look.
  on_draw.connect([this](Canvas& canvas) { canvas.rect({{}, size()}, {1, 1, 1}); });
}

void Halo3D::place() {
  // At 100 pixels a unit this is 55 by 82.5 pixels, centred on the drop.
  const Vec2 size = Vec2{HALO, HALO * 1.5f} * _eye.pixels_a_unit(_middle);
  set_rect({_eye.pixel_of(_middle) - size / 2, size});
}

}  // namespace qm

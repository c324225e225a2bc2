/*
 * Builds a small scene around one pack and poses it anew on each update. setup() has to succeed
 * first: until it has made the pack, tears only leave their numbers behind, and bursts and updates
 * do nothing. The owner's calls set the tear, the pen and the direction; update() turns these into
 * a pose through _pose() or, once burst() has been called, through _burst_pose(). The burst also
 * raises a flare and a shake, which die away in update() and drive the camera, the lamps and
 * whatever glows.
 */
#include "ui/packs/pack_stage_3d.h"

#include <algorithm>
#include <cmath>

#include "base/platform.h"
#include "scene/gpu_name.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/packs/pack_art.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

// Seconds from the start of the burst until the control hides itself and stops updating.
constexpr float BURST_OVER = 1.5f;

// Progress, 0 to 1, of a movement that lasts from `from` to `to`
float share_of(float now, float from, float to, Curve curve = Curve::linear) {
  // Clamping comes before easing, so a movement that hasn't begun gives the curve 0 and a finished
  // one gives it 1. That lets _burst_pose() work from the time alone, with no record of which
  // movements are running.
  return ease(curve, std::clamp((now - from) / (to - from), 0.0f, 1.0f));
}
Vec3 mix(Vec3 from, Vec3 to, float share) { return from + (to - from) * share; }
float mix(float from, float to, float share) { return from + (to - from) * share; }

Surface3DRef metal(Color color, float metallic, float roughness) {
  return std::make_shared<Surface3D>(Surface3D{.color = color, .metallic = metallic, .roughness = roughness});
}

}  // namespace

// Tests the model of the standard pack only, so setup() can still return false for another kind.
bool PackStage3D::available() { return !no_display() && Fx::flights_on() && PackModel::of("standard"); }

PackStage3D::PackStage3D() {
  name = "PackStage3D";
  updates(true);
}

// ----- Building

PackFinish PackStage3D::_finish(const std::string& kind, const std::string& id) {
  // An empty id means the kind's default finish; a given one goes through sanitize() first.
  return PackFinishes::entry(id.empty() ? PackFinishes::kind_default(kind) : PackFinishes::sanitize(id, kind), kind);
}

TextureRef PackStage3D::wrapper(const std::string& kind, const std::string& finish) {
  const std::string file = _finish(kind, finish).texture;
  return file.empty() ? PackView::picture_of(kind) : Texture::load(file);
}

bool PackStage3D::setup(const std::string& kind, bool cinematic, const std::string& finish_id) {
  const Model3DRef model = PackModel::of(kind);
  // Leaves before anything is built, so the caller can free the stage and show something else.
  if (!model) return false;
  const PackFinish finish = _finish(kind, finish_id);
  // Set before _light() and _build_dais(), which both derive their colours from the accent.
  _cinematic = cinematic, _accent = finish.accent;
  set_samples(cinematic && draws_in_software() ? 0 : 2);  // at the size of a whole window they cost too much there
  world.camera().name = "StageCamera";
  world.camera().field_of_view = FOV, world.camera().farthest = 40;
  _light();
  _pivot = &world.add<Node3D>();
  _pivot->name = "PackPivot";
  _pack = &_pivot->add<PackModel>(*model, finish, _printed(kind, finish_id, cinematic));
  // A child of the pack, so it leans, recoils and drops along with the body.
  _mouth = &_pack->add<Item3D>(Shape3D::upright({0.9f, 0.22f}));
  _mouth->position = {0, PackModel::HINGE, 0.035f}, _mouth->priority = 2, _mouth->blend = Blend::add;
  // Clear in the middle and at the rim and brightest halfway, which makes a ring of light rather
  // than a spot.
  _mouth->texture = radial_gradient({{0, {1, 1, 1, 0}}, {0.5f, {1, 1, 1}}, {1, {1, 1, 1, 0}}}, 64);
  if (cinematic) _build_dais();
  set_framing(_pack_share, _raised);
  // A step of zero passes the visibility test in update(), so pose, camera and glow are set even
  // while the stage isn't seen.
  update(0);
  return true;
}

// The wrapper with the name that the game writes on it, so that light falls on both.
TextureRef PackStage3D::_printed(const std::string& kind, const std::string& finish, bool cinematic) {
  const TextureRef picture = wrapper(kind, finish);
  if (!picture) return nullptr;
  constexpr Vec2 SIZE{640, 1000};
  Control sheet;
  sheet.add<PictureBox>(picture, PictureBox::Mode::stretch).cover();
  auto& words = sheet.add<PackWords>(kind);
  words.set_letters(cinematic ? PackWords::LARGE : PackWords::SMALL);
  words.cover();
  // 640 * 1.59 is about 1018, which stays just below that width.
  constexpr float LARGER = 1.59f;  // a width of 1024 would make software renderers compile their shaders again
  return compose(sheet, SIZE, cinematic ? SIZE * LARGER : SIZE);
}

void PackStage3D::_light() {
  // Comes first, so that the sun, horizon and lamps set below prevail over whatever it sets.
  PackModel::light(world);
  world.suns[2] = {.from = {0.53f, 0.14f, -0.84f}, .color = _accent.lightened(0.2f), .energy = 0.5f};  // from behind
  const Color horizon = _accent * Color(0.55f, 0.55f, 0.55f);
  world.room.horizon = horizon;
  // The place of this lamp is missing here because _pose() moves it on each update. The other lamp
  // stands still and takes its energy from _glow().
  world.lamps[0] = {.color = {1, 0.95f, 0.88f}, .range = 5, .falloff = 1.4f, .shine = 0.4f};
  world.lamps[1] = {.place = {0, PackModel::HINGE, 0.4f}, .color = _accent.lightened(0.55f), .range = 6.5f};
}

// Motes rise around it.
void PackStage3D::_build_dais() {
  constexpr float TOP = -1.06f;
  _dais = &world.add<PackDais>(PackDais::Measures{.radius = 1.09f, .rim = 0.115f, .top = TOP, .sides = 24});
  _dais->set_color(_accent);
  if (_dais->runes) _dais->runes->set("spin", 0.12f);
  auto& shadow = world.add<Item3D>(Shape3D::flat({1.5f, 0.9f}));
  shadow.position = {0, TOP - 0.02f, 0.05f}, shadow.priority = 1;
  shadow.texture = radial_gradient({{0, {0, 0, 0, 0.85f}}, {0.35f, {0, 0, 0, 0.6f}}, {1, {0, 0, 0, 0}}}, 128);

  const Color dust = _accent.lightened(0.35f);
  auto& motes = world.add<Particles3D>(ParticleLook3D{.amount = 34,
                                                      .lifetime = 4.6,
                                                      .one_shot = false,
                                                      .run_ahead = 4.6,
                                                      .radius = 1.05f,
                                                      .spread = 0.6f,
                                                      .speed_min = 0.06f,
                                                      .speed_max = 0.24f,
                                                      .gravity = {0, 0.08f, 0},
                                                      .size_min = 0.018f,
                                                      .size_max = 0.046f,
                                                      .color = dust});
  motes.position.y = -0.2f, motes.priority = 2;
}

// Works back from the height that should be visible to the camera's distance. With a share of 0.5,
// twice the pack's height is visible, and at half of 30 degrees that takes a distance of about
// 3.73 pack heights.
void PackStage3D::set_framing(float pack_share, float raised) {
  constexpr float HALF = FOV * 3.14159265f / 360;
  _pack_share = std::clamp(pack_share, 0.25f, 0.99f), _raised = raised;
  const float seen = PackModel::HEIGHT / _pack_share;
  _base_distance = seen / (2 * std::tan(HALF));
  // During the burst _burst_pose() sets the distance as a multiple of _base_distance, so a new
  // framing still takes effect there.
  if (!_bursting) _distance = _base_distance;
  // The pack stays where it is; the camera sinks, and so the pack appears higher.
  _height = -raised * seen;
  world.camera().position = {0, _height, _distance};
}

// ----- Driving it

TearSwipe::Seam PackStage3D::seam_line_local() const {
  // Before setup() the seam shrinks to a single point in the middle of the control.
  if (!_pivot) return {size() / 2, size() / 2};
  const Transform3D pose = _pivot->global_transform();
  const auto seen = [&](Vec3 point) { return place_of(Vec3(pose * glm::vec4(point, 1))); };
  return {seen(PackModel::SEAM[0]), seen(PackModel::SEAM[1])};
}

void PackStage3D::set_tear(float share, float pen) {
  // A negative pen follows the tear: a share of 0.4 alone puts the pen at 0.4 too, while a pen of
  // 0.7 is kept as it is. Both are stored even when there is no pack yet.
  _tear = std::clamp(share, 0.0f, 1.0f), _pen = pen < 0 ? _tear : std::min(pen, 1.0f);
  if (!_pack) return;
  _pack->set_tear(_pen, _direction);
  if (_pack->seam) _pack->seam->set("progress", _pen);
  for (const Surface3DRef& glow : _pack->glows)
    glow->glow_energy = 0.55f + 0.18f * static_cast<float>(std::sin(2.1 * _time)) + 4 * _flare;
}

void PackStage3D::set_tear_dir(int direction) {
  _direction = direction >= 0 ? 1 : -1;
  if (_pack) _pack->set_tear(_pen, _direction);
}

void PackStage3D::burst() {
  if (_bursting || !_pack) return;
  _bursting = true, _idle = false;
  _flare = 1, _shake = 0.65f, _distance = _base_distance;
  // _burst_pose() starts from these values. Without them the pack and the passing light would jump
  // when the burst begins.
  _leant = _pivot->rotation, _stood = _pivot->position, _swept = world.lamps[0].energy;
  set_tear(1);
  if (!_cinematic) return;
  const auto fly = [&](ParticleLook3D look) {
    look.released_at_once = 0.94f;
    auto& swarm = world.add<Particles3D>(look);
    swarm.position = {0, PackModel::HINGE, 0.2f}, swarm.priority = 3;
  };
  fly({.amount = 90,
       .lifetime = 1.2,
       .speed_min = 1.2f,
       .speed_max = 4.4f,
       .gravity = {0, -2.2f, 0},
       .size_min = 0.018f,
       .size_max = 0.057f,
       .color = _accent.lightened(0.35f)});
  fly({.amount = 46,
       .lifetime = 1.35,
       .speed_min = 1,
       .speed_max = 3.6f,
       .gravity = {0, -2.6f, 0},
       .size_min = 0.6f,
       .size_max = 1.4f,
       .spin_min = -10.8f,
       .spin_max = 10.8f,
       .box = {0.022f, 0.004f, 0.034f},
       .surface = metal({0.86f, 0.64f, 0.26f}, 1, 0.22f)});
}

// ----- Each frame

void PackStage3D::update(double dt) {
  // Out of sight both clocks stand still, so a sway or a burst goes on later from where it
  // stopped.
  if (!_pack || (dt > 0 && !seen())) return;
  const auto passed = static_cast<float>(dt);
  _time += dt;
  // The burst's flare is gone after about 0.59 s and its shake after about 0.27 s.
  _flare = std::max(0.0f, _flare - 1.7f * passed), _shake = std::max(0.0f, _shake - 2.4f * passed);
  if (_bursting)
    _burst_time += dt, _burst_pose();
  else
    _pose(passed);
  // Squared, so the shake dies away quickly: 0.65 gives about 0.023 units at first, half of it
  // only a quarter of that.
  const float jitter = _shake * _shake * 0.055f;
  const auto t = static_cast<float>(_time);
  world.camera().position = {jitter * std::sin(97 * t), _height + jitter * std::cos(83 * t), _distance};
  _glow();
}

// A tear leans the pack; without one it sways.
void PackStage3D::_pose(float passed) {
  const auto t = static_cast<float>(_time);
  // A tear goes before the sway. With neither, the pivot keeps its last pose while the lamp below
  // still moves.
  if (_tear > 0.001f) {
    // The sideways turn grows with the tear, but the tilt is greatest halfway, at 0.03, and back
    // to 0 when the tear is complete.
    const Vec3 leant(0.02f * _tear, static_cast<float>(-_direction) * 0.06f * _tear,
                     0.03f * std::sin(3.14159265f * _tear));
    // Covers 16 % of the remaining way per update, so the pack glides out of its sway instead of
    // jumping into the lean.
    _pivot->rotation = mix(_pivot->rotation, leant, 0.16f);
    _pivot->position.y *= 0.8f;
  } else if (_idle) {
    _pivot->rotation = {0.045f * std::sin(0.51f * t + 0.7f), std::sin(0.72f * t) * (_cinematic ? 0.26f : 0.2f),
                        0.012f * std::sin(0.43f * t)};
    _pivot->position = {0, 0.035f * std::sin(1.05f * t), 0};
    // The rotation has just been set anew, so what _lean() adds to it doesn't pile up from frame
    // to frame.
    if (_follows) _lean(passed);
  }
  world.lamps[0].place = {1.55f * std::sin(1.15f * t), 0.1f + 0.35f * std::sin(0.7f * t), 1.75f};
  world.lamps[0].energy = 0.22f * (0.72f + 0.22f * std::sin(2.3f * t));
}

void PackStage3D::_lean(float passed) {
  constexpr float MOST = 0.07f, HASTE = 20;  // radians; nearly there after 0.12 s
  // Maps the control to -1 to 1 on both axes: in a width of 400, a pointer at 300 gives 0.5.
  // Outside, or on touch, the target is 0 and the pack turns back.
  const Vec2 at = to_local(Stage::get().pointer()) / size() * 2 - Vec2(1, 1);
  const bool over = std::abs(at.x) < 1 && std::abs(at.y) < 1 && !TouchKit::is_touch();
  _towards += ((over ? at : Vec2()) - _towards) * std::min(1.0f, HASTE * passed);
  _pivot->rotation += Vec3(_towards.y, _towards.x, 0) * MOST;
}

// The top flies off, the body recoils and drops, and all fades. Where two movements turn it, the later one prevails.
void PackStage3D::_burst_pose() {
  const auto t = static_cast<float>(_burst_time), way = static_cast<float>(_direction);
  // The camera jumps in to 0.88 of its distance, swings out to 1.05 and settles at 1. Each piece
  // starts at the value where the one before it ends, so that nothing jerks.
  _distance = _base_distance * (t < 0.08f   ? mix(1, 0.88f, share_of(t, 0, 0.08f, Curve::cubic_out))
                                : t < 0.44f ? mix(0.88f, 1.05f, share_of(t, 0.08f, 0.44f, Curve::cubic_out))
                                            : mix(1.05f, 1, share_of(t, 0.44f, 0.94f, Curve::sine_in_out)));
  _pivot->rotation = mix(_leant, {0, 0, 0}, share_of(t, 0, 0.1f));
  _pivot->position = mix(_stood, {0, 0, 0}, share_of(t, 0, 0.1f));

  const float flies = share_of(t, 0, 0.26f, Curve::cubic_out);
  Node3D& top = *_pack->hinge;
  top.rotation = Vec3(0.7f, 2.15f * way, 1.35f * way) * flies;
  top.position = mix({0, PackModel::HINGE, 0}, {2.05f * way, 2.7f, 0}, flies);
  const float shrunk = mix(1, 0.8f, share_of(t, 0, 0.26f));
  top.scale = {shrunk, shrunk, shrunk};
  // Vanishes at the moment its flight ends, at 0.26 s.
  top.visible = t < 0.26f;

  // Thrown back within 0.07 s, then partly caught. The time passed in stops at 0.12 s, well before
  // the catch ends at 0.19, and the drop takes over from that pose.
  const auto recoil = [&](float at) {
    const Vec3 thrown(0.1f, 0.92f * way, -0.2f * way), caught(0.04f, 0.3f * way, -0.06f * way);
    return at < 0.07f ? thrown * share_of(at, 0, 0.07f, Curve::cubic_out)
                      : mix(thrown, caught, share_of(at, 0.07f, 0.19f, Curve::cubic_out));
  };
  constexpr float DROPS = 0.12f, GONE = 0.46f;
  const float drops = share_of(t, DROPS, GONE, Curve::cubic_in);
  _pack->rotation = mix(recoil(std::min(t, DROPS)), {0, 0.12f * way, 0}, share_of(t, DROPS, GONE));
  _pack->position = Vec3(0, -2.25f, 0.3f) * drops;
  // Both branches give 1.12 at 0.12 s, where the swelling hands over to the shrinking.
  const float size =
      t < DROPS ? mix(1, 1.12f, share_of(t, 0, 0.07f, Curve::cubic_out)) : mix(1.12f, 0.76f, share_of(t, DROPS, GONE));
  _pack->scale = {size, size, size};
  _pack->visible = t < GONE;

  world.lamps[0].energy = _swept * (1 - share_of(t, 0, 0.22f));
  set_alpha(1 - share_of(t, 1.08f, BURST_OVER));
  if (t >= BURST_OVER) hide(), updates(false);
}

// What glows follows the tear and the flash of the burst.
void PackStage3D::_glow() {
  const auto t = static_cast<float>(_time);
  world.lamps[1].energy = 1.5f * _flare;
  // The mouth lights up with the flare alone, so a tear in progress doesn't show it.
  const float open = std::min(0.9f * _flare, 1.0f);
  _mouth->visible = open > 0.01f;
  _mouth->tint = _accent.lightened(0.5f).with_alpha(open * (0.62f + 0.28f * std::sin(6 * t)));
  // The art, the seam and the dais may be missing, hence the tests; a pack without them still
  // glows through its lamps.
  if (_pack->art) {
    _pack->art->set("open_glow", 0.3f * _tear + 0.55f * _flare);
    _pack->art->set("holo_strength", 0.15f + 0.06f * std::abs(std::sin(0.6f * t)) + 0.5f * _flare);
  }
  if (_pack->seam) {
    _pack->seam->set("progress", _pen);
    _pack->seam->set("pulse", 0.5f + 0.5f * std::sin(9 * t)), _pack->seam->set("flare", _flare);
  }
  for (const MaterialRef& gem : _pack->gems)
    gem->set("pulse", 0.22f + 0.22f * std::sin(2 * t) + 1.1f * _tear + 1.6f * _flare);
  for (const Surface3DRef& glow : _pack->glows) glow->glow_energy = 0.55f + 6.5f * _tear + 6 * _flare;
  if (_dais) _dais->flash(_flare);
}

}  // namespace qm

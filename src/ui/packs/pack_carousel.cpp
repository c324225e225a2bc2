/*
 * Shows pack finishes on a ring that can be dragged, stepped or tapped, and reports the one at the
 * front. build() fills the ring and makes a 3D scene, or a flat picture of the selected finish
 * where 3D is not available. Turning changes _ring.offset; _turned() then compares the ring's
 * front with _front and announces a new selection, and _place() moves the packs to their angles.
 * In the 3D scene update() calls _place() as time passes, which also eases size, lift and
 * brightness towards their goals.
 */
#include "ui/packs/pack_carousel.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "core/player/match_config.h"
#include "scene/gpu_name.h"
#include "scene/space/world_view.h"
#include "scene/widgets.h"
#include "ui/packs/pack_art.h"
#include "ui/packs/pack_dais.h"
#include "ui/packs/pack_model.h"
#include "ui/packs/pack_stage_3d.h"

namespace qm {

namespace {

constexpr float HALF_TURN = 3.14159265f, RADIUS = 2.5f, FIELD = 32;  // FIELD: the camera's, in degrees

// Rises from 0 at `from` to 1 at `to`, level at both ends and constant beyond them. A quarter of
// the way gives 0.0625 * 2.5 = 0.156.
float smooth(float from, float to, float x) {
  const float u = std::clamp((x - from) / (to - from), 0.0f, 1.0f);
  return u * u * (3 - 2 * u);
}

}  // namespace

PackCarousel::PackCarousel() {
  name = "PackCarousel";
  focus_mode = FocusMode::all;
  clip = Clip::rect;
  updates(true);
}

// ----- Building

void PackCarousel::build(const std::string& kind, std::vector<PackFinish> finishes, int64_t seed,
                         std::string_view preselected) {
  _kind = kind, _finishes = std::move(finishes);
  // A turn or a drag from before must not go on changing the offset of the new ring.
  if (_turning) _turning->stop();
  _drag.reset();
  clear();
  // clear() has removed the controls and scene nodes these point to. The later code takes null as
  // "not there", so they must be reset before the early return for an empty ring.
  _space = nullptr, _shadows = nullptr, _glow = nullptr, _motes = nullptr, _dais = nullptr, _flat = nullptr;
  _entries.clear();

  std::vector<std::string> ids;
  for (const PackFinish& finish : _finishes) ids.push_back(finish.id);
  _ring.build(ids, seed);
  if (_ring.empty()) return;
  const bool known = std::find(ids.begin(), ids.end(), preselected) != ids.end();
  _ring.start_at(known ? preselected : PackFinishes::default_for(kind, MatchConfig::saved_card_back()));
  // Set here directly, so building does not call selection_changed; the first call comes with the
  // first turn to another entry.
  _front = _ring.front();
  if (PackStage3D::available()) {
    _build_space();
  } else {
    _flat = &add<PictureBox>();
    _flat->name = "PackCarouselFlat", _flat->pointer = Pointer::ignore;
  }
  resized();
  _show_selection();
  // A share of 1 puts the packs at their goals at once, so they do not ease in from their starting
  // values.
  _place(1);
}

const PackFinish& PackCarousel::_finish(int index) const {
  const std::string& id = _ring.ids()[static_cast<size_t>(index)];
  // The result of the search is used without a check, so each id in the ring must belong to
  // _finishes. build() makes both from the same list.
  return *std::find_if(_finishes.begin(), _finishes.end(), [&](const PackFinish& one) { return one.id == id; });
}

void PackCarousel::_build_space() {
  _space = &add<WorldView>();
  if (!draws_in_software()) _space->set_samples(2);
  World3D& world = _space->world;
  const Color accent = _finish(_front).accent;
  world.camera().name = "CarouselCamera";
  world.camera().position = {0, 0.42f, 8.75f};
  world.camera().look_at({0, 0, 0});
  PackModel::light(world);
  world.suns[2] = {.from = {0.5f, 0.14f, -0.86f}, .color = accent, .energy = 0.5f};
  world.room.horizon = {0.24f, 0.2f, 0.34f};
  _build_table(accent);
  const Model3DRef model = PackModel::of("standard");
  for (int i = 0; i < static_cast<int>(_ring.ids().size()); ++i) {
    const PackFinish& finish = _finish(i);
    // The holder takes the place and angle on the ring, the node inside it the floating and the
    // size, so that neither overwrites the other.
    auto& holder = world.add<Node3D>();
    holder.name = "PackHolder_" + std::to_string(i);
    auto& floats = holder.add<Node3D>();
    floats.name = "PackFloat";
    auto& pack = floats.add<PackModel>(*model, finish, PackModel::small_picture(finish));
    pack.seal();
    // The last value is the phase: 0.4, 2.03, 3.66 and so on, which keeps neighbors from floating
    // in step.
    _entries.push_back({&holder, &floats, &pack, 1.63f * static_cast<float>(i) + 0.4f});
  }
}

void PackCarousel::_build_table(Color accent) {
  World3D& world = _space->world;
  _dais = &world.add<PackDais>(PackDais::Measures{.radius = 3.08f, .rim = 0.17f, .top = -1.11f, .sides = 72});
  if (_dais->runes)
    _dais->runes->set("spin", 0.08f), _dais->runes->set("ground", 0.8f), _dais->runes->set("nibs", 0.0f);

  std::vector<Shape3D::Part> spots;
  for (int i = 0; i < static_cast<int>(_ring.ids().size()); ++i) {
    const float angle = static_cast<float>(i) * _ring.step();
    Node3D spot;
    // The spots lie at the packs' angles for an offset of 0 and are joined into one shape.
    // _place() then turns them all with a single rotation by the offset.
    spot.position = {RADIUS * std::sin(angle), 0, RADIUS * std::cos(angle)}, spot.rotation.y = angle;
    spots.push_back({Shape3D::flat({1.5f, 0.7f}), spot.transform()});
  }
  auto& shadows = world.add<Item3D>(Shape3D::joined(spots));
  shadows.texture = radial_gradient({{0, {0, 0, 0, 0.8f}}, {0.4f, {0, 0, 0, 0.5f}}, {1, {0, 0, 0, 0}}}, 64);
  shadows.position.y = -1.13f, shadows.priority = 1;
  _shadows = &shadows;

  _glow = &world.add<Item3D>(Shape3D::upright({3.6f, 4.2f}));
  _glow->name = "SelectionGlow", _glow->faces_camera = true, _glow->blend = Blend::add, _glow->priority = 2;
  _glow->position = {0, 0, 2.1f};
  // The gradient is white, because _place() tints it with the accent of the pack at the front.
  _glow->texture = radial_gradient({{0, {1, 1, 1, 0.55f}}, {0.45f, {1, 1, 1, 0.22f}}, {1, {1, 1, 1, 0}}}, 128);
  _motes = &world.add<Particles3D>(ParticleLook3D{.amount = 48,
                                                  .lifetime = 5,
                                                  .one_shot = false,
                                                  .run_ahead = 5,
                                                  .radius = 3.2f,
                                                  .ring = 0.4f,
                                                  .ring_height = 0.2f,
                                                  .spread = 0.7f,
                                                  .speed_min = 0.06f,
                                                  .speed_max = 0.25f,
                                                  .gravity = {0, 0.06f, 0},
                                                  .size_min = 0.03f,
                                                  .size_max = 0.07f,
                                                  .color = accent.lightened(0.35f)});
  _motes->position.y = 0.1f, _motes->priority = 3;
}

void PackCarousel::resized() {
  constexpr float ABOVE = 110, BELOW = 230;
  if (_space) _frame_packs();
  const float top = std::max(ABOVE, _top), foot = std::min(size().y - BELOW, _foot);
  // In a low window the foot may come above the top; the height is then 0 and not negative.
  if (_flat) _flat->set_rect({0, top, size().x, std::max(0.0f, foot - top)});
}

void PackCarousel::keep_between(float top, float foot) {
  _top = top, _foot = foot;
  resized();
}

// When the packs must stand higher than the middle, the view extends above the window.
void PackCarousel::_frame_packs() {
  constexpr float UPPER = 0.235f, LOWER = 0.775f;  // ends of the front pack, in heights
  const float high = size().y, smaller = std::clamp((_foot - _top) / ((LOWER - UPPER) * high), 0.5f, 1.0f);
  // Extending the view upwards by `above` raises its middle by half of that, hence the factor 2.
  // With a height of 1000, _top 100 and _foot 700, `smaller` is 1 and the packs would end at 775;
  // `above` becomes 150, the middle rises by 75, and they end at 700.
  const float above = std::max(0.0f, 2 * (high * (0.5f + (LOWER - 0.5f) * smaller) - _foot)), whole = high + above;
  _space->set_rect({0, -above, size().x, whole});
  // `half` is the tangent of half the field of view. Dividing by `smaller` widens the view and so
  // shrinks the packs; the factor whole / high makes up for the taller view, which would otherwise
  // enlarge them.
  const float half = std::tan(FIELD * HALF_TURN / 360) / smaller * whole / std::max(high, 1.0f);
  _space->world.camera().field_of_view = std::atan(half) * 360 / HALF_TURN;
}

// ----- Turning

void PackCarousel::set_interactive(bool on) {
  pointer = on ? Pointer::stop : Pointer::ignore;
  if (on) return;
  _drag.reset();
  // The ring stays at the offset it has reached, which may be between two entries.
  if (_turning) _turning->stop();
}

void PackCarousel::snap_to_index(int index, bool animated) {
  if (!_ring.empty()) _turn_to(_ring.offset_of(index), animated);
}
// Stepping on from the last entry hands an index past the end to offset_of(), and stepping back
// from the first a negative one.
void PackCarousel::step(int entries, bool animated) { snap_to_index(_ring.front() + entries, animated); }

void PackCarousel::_turn_to(float offset, bool animated) {
  if (_turning) _turning->stop();
  if (!animated || !_space) {
    _ring.offset = offset;
    return _turned(), _place(1);
  }
  _turning = make_tween(*this);
  // The tween sets only the offset and the selection. The packs follow in update(), so their other
  // values keep easing during the turn.
  _turning->each(0.32, _ring.offset, offset, [this](float now) { _ring.offset = now, _turned(); })
      .curve(Curve::cubic_out);
}

// Each new entry at the front is a selection, also one of the same finish.
void PackCarousel::_turned() {
  if (_ring.front() == _front) return;
  // Must come first, since _show_selection() reads _front. A turn past several entries reports
  // those it finds at the front on its way.
  _front = _ring.front();
  _show_selection();
  selection_changed(selected_finish());
}

void PackCarousel::_show_selection() {
  const PackFinish& finish = _finish(_front);
  if (_flat) _flat->set_texture(finish.texture.empty() ? nullptr : Texture::load(finish.texture));
  if (_dais) _dais->set_color(finish.accent);
  if (_motes) _motes->tint = finish.accent.lightened(0.35f);
}

void PackCarousel::input(InputEvent& event) {
  constexpr float RADIANS_A_WIDTH = 2.5f * HALF_TURN, FASTEST = 16;
  constexpr double LEAST_TIME = 0.001;
  if (_ring.empty()) return;
  if (event.left_press()) {
    event.take();
    // A press catches a ring that is still turning, so that tween and pointer do not both set the
    // offset.
    if (_turning) _turning->stop();
    _drag = Drag{.x = event.position.x, .time = steady_seconds()};
    grab_focus();
  } else if (_drag && event.type == InputEvent::Type::motion) {
    // A drag over the whole width turns the ring by 450 degrees, so 100 of 1000 units make 45.
    const float way = event.position.x - _drag->x, turn = way / std::max(size().x, 1.0f) * RADIANS_A_WIDTH;
    // Two motions may carry the same time; the least duration prevents a division by zero.
    const double now = steady_seconds(), passed = std::max(now - _drag->time, LEAST_TIME);
    // The travel adds up ways in both directions, so a drag that returns to its start is still no
    // tap.
    _drag->x = event.position.x, _drag->time = now, _drag->travel += std::abs(way);
    _drag->speed = std::clamp(turn / static_cast<float>(passed), -FASTEST, FASTEST);
    _ring.offset += turn;
    _turned(), _place(1);
  } else if (_drag && event.left_release()) {
    event.take();
    _release(event.position);
  }
}

void PackCarousel::_release(Vec2 at) {
  constexpr float TAP_SLOP = 8;
  // Needs a drag, which input() has checked. It is taken out before anything else runs, so later
  // motions no longer turn the ring.
  const Drag over = *std::exchange(_drag, std::nullopt);
  if (over.travel < TAP_SLOP) return _tap(at);
  _turn_to(_ring.offset_after(over.speed), true);
}

void PackCarousel::_tap(Vec2 at) {
  constexpr float SEEN = -0.2f, NEAR = 0.16f, LEAST = 90;
  if (!_space || _entries.empty()) return;
  int nearest = -1;
  // How far from a pack's middle a tap still counts: 160 in a view of 1000 by 600, and 90 in one
  // of 400 by 300, where 0.16 would give only 64.
  float distance = std::max(NEAR * std::max(size().x, size().y), LEAST);
  for (int i = 0; i < static_cast<int>(_entries.size()); ++i) {
    // Leaves out packs turned more than about 101 degrees away from the front, which stand behind
    // the others.
    if (std::cos(_ring.angle(i)) < SEEN) continue;
    const float far = (_space->position() + _space->place_of(_entries[i].holder->position) - at).length();
    if (far < distance || (nearest < 0 && far == distance)) nearest = i, distance = far;
  }
  if (nearest == _ring.front()) return pack_activated(selected_finish());
  // A tap beside all packs settles the ring on its front entry, as the small movement of the tap
  // may have shifted it.
  nearest < 0 ? step(0) : snap_to_index(nearest);
}

// ----- Places and light

void PackCarousel::update(double dt) {
  constexpr float HASTE = 11;
  // While the view is not seen the time stands still too, so the floating goes on later from where
  // it was.
  if (!_space || dt <= 0 || !_space->seen()) return;
  _time += dt;
  // At 60 frames a second each frame covers 11 / 60, about 0.18, of the way that is left. The cap
  // keeps a frame longer than 1/11 second from going past the goal.
  _place(std::min(HASTE * static_cast<float>(dt), 1.0f));
}

// `share`: how much of the way to its goal each smoothed value moves.
void PackCarousel::_place(float share) {
  if (!_space) return;
  for (int i = 0; i < static_cast<int>(_entries.size()); ++i) _place(_entries[i], i, share);
  _shadows->rotation.y = _ring.offset;
  if (_entries.empty()) return;
  const Entry& front = _entries[static_cast<size_t>(_front)];
  // With the front pack at z = 2.5 the glow aims for 2.5 * 0.94 + 0.02 = 2.37, a little behind it.
  const Vec3 at = front.holder->position * 0.94f, goal(at.x, 0.02f, at.z + 0.02f);
  _glow->position += (goal - _glow->position) * share;
  _glow->tint = front.pack->accent.with_alpha(0.62f + 0.08f * static_cast<float>(std::sin(1.7 * _time)));
}

void PackCarousel::_place(Entry& entry, int index, float share) {
  const float angle = _ring.angle(index), t = static_cast<float>(_time), phase = entry.phase;
  const bool selected = index == _front;
  const auto move = [&](float& value, float goal) { value += (goal - value) * share; };
  // Place and angle are set without smoothing, so the packs stay on their shadows and under the
  // pointer; only size, lift and brightness lag behind.
  entry.holder->position = {RADIUS * std::sin(angle), 0, RADIUS * std::cos(angle)};
  entry.holder->rotation.y = angle;
  move(entry.scale, selected ? 1.06f : 1), move(entry.lift, selected ? 0.05f : 0);
  // Packs that are not selected go from 0.36 at the back, where the cosine is below -0.35, up to
  // 1.08 near the front. The selected one is brighter than that at 1.16.
  move(entry.brightness, selected ? 1.16f : 0.36f + 0.72f * smooth(-0.35f, 0.98f, std::cos(angle)));
  entry.floats->scale = Vec3(entry.scale);
  entry.floats->position.y = entry.lift + 0.035f * std::sin(1.1f * t + phase);
  // The tilts run at other rates than the rise and fall, so the movement does not visibly repeat.
  entry.floats->rotation = {0.024f * std::sin(0.8f * t + phase), 0, 0.018f * std::sin(0.63f * t + 0.7f * phase)};

  PackModel& pack = *entry.pack;
  pack.set_brightness(entry.brightness);
  if (pack.art)
    pack.art->set("holo_strength", (selected ? 0.2f : 0.13f) + 0.04f * std::abs(std::sin(0.6f * t + phase)));
}

}  // namespace qm

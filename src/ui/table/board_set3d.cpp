/*
 * Builds the scenery of the table: stone, lane plates, seats, frame, dividers, fires and their
 * light. The constructor places fires and dividers first, since the light and the shapes are made
 * from those lists. Flat pictures become separate items that all lie at height 0 and are sorted by
 * the priorities of Lying, while the raised shapes are collected in a TableLight and added as one
 * solid item. Afterwards only lane tints, the skins of the two rows and the trays change. Places
 * come from Board3DLayout, so the scenery matches the slots that cards and presses use.
 */
#include "ui/table/board_set3d.h"

#include <glm/gtc/matrix_transform.hpp>

#include "core/player/board_skins.h"
#include "scene/space/model3d.h"
#include "scene/viewport.h"
#include "ui/board/side_backdrop.h"
#include "ui/board/slot_marker.h"
#include "ui/table/board3d_layout.h"
#include "ui/table/table_eye.h"
#include "ui/toolkit/fx.h"

namespace qm {

namespace {

using Table = Board3DLayout;

// Flat pictures on the table, bottom to top. Solid shapes hide them.
enum Lying { SLATE = -30, PLATE_SHADOW, TRAY, PLATE, SKIN, FOOT_SHADOW, SEAT, SIGN, LAMP, FIRE_LIGHT, FIRE_GLOW };

constexpr float DEPTH_MARGIN = 0.32f;  // of a plate beyond the rows
constexpr Vec2 TRAY_SIZE{5, 1.4f};
// Just above the plinth's bronze ring at 0.143, so the obelisk's foot doesn't sink into it.
constexpr float PLINTH_TOP = 0.145f;

TextureRef stone_picture(const std::string& name) { return Texture::load("assets/ui/table/" + name + ".webp"); }

// Rewrites the texture coordinates of a flat shape and keeps its corners and their order, so the
// old indices still fit. A start of 0 and a share of 2 shows the picture twice along that axis.
Shape3DRef lying_part(Vec2 size, Vec2 from, Vec2 share) {  // shares of the picture; above 1 it repeats
  std::vector<Shape3D::Corner> corners = Shape3D::flat(size)->corners();
  for (Shape3D::Corner& corner : corners) corner.uv = from + corner.uv * share;
  return Shape3D::triangles(std::move(corners), Shape3D::flat(size)->indices());
}

Transform3D at_place(Vec3 place, float turn = 0, float scale = 1) {
  // The scale is applied first, around the shape's own origin, so it doesn't move the place.
  return glm::scale(placed_at(place, turn), Vec3(scale));
}

// The symbol of a slot's position in its lane, as on the flat board.
TextureRef sign_picture(std::string_view mode) {
  constexpr Vec2 SIZE{44, 44};
  Control sheet;
  sheet.add<SlotMarker>().show_mode(mode);
  // Composed at four times its size, 176 pixels, so it stays sharp when the camera is near.
  return compose(sheet, SIZE, SIZE * 4);
}

TextureRef skin_picture(const std::string& skin, Vec2 size) {
  constexpr float SLOT = 152, WIDEST = 4096;  // pixels: of a slot on the flat board, of a picture
  const Vec2 units = size * SLOT;
  Control sheet;
  sheet.add<SideBackdrop>().set_skin(skin);
  // Twice the flat size unless that gets too wide. A width of 11.14 slots is 1693 units and keeps
  // the factor 2; 20 slots are 3040 units and get 4096 / 3040, about 1.35. One factor for both
  // axes keeps the proportions.
  return compose(sheet, units, units * std::min(2.0f, WIDEST / units.x));
}

// The name of a surface in the model selects its material.
void add_model(TableLight& light, const char* file, const Transform3D& place, const Ramp& metal, Color tint) {
  const Model3DRef model = Model3D::load(std::string("assets/board3d/") + file);
  // A model that can't be loaded is left out and the rest of the table is still built.
  if (!model) return;
  // A temporary parent, needed so that global_transform() includes the places of nested parts. The
  // model's own transform applies first, then `place`.
  Node3D top;
  model->add_to(top);
  for (const Item3D* item : top.all<Item3D>()) {
    // Parts without a surface, or with a name not listed below, get the metal.
    const std::string_view made_of = item->surface ? item->surface->name : std::string_view();
    const Transform3D there = place * item->global_transform();
    if (made_of == "B3D_Stone")
      light.add(*item->shape, there, TableLight::STONE);
    else if (made_of == "B3D_Ember")
      light.add(*item->shape, there, Color::hex("ff9e33"));
    else if (made_of == "B3D_Glow" || made_of == "B3D_Crystal")
      light.add_glowing(*item->shape, there, tint.lightened(0.55f), tint.lightened(0.95f));
    else
      light.add(*item->shape, there, metal);
  }
}

}  // namespace

BoardSet3D::BoardSet3D(const Layout& layout)
    : _layout(layout), _content(Table::content_width(layout), Table::content_depth()) {
  name = "Set";
  // Has to come first: _lay_light() and the loops below read the fires and drops it stores.
  _place_fires();
  _lay_stone();
  _lay_light();

  TableLight light;
  // The light gets its fires before any shape is added. They burn 0.4 above the foot.
  for (const Fire& fire : _fires) light.fires.push_back(fire.foot + Vec3(0, 0.4f, 0));
  _build_frame(light);
  for (const Drop& drop : _drops) _build_divider(light, drop.middle.x, drop.tint);
  for (const Fire& fire : _fires) _build_fire(light, fire.foot);
  add<Item3D>(light.lit()).solid = true;
}

// The slab's outline on the table, with the rect's y standing for z. The near and far margins are
// separate, so its middle lies at z = (NEAR_MARGIN - FAR_MARGIN) / 2 and not necessarily at 0.
Rect BoardSet3D::extent() const {
  return {{-_content.x / 2 - SIDE_MARGIN, -_content.y / 2 - FAR_MARGIN},
          {_content.x + 2 * SIDE_MARGIN, _content.y + FAR_MARGIN + NEAR_MARGIN}};
}

// ----- Between the lanes

float BoardSet3D::_divider_x(int lane) const {
  const float right = Table::lane_center(_layout, lane).x + Table::lane_width(_layout, lane) / 2;
  const float left = Table::lane_center(_layout, lane + 1).x - Table::lane_width(_layout, lane + 1) / 2;
  return (left + right) / 2;
}

void BoardSet3D::_place_fires() {
  constexpr float FROM_END = 0.42f, FOOT = 0.22f, DROP = 0.6f;
  // 0.86 is what _build_frame() adds to the depth, so this ends 0.16 inside the middle line of the
  // rail. _build_divider() uses the same formula; change them together or fires and dividers drift
  // apart.
  const float half = (_content.y + 0.86f) / 2 - 0.16f;
  // One divider less than lanes: three lanes give two drops and four fires, a single lane gives
  // none.
  for (int lane = 0; lane + 1 < _layout.locations; ++lane) {
    const float x = _divider_x(lane);
    _drops.push_back({{x, DROP, 0}, lane % 2 == 0 ? WARM : ARCANE});
    for (const float end : {-1.0f, 1.0f})
      _fires.push_back({{x, FOOT, end * (half - FROM_END)}, 2.3f * static_cast<float>(end > 0) + x});
  }
}

void BoardSet3D::_build_divider(TableLight& light, float x, Color tint) const {
  const float half = (_content.y + 0.86f) / 2 - 0.16f, length = 2 * half - RAIL_WIDTH;
  // This bar is centered at 0.016 and 0.032 thick, so it ends at 0.032. The gold one starts at
  // 0.038 - 0.007 = 0.031, and the small overlap keeps a gap from showing.
  light.add_bar({x, 0.016f, 0}, {0.15f, 0.032f, length}, TableLight::BRONZE, 0.55f, 24);
  light.add_bar({x, 0.038f, 0}, {0.034f, 0.014f, length - 0.1f}, TableLight::GOLD, 0, 24);
  for (const float end : {-1.0f, 1.0f})
    light.add_bar({x, 0.03f, end * (half - 0.5f)}, {0.22f, 0.02f, 0.22f}, TableLight::BRONZE);
  light.add(*Shape3D::cylinder(0.2f, 0.24f, 0.13f, 20, true), at_place({x, 0.075f, 0}), TableLight::STONE);
  light.add(*Shape3D::ring(0.185f, 0.225f), at_place({x, 0.143f, 0}), TableLight::BRONZE);
  // Only for dividers at or right of the middle. With three equal lanes that is the second one.
  if (x >= 0) light.add(*Shape3D::ring(0.27f, 0.3f), at_place({x, 0.02f, 0}), TableLight::BRONZE);
  // The turn depends on x, so the obelisks don't all face the same way.
  add_model(light, "obelisk.glb", at_place({x, PLINTH_TOP, 0}, -0.35f + 0.7f * x, 0.5f), TableLight::GOLD, tint);
}

void BoardSet3D::_build_fire(TableLight& light, Vec3 foot) const {
  // The fire's own height is dropped, as the base stands on the table.
  const Vec3 ground(foot.x, 0, foot.z);
  light.add(*Shape3D::cylinder(0.16f, 0.2f, 0.11f, 16, true), at_place(ground + Vec3(0, 0.085f, 0)), TableLight::STONE);
  light.add(*Shape3D::ring(0.15f, 0.185f), at_place(ground + Vec3(0, 0.143f, 0)), TableLight::BRONZE);
  // Turned by both x and z, so the four braziers between three equal lanes all stand differently.
  add_model(light, "brazier.glb", at_place(ground + Vec3(0, 0.14f, 0), 0.4f * foot.x + foot.z, 0.6f),
            TableLight::BRONZE, WARM);
}

// ----- Around them

void BoardSet3D::_add_gem(TableLight& light, Vec3 middle, float radius, float half_height, Color color) const {
  // Four points around the middle and two tips make eight triangles, three points each. The % 4
  // joins the last point to the first.
  const std::array<Vec3, 4> around = {{{radius, 0, 0}, {0, 0, radius}, {-radius, 0, 0}, {0, 0, -radius}}};
  std::vector<Vec3> points;
  for (int i = 0; i < 4; ++i)
    for (const float tip : {half_height, -half_height})
      points.insert(points.end(), {around[i], around[(i + 1) % 4], Vec3(0, tip, 0)});
  light.add(*Shape3D::facets(points), at_place(middle), Ramp::stone(color));
}

void BoardSet3D::_build_frame(TableLight& light) const {
  constexpr int RAIL_PIECES = 40;
  // `half` is where the middle lines of the rails run and where the corner posts stand.
  // _lay_light() repeats these numbers for the shadows under the rails, and they have to agree.
  const Vec2 size = _content + Vec2{0.7f, 0.86f}, half = size / 2;
  for (const float side : {-1.0f, 1.0f}) {
    for (const bool across : {true, false}) {
      const Vec3 middle = across ? Vec3(0, 0, side * half.y) : Vec3(side * half.x, 0, 0);
      const float length = across ? size.x : size.y;
      // Lets one call describe a bar for either direction: `across` runs it along x, otherwise
      // along z. `less` shortens it in total, half at each end.
      const auto bar = [&](float height, float width, float thick, float less, const Ramp& metal, float flat) {
        const Vec3 whole = across ? Vec3(length - less, thick, width) : Vec3(width, thick, length - less);
        light.add_bar(middle + Vec3(0, height, 0), whole, metal, flat, RAIL_PIECES);
      };
      bar(RAIL_HEIGHT / 2, RAIL_WIDTH, RAIL_HEIGHT, 0, TableLight::IRON, 0.5f);
      // Shorter by CORNER, so the gold strip ends at the inner faces of the posts. Its lower edge
      // is 0.001 below the rail's top, which closes the seam.
      bar(RAIL_HEIGHT + 0.008f, 0.036f, 0.018f, CORNER, TableLight::GOLD, 0);
    }
  }
  struct Post {
    Vec2 way;
    Color gem;
  };
  for (const Post& post : {Post{{-1, -1}, WARM}, Post{{1, -1}, COLD}, Post{{-1, 1}, ARCANE}, Post{{1, 1}, WARM}}) {
    // {-1, -1} is the far left corner, since z grows toward the player.
    const Vec2 at = half * post.way;
    light.add_bar({at.x, 0.055f, at.y}, {CORNER, 0.11f, CORNER}, TableLight::IRON, 0.7f);
    light.add_bar({at.x, 0.115f, at.y}, {0.56f * CORNER, 0.014f, 0.56f * CORNER}, TableLight::GOLD);
    // The gem reaches from 0.10 to 0.26, so its lower tip sits in the gold plate, whose top is at
    // 0.122.
    _add_gem(light, {at.x, 0.18f, at.y}, 0.055f, 0.08f, post.gem);
  }
}

// ----- Stone

Item3D& BoardSet3D::_lay(const char* picture, Vec3 middle, Vec2 size, int priority, Color tint, Blend blend) {
  auto& item = add<Item3D>(Shape3D::flat(size));
  item.texture = stone_picture(picture);
  item.position = middle;
  item.priority = priority;
  item.tint = tint, item.blend = blend;
  return item;
}

void BoardSet3D::_lay_stone() {
  constexpr float TILE = 6;
  const Rect slab = extent();
  // The picture repeats every 6 units, so a slab 12 wide shows it twice.
  auto& slate = add<Item3D>(lying_part(slab.size, {}, slab.size / TILE));
  slate.texture = stone_picture("slate");
  slate.material = Fx::material("table_3d");
  // At the slab's own middle, which the unequal margins can shift away from the table's.
  slate.position = {slab.center().x, 0, slab.center().y};
  slate.priority = SLATE;
  for (int lane = 0; lane < _layout.locations; ++lane) _lay_lane(lane);
}

// Lays a lane from bottom to top: shadow, plate, then a seat and a sign for each slot on both
// sides. A lane of 3.18 gets a plate 3.64 wide and a shadow 1.34 times that.
void BoardSet3D::_lay_lane(int lane) {
  constexpr Vec2 SHADOW{1.34f, 1.28f};
  const Vec2 size{Table::lane_width(_layout, lane) + Table::PLATE_PAD, _content.y + 2 * DEPTH_MARGIN};
  const Vec3 middle = Table::lane_center(_layout, lane);
  _lay("shadow", middle, size * SHADOW, PLATE_SHADOW);

  auto& plate = _lay("plate", middle, size, PLATE);
  plate.material = Fx::material("lane_field_3d");
  plate.material->set("quad_size", size);
  plate.material->set("inner_half", size / 2 - Vec2{0.02f, 0.02f});
  plate.material->set("radius", 0.25f);
  plate.material->set("rim", 0.1f);
  plate.material->set("ground", stone_picture("polished"));
  // The index must equal the lane, as tint_lane() looks plates up by it. _lay_stone() ensures this
  // by going through the lanes in order.
  _plates.push_back(&plate);

  for (const int side : {Table::FOE, Table::OWN})
    for (const int slot : _layout.lane_slots(lane)) {
      // The picture is 0.25 larger than the slot on every side, while `inner_half` below gives the
      // material the slot's real size.
      auto& seat = _lay("seat", Table::slot_center(_layout, side, slot), Table::CARD + Vec2{0.5f, 0.5f}, SEAT);
      seat.material = Fx::material("slot_socket_3d");
      seat.material->set("quad_size", Table::CARD + Vec2{0.5f, 0.5f});
      seat.material->set("inner_half", Table::CARD / 2);
      _lay_sign(side, slot);
    }
}

// Shows the slot's position in its lane, since some cards do more at a lane's edge or in its middle.
void BoardSet3D::_lay_sign(int side, int slot) {
  constexpr float SIZE = 0.44f, BELOW = 0.37f;
  const std::string_view mode = SlotMarker::mode_at(_layout, slot);
  // One picture for each mode, composed at its first use and shared by the slots that have it. The
  // reference writes the new picture straight into the map.
  TextureRef& picture = _signs[mode];
  if (!picture) picture = sign_picture(mode);
  auto& sign = add<Item3D>(Shape3D::flat({SIZE, SIZE}));
  sign.texture = picture;
  // Toward the player from the slot's middle. It ends at 0.37 + 0.22 = 0.59, inside the slot's
  // half depth of 0.68.
  sign.position = Table::slot_center(_layout, side, slot) + Vec3(0, 0, BELOW);
  sign.priority = SIGN, sign.tint = {0.55f, 0.58f, 0.74f, 0.75f};  // the lamp makes it brighter
}

// A lane without a plate is ignored.
void BoardSet3D::tint_lane(int lane, Color tint) {
  if (lane >= 0 && lane < static_cast<int>(_plates.size())) _plates[lane]->material->set("tint", tint);
}

void BoardSet3D::dress(int side, const std::string& skin) {
  constexpr Vec2 AROUND{0.2f, 0.2f};  // margin around the seats
  Dress& dress = _dresses[side];
  // Setting the same skin again costs nothing and keeps the parts.
  if (dress.skin == skin) return;
  // The new skin is stored before the old parts go, so even BoardSkins::NONE is remembered. The
  // loop keeps the exchanged value alive while it runs over its parts.
  for (const Ref<Item3D>& part : std::exchange(dress, {skin, {}}).parts)
    if (part) part->free_later();
  if (skin == BoardSkins::NONE) return;
  // One picture covers the whole row, and each lane shows its own cut of it, so the motif runs on
  // across the gaps.
  const Vec2 whole = Vec2{_content.x, Table::CARD.y} + AROUND;
  const TextureRef picture = skin_picture(skin, whole);
  const float bright = BoardSkins::is_image(skin) ? 0.8f : 1.5f;  // under the lamp
  for (int lane = 0; lane < _layout.locations; ++lane) {
    const Vec2 size{Table::lane_width(_layout, lane) + AROUND.x, whole.y};
    const float x = Table::lane_center(_layout, lane).x;
    // With a row 11.14 wide, the first lane at -3.88 and 3.38 wide starts at (-3.88 - 1.69) /
    // 11.14 + 0.5 = 0, and the middle lane at about 0.35. Both show 3.38 / 11.14, about 0.3 of the
    // picture.
    auto& part = add<Item3D>(lying_part(size, {(x - size.x / 2) / whole.x + 0.5f, 0}, {size.x / whole.x, 1}));
    part.texture = picture;
    part.position = {x, 0, Table::row_z(side)};
    part.priority = SKIN, part.tint = {bright, bright, bright};
    dress.parts.emplace_back(part);
  }
}

// One lamp, and the fires. Light multiplies what is there: added to dark stone it would be fog.
void BoardSet3D::_lay_light() {
  constexpr Color LAMPLIGHT{1, 0.9f, 0.74f}, FIRELIGHT{1, 0.66f, 0.32f, 0.8f}, GLOW{1, 0.46f, 0.16f, 0.26f},
      DARK{0, 0, 0, 0.9f};
  // Fires and drops are stored with a height, but their light and shadows have to lie on the
  // table.
  const auto on_ground = [](Vec3 place) { return Vec3(place.x, 0, place.z); };
  // Two layers at the same place, the second weaker, because a single multiplying layer brightens
  // less.
  for (const float strength : {1.0f, 0.3f})
    _lay("spot", {-1.6f, 0, -0.8f}, {17, 11}, LAMP, LAMPLIGHT.with_alpha(strength), Blend::light);
  for (const Fire& fire : _fires) {
    const Vec3 at = on_ground(fire.foot);
    // The order of these calls doesn't matter, as the priority sorts them: the shadow goes below
    // the seats, the light and the glow above the lamp.
    _lay("spot", at, {0.74f, 0.7f}, FOOT_SHADOW, DARK);
    _lay("spot", at, {4.6f, 3.9f}, FIRE_LIGHT, FIRELIGHT, Blend::light);
    _lay("spot", at, {1.6f, 1.3f}, FIRE_GLOW, GLOW, Blend::add);
  }
  for (const Drop& drop : _drops) _lay("spot", on_ground(drop.middle), {1, 0.95f}, FOOT_SHADOW, DARK);
  const Vec2 half = (_content + Vec2{0.7f, 0.86f}) / 2;
  for (const float side : {-1.0f, 1.0f}) {
    // The shadow is 0.6 longer than the rail, so it reaches 0.3 past each corner.
    _lay("spot", {0, 0, side * half.y}, {2 * half.x + 0.6f, 0.5f}, FOOT_SHADOW, DARK);
    _lay("spot", {side * half.x, 0, 0}, {0.5f, 2 * half.y + 0.6f}, FOOT_SHADOW, DARK);
  }
}

// Trays are created when first needed and reused from then on, so repeated calls just move them.
void BoardSet3D::place_trays(const std::vector<Tray>& trays) {
  while (_trays.size() < trays.size()) _trays.push_back(&_lay("tray", {}, TRAY_SIZE, TRAY));
  for (size_t i = 0; i < trays.size(); ++i) {
    _trays[i]->position = trays[i].middle;
    _trays[i]->scale = Vec3(trays[i].size);
    // A half turn around the vertical axis. The 0 matters as well, because a reused tray may still
    // be turned.
    _trays[i]->rotation.y = trays[i].turned ? glm::pi<float>() : 0;
  }
}

}  // namespace qm

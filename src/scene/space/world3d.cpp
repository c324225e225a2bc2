#include "scene/space/world3d.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <glm/mat3x3.hpp>
#include <glm/matrix.hpp>

#include "scene/gl_context.h"
#include "scene/gl_program.h"
#include "scene/gl_textures.h"
#include "scene/gpu_name.h"
#include "scene/look_hash.h"
#include "scene/stage.h"

namespace qm {

namespace {

// ---- What there is to draw ----

struct Drawn {
  const Item3D* item;
  float distance;  // from the camera
  Transform3D place;
};

void collect(const Node& node, const Transform3D& above, const Transform3D& view, std::vector<Drawn>& out) {
  for (const auto& child : node.children()) {
    const auto* thing = dynamic_cast<const Node3D*>(child.get());
    if (thing && !thing->visible) continue;
    const Transform3D place = thing ? above * thing->transform() : above;
    if (const auto* item = dynamic_cast<const Item3D*>(thing); item && item->shape && item->tint.a > 0)
      out.push_back({item, -(view * place[3]).z, place});
    collect(*child, place, view, out);
  }
}

// The same place and size, turned to the camera.
Transform3D facing(const Transform3D& place, const Transform3D& view) {
  Transform3D result(1);
  for (int i = 0; i < 3; ++i)
    result[i] = glm::vec4(view[0][i], view[1][i], view[2][i], 0) * glm::length(Vec3(place[i]));
  result[3] = place[3];
  return result;
}

// ---- Programs ----

MaterialRef built_in(const char* name, const char* source) {
  GlProgram::add_source(name, source);
  auto material = std::make_shared<Material>();
  material->shader = name;
  return material;
}

// The item's own shader, or the built-in one that fits it.
const Material& program_of(const Item3D& item) {
  static const MaterialRef PICTURE =
      built_in("picture_3d", "vec4 shade(vec2 uv, vec4 tint) { return picture_at(uv) * tint; }");
  static const MaterialRef COLOR = built_in("color_3d", "vec4 shade(vec2 uv, vec4 tint) { return tint; }");
  static const MaterialRef LIT = [] {
    auto lit = std::make_shared<Material>();
    lit->shader = "lit_3d";
    return lit;
  }();
  if (item.material && GlProgram::in_space(*item.material)) return *item.material;
  if (item.surface) return item.surface->program ? *item.surface->program : *LIT;
  return item.texture ? *PICTURE : *COLOR;
}

// A slow shader's time stands still between its pictures.
double time_for(const GlProgram& program) {
  static const bool SOFTWARE = draws_in_software();
  const double now = Stage::get().time();
  return SOFTWARE && program.slow() > 0 ? std::floor(now * program.slow()) / program.slow() : now;
}

const Texture* picture_of(const Item3D& item) {
  return item.texture ? item.texture.get() : item.surface ? item.surface->texture.get() : nullptr;
}

void set_numbers(const GlProgram& program, const Drawn& drawn, const Transform3D& place) {
  const glm::mat3 normals = glm::transpose(glm::inverse(glm::mat3(place)));
  const Color& tint = drawn.item->tint;
  glUniformMatrix4fv(program.location("item_to_world"), 1, GL_FALSE, glm::value_ptr(place));
  glUniformMatrix3fv(program.location("item_normals"), 1, GL_FALSE, glm::value_ptr(normals));
  glUniform4f(program.location("item_tint"), tint.r, tint.g, tint.b, tint.a);
  const Surface3D* surface = drawn.item->surface.get();
  if (!surface) return;
  const Color &color = surface->color, glow = surface->glow;
  const float energy = surface->glow_energy;
  glUniform4f(program.location("item_color"), color.r, color.g, color.b, color.a);
  glUniform3f(program.location("item_glow"), glow.r * energy, glow.g * energy, glow.b * energy);
  glUniform2f(program.location("item_metal"), surface->metallic, surface->roughness);
  glUniform1i(program.location("item_pictured"), picture_of(*drawn.item) != nullptr);
}

bool draw_item(const Drawn& drawn, const Transform3D& view) {
  const Item3D& item = *drawn.item;
  const Material& material = program_of(item);
  const GlProgram* program = GlProgram::in_space(material);
  if (!program) return false;
  program->use();
  program->apply(material);
  program->set_time(time_for(*program));
  set_numbers(*program, drawn, item.faces_camera ? facing(drawn.place, view) : drawn.place);
  const Texture* picture = picture_of(item);
  glActiveTexture(GL_TEXTURE0 + GlProgram::PICTURE_UNIT);
  glBindTexture(GL_TEXTURE_2D, picture ? GlTextures::of(*picture) : 0);
  GlProgram::set_blend(item.blend != Blend::normal ? item.blend : material.blend);
  glDepthMask(item.solid ? GL_TRUE : GL_FALSE);
  glDepthFunc(item.tested ? GL_LEQUAL : GL_ALWAYS);
  const bool one_side = item.surface && !item.surface->both_sides;
  one_side ? glEnable(GL_CULL_FACE) : glDisable(GL_CULL_FACE);
  item.shape->draw();
  return true;
}

// ---- The world's light ----

// The same layout as in "shaders/space.glsl".
struct WorldBlock {
  Transform3D to_picture;
  glm::vec4 eye, eye_right, eye_up, ambient, sun_from[3], sun_color[3], lamp_place[2], lamp_color[2], lamp_shine,
      room_lamp_from, room_lamp, room_horizon;
  glm::ivec4 lights;
};

glm::vec4 four(Vec3 v, float last = 0) { return {v, last}; }
glm::vec4 four(Color color, float energy, float last) {
  return {color.r * energy, color.g * energy, color.b * energy, last};
}

WorldBlock world_block(const World3D& world, const Transform3D& view, float aspect) {
  WorldBlock block{};
  block.to_picture = world.camera().projection(aspect) * view;
  for (int i = 0; i < 4; ++i) block.to_picture[i].y = -block.to_picture[i].y;  // the target's first row is the top
  const Transform3D camera = glm::inverse(view);
  block.eye = camera[3], block.eye_right = camera[0], block.eye_up = camera[1];
  block.ambient = four(world.ambient, 1, world.tone_mapping ? 1 : 0);
  for (const Sun3D& sun : world.suns) {
    if (sun.energy <= 0) continue;
    const int i = block.lights.x++;
    block.sun_from[i] = four(glm::normalize(sun.from)), block.sun_color[i] = four(sun.color, sun.energy, sun.shine);
  }
  for (const Lamp3D& lamp : world.lamps) {
    if (lamp.energy <= 0) continue;
    const int i = block.lights.y++;
    block.lamp_place[i] = four(lamp.place, std::max(lamp.range, 0.001f));
    block.lamp_color[i] = four(lamp.color, lamp.energy, lamp.falloff);
    block.lamp_shine[i] = lamp.shine;
  }
  const Room3D& room = world.room;
  block.room_lamp_from = four(glm::normalize(room.lamp_from));
  block.room_lamp = four(room.lamp, 1, room.rim), block.room_horizon = four(room.horizon, 1, 0);
  return block;
}

// One buffer serves all worlds, since they are drawn one after the other.
void send(const WorldBlock& block) {
  static unsigned buffer = 0;
  static int context = -1;
  if (context != gl_contexts_gone) glGenBuffers(1, &buffer), context = gl_contexts_gone;
  glBindBuffer(GL_UNIFORM_BUFFER, buffer);
  glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_STREAM_DRAW);
  glBindBufferBase(GL_UNIFORM_BUFFER, GlProgram::WORLD_BLOCK, buffer);
}

}  // namespace

// ---- World ----

World3D::World3D() : _camera(add<Camera3D>()) {}

void World3D::entered() {
  _view = ancestor<Viewport>();
  if (!_view) return;
  _view->draw_3d = [this] { _draw(); };
  _view->look_3d = [this] { return _look(); };
}

void World3D::left() {
  if (_view) _view->draw_3d = nullptr, _view->look_3d = nullptr;
  _view = nullptr;
}

uint64_t World3D::_look() const {
  if (!visible) return 0;
  const Transform3D view = camera().view();
  std::vector<Drawn> all;
  collect(*this, transform(), view, all);
  LookHash look;
  look.add(world_block(*this, view, 1));
  for (const Drawn& drawn : all) {
    const Item3D& item = *drawn.item;
    look.add(drawn.place).add(item.tint).add(item.shape->id()).add(item.priority);
    look.add(static_cast<int>(item.blend) | item.solid << 8 | item.tested << 9 | item.faces_camera << 10);
    const Texture* picture = picture_of(item);
    look.add(picture ? picture->look() : 0);
    if (const Surface3D* surface = item.surface.get()) {
      look.add(surface->color).add(surface->glow).add(surface->glow_energy);
      look.add(Vec2{surface->metallic, surface->roughness}).add(int{surface->both_sides});
    }
    const Material& material = program_of(item);
    look.add(material.version);
    if (const GlProgram* program = GlProgram::in_space(material); program && program->moves(material))
      look.add(time_for(*program));
  }
  return look.value();
}

void World3D::_draw() {
  if (!visible) return;
  const Vec2 pixels = _view->pixels();
  const Transform3D view = camera().view();
  std::vector<Drawn> all;
  collect(*this, transform(), view, all);
  std::stable_sort(all.begin(), all.end(), [](const Drawn& a, const Drawn& b) {
    if (a.item->solid != b.item->solid) return a.item->solid;
    if (a.item->solid) return a.distance < b.distance;
    return a.item->priority != b.item->priority ? a.item->priority < b.item->priority : a.distance > b.distance;
  });
  _counts = {.pictures = _counts.pictures + 1};
  if (all.empty()) return;

  send(world_block(*this, view, pixels.x / pixels.y));
  glEnable(GL_DEPTH_TEST), glEnable(GL_BLEND);
  glFrontFace(GL_CW);  // since y points down in the picture
  for (const Drawn& drawn : all)
    if (draw_item(drawn, view))
      ++_counts.calls, _counts.triangles += static_cast<int>(drawn.item->shape->indices().size() / 3);
  glFrontFace(GL_CCW), glDisable(GL_CULL_FACE);
  glDepthMask(GL_TRUE), glDisable(GL_DEPTH_TEST);
  glBindVertexArray(0);
}

}  // namespace qm

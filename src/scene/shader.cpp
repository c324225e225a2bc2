/*
 * Makes materials from named shaders and keeps their parameters as a short list of names and
 * values. With a display, a material is handed out only if its program can be had. Each real
 * change takes a new version from a counter shared by all materials.
 */
#include "scene/shader.h"

#include "base/files.h"
#include "base/platform.h"
#include "scene/gl_program.h"

namespace qm {

namespace {

bool& allowed_without_display() {
  static bool allowed = false;
  // Runs once, at the first call, so that every reset turns the permission off again.
  static const bool registered = (on_reset([] { allowed_without_display() = false; }), true);
  (void)registered;
  return allowed;
}

}  // namespace

MaterialRef Material::load(std::string_view shader) {
  const std::string file = data_path("shaders/" + std::string(shader) + ".glsl");
  // Nothing is compiled without a display, so at least the file must exist.
  if (no_display() && !(allowed_without_display() && file_exists(file))) return nullptr;
  auto material = std::make_shared<Material>();
  material->shader = shader;
  return no_display() || GlProgram::of(*material) ? material : nullptr;
}

MaterialRef Material::from_source(std::string_view name, std::string_view source) {
  if (no_display() && !allowed_without_display()) return nullptr;
  auto material = std::make_shared<Material>();
  material->shader = name;
  GlProgram::add_source(name, source);
  return no_display() || GlProgram::of(*material) ? material : nullptr;
}

void Material::allow_without_display(bool on) { allowed_without_display() = on; }

void Material::set(std::string_view parameter, Value value) {
  for (auto& [name, old] : _values) {
    if (name != parameter) continue;
    // An equal value keeps the version. The type counts too: int 1 after float 1 is a change.
    if (old == value) return;
    old = std::move(value), version = ++_last_version;
    return;
  }
  _values.emplace_back(parameter, std::move(value));
  version = ++_last_version;
}

// The pointer holds until set() adds a new name, which may move the list.
const Material::Value* Material::get(std::string_view parameter) const {
  for (const auto& [name, value] : _values)
    if (name == parameter) return &value;
  return nullptr;
}

float Material::number(std::string_view parameter, float fallback) const {
  const Value* value = get(parameter);
  if (!value) return fallback;
  if (const int* whole = std::get_if<int>(value)) return static_cast<float>(*whole);
  const float* real = std::get_if<float>(value);
  return real ? *real : fallback;
}

MaterialRef Material::copy() const {
  auto material = std::make_shared<Material>();
  // The version is not copied: the new material already has its own.
  material->shader = shader, material->blend = blend, material->_values = _values;
  return material;
}

}  // namespace qm

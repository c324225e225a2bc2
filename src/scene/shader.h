// Shaders for controls: a fragment function from "shaders/NAME.glsl", compiled once, with parameters for each use.
// "shaders/common.glsl" explains how to write one.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/color.h"
#include "scene/picture.h"

namespace qm {

enum class Blend {
  normal,
  add,  // adds light
  premultiplied,
  light,  // brightens what is below: multiplies it by 1 + this
};
constexpr bool is_light(Blend blend) { return blend == Blend::add || blend == Blend::light; }  // it covers nothing

class Material {
 public:
  using Value = std::variant<float, int, Vec2, Color, std::vector<Vec2>, std::vector<Color>, TextureRef>;

  // Null when the program is missing or does not compile, and without a display unless allowed: callers then show the
  // plain form.
  static std::shared_ptr<Material> load(std::string_view shader);
  static std::shared_ptr<Material> from_source(std::string_view name, std::string_view source);
  static void allow_without_display(bool on);  // parameters can then be set and read, nothing is drawn

  // An int also fits a float parameter and the reverse; a flag is 0 or 1. Unknown names are ignored.
  void set(std::string_view parameter, Value value);
  const Value* get(std::string_view parameter) const;
  float number(std::string_view parameter, float fallback = 0) const;
  std::shared_ptr<Material> copy() const;

  std::string shader;
  Blend blend = Blend::normal;         // how its result is combined with what is below
  uint64_t version = ++_last_version;  // changes with every parameter; no two materials share one

 private:
  friend class GlProgram;
  std::vector<std::pair<std::string, Value>> _values;
  static inline uint64_t _last_version = 0;
};
using MaterialRef = std::shared_ptr<Material>;

}  // namespace qm

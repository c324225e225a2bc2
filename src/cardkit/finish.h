// Makes materials from the finishes that skins describe: foil on a card's frame, art that looks beaten out of metal,
// fire and frost over the art.
#pragma once

#include "base/json.h"
#include "scene/shader.h"

namespace qm {

class Finish {
 public:
  // The frame's effect: "Holo", "Foil", "Prism", "Glitter", "Fire", "Frost", "Stars", "Gold", "Sunpillar"
  static bool shines(const Json& manifest);
  static void set_frame(Material& material, const Json& manifest, bool on);

  // Layers of art that need a shader of their own; null for plain ones, or without shaders
  static bool changes(const Json& layer);
  static bool is_overlay(const Json& layer) { return layer.contains("fx"); }
  static MaterialRef of_layer(const Json& layer);

  // Sets a parameter only when it differs, so that a still picture stays still.
  static void set(Material& material, const char* parameter, Material::Value value);
};

}  // namespace qm

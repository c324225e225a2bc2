/*
 * Turns the loosely typed Json of a skin into parameters of shaders. Helpers load a shader by name
 * and fill in its numbers, with a default where the skin gives none. A layer whose shader cannot
 * be loaded, or whose effect has none, ends as null, which callers have to expect.
 */
#include "cardkit/finish.h"

#include "base/text.h"
#include "cardkit/livery.h"

namespace qm {

namespace {

// The position in this list is the number that the shader gets as "effect", so the order is fixed
// by the shader. "Foil" becomes "foil" and gives 2; a name that is not listed gives 0, as "none"
// does.
constexpr std::string_view EFFECTS[] = {"none", "holo",  "foil",  "prism", "glitter",
                                        "fire", "frost", "stars", "gold",  "sunpillar"};

int effect_of(const Json& manifest) {
  const std::string name = lower(get_text(get_record(manifest, "frame"), "effect"));
  for (size_t i = 0; i < std::size(EFFECTS); ++i)
    if (EFFECTS[i] == name) return static_cast<int>(i);
  return 0;
}

float real(const Json& record, const char* key, double usual) {
  return static_cast<float>(get_real(record, key, usual));
}

MaterialRef relief(const Json& record) {
  const MaterialRef material = Material::load("card_relief");
  if (!material) return nullptr;
  material->set("metal", Color::parse(get_text(record, "tint")).value_or(Livery::GOLD));
  material->set("amount", real(record, "tint_amount", 0.85)),
      material->set("relief", real(record, "relief_strength", 1.2));
  material->set("softness", real(record, "relief_soft", 0.35)), material->set("rim", real(record, "rim", 0.35));
  return material;
}

MaterialRef overlay(const Json& layer) {
  const Json &fx = get_record(layer, "fx"), &mask = get_record(layer, "mask_gen");
  const std::string effect = get_text(fx, "effect");
  // Compared with case, unlike the frame's effect. Frost has a shader of its own that gets no
  // "kind"; other names leave 0 and end in null.
  const int kind = effect == "Fire" ? 1 : effect == "Cosmos" ? 2 : 0;
  const bool frost = effect == "Frost";
  const MaterialRef material = frost ? Material::load("card_frost") : kind ? Material::load("card_overlay") : nullptr;
  if (!material) return nullptr;
  if (!frost) material->set("kind", kind);
  for (const char* key : {"strength", "scale", "saturation"}) material->set(key, real(fx, key, 1));
  material->set("vignette", get_text(mask, "type") == "Vignette" ? 1 : 0);
  material->set("softness", real(mask, "soft", 0.5));
  return material;
}

}  // namespace

bool Finish::shines(const Json& manifest) { return effect_of(manifest) > 0; }

// When off, the effect is set to 0 and not just left out, since the material may still hold the
// one from an earlier call.
void Finish::set_frame(Material& material, const Json& manifest, bool on) {
  const Json& frame = get_record(manifest, "frame");
  set(material, "effect", on ? effect_of(manifest) : 0);
  set(material, "strength", real(frame, "strength", 1));
  set(material, "effect_tint", Color::parse(get_text(frame, "tint")).value_or(Color(1, 1, 1)));
}

bool Finish::changes(const Json& layer) { return is_overlay(layer) || get_bool(get_record(layer, "material"), "on"); }
MaterialRef Finish::of_layer(const Json& layer) {
  return is_overlay(layer) ? overlay(layer) : changes(layer) ? relief(get_record(layer, "material")) : nullptr;
}

void Finish::set(Material& material, const char* parameter, Material::Value value) {
  const Material::Value* now = material.get(parameter);
  // A parameter that has no value yet counts as different.
  if (!now || !(*now == value)) material.set(parameter, std::move(value));
}

}  // namespace qm

/*
 * Turns a loaded model into one pack of a given finish. The constructor gives the surfaces it
 * knows by name a copy in the finish's colours and files their materials in lists by role, then
 * gathers the metal trims and hangs the top on a hinge. The later calls for brightness and tearing
 * only walk these lists, so a part that the model lacks is simply passed over.
 */
#include "ui/packs/pack_model.h"

#include <algorithm>

#include "base/files.h"

namespace qm {

// Every kind but "collection" uses the standard model, and so does that one when its own cannot be
// loaded.
Model3DRef PackModel::of(std::string_view kind) {
  const Model3DRef own = kind == "collection" ? Model3D::load(folder + "pack_collection.glb") : nullptr;
  return own ? own : Model3D::load(folder + "pack_standard.glb");
}

void PackModel::light(World3D& world) {
  world.ambient = {0.35f, 0.34f, 0.35f};
  world.suns[0] = {.from = {-0.5f, 0.62f, 0.62f}, .color = {1, 0.93f, 0.84f}, .energy = 0.58f, .shine = 0.2f};
  world.suns[1] = {.from = {0.62f, 0.05f, 0.78f}, .energy = 0.38f, .shine = 0};
}

PackModel::PackModel(const Model3D& model, const PackFinish& finish, TextureRef picture)
    : accent(finish.accent), foil_color(finish.foil) {
  Model3D::dress(model.add_to(*this), [&](const Surface3D& old) { return _dressed(old, picture); });
  each_below([this](Node& node) {
    if (auto* item = dynamic_cast<Item3D*>(&node); item && (item->name == "PackGold" || item->name == "PackGem"))
      _trims.push_back(item);
  });
  // The seam's light is drawn over the foil.
  if (auto* line = find_as<Item3D>("PackSeam"))
    line->solid = false, line->priority = 1, line->visible = seam != nullptr;
  _hang_top();
}

Surface3DRef PackModel::_dressed(const Surface3D& old, const TextureRef& picture) {
  // Works on a copy, so the colours of one pack do not reach others made from the same model.
  auto made = std::make_shared<Surface3D>(old);
  const auto program = [&](const char* name) -> Material* {
    made->program = Material::load(name);
    return made->program.get();
  };
  const auto foil = [&](bool engraved) {
    if (Material* material = program("pack_foil"))
      material->set("engraved", int{engraved}), _bent.push_back(made->program);
  };
  if (old.name == "PackArt") {
    Material* material = program("pack_art_holo");
    // Without a picture or its material the art remains a plain surface, and `art` is not set
    // here, so brightness and tearing leave it alone.
    if (!material || !picture) return made->program = nullptr, made;
    material->set("albedo_tex", picture);
    material->set("glow_color", accent);
    art = made->program, _bent.push_back(art);
  } else if (old.name == "PackFoil") {
    made->color = foil_color, made->metallic = 0.9f, made->roughness = 0.25f;
    foils.push_back(made), foil(true);
  } else if (old.name == "PackGold") {
    made->color = {0.58f, 0.42f, 0.15f}, made->metallic = 1, made->roughness = 0.34f;
  } else if (old.name == "PackGem") {
    if (Material* material = program("pack_gem")) {
      material->set("base_color", accent.darkened(0.4f)), material->set("glow_color", accent.lightened(0.12f));
      gems.push_back(made->program);
    }
  } else if (old.name == "PackSeam") {
    if (Material* material = program("pack_seam")) {
      material->set("accent", accent), material->set("glow_color", accent.mixed({0.62f, 0.86f, 1}, 0.35f));
      seam = made->program, _bent.push_back(seam);
    }
  } else if (old.name == "PackGlow") {
    made->color = accent.darkened(0.2f), made->glow = accent, made->glow_energy = 0.6f;
    glows.push_back(made), foil(false);
  } else {
    return nullptr;
  }
  return made;
}

// Moves the top onto a hinge at the seam, where it looks the same.
void PackModel::_hang_top() {
  hinge = &add<Node3D>();
  hinge->position.y = HINGE;
  top = find_as<Node3D>("PackTop");
  // A model without a separate top still gets its hinge, but an empty one.
  if (!top) return;
  hinge->adopt(top->detach());
  // The hinge is already raised by HINGE, so taking the same amount off here keeps the top where
  // it was.
  top->position.y -= HINGE;
}

void PackModel::set_brightness(float share) {
  if (art) art->set("brightness", share);
  // A share of 0 leaves the foil at 0.35 and 1 gives 0.97; the upper limit takes hold near 1.45.
  // The factor applies to the stored `foil_color`, so repeated calls do not add up.
  const float foil = std::clamp(0.35f + 0.62f * share, 0.25f, 1.25f);
  for (const Surface3DRef& surface : foils) surface->color = foil_color * Color(foil, foil, foil);
  const float metal = std::min(share, 1.0f) * share;  // squared, or metal would gleam in the dark
  for (Item3D* trim : _trims) trim->tint = {metal, metal, metal};
}

void PackModel::seal() {
  each_below([](Node& node) {
    if (auto* item = dynamic_cast<Item3D*>(&node); item && (item->name == "PackSeam" || item->name == "PackGlow"))
      item->visible = false;
  });
}

TextureRef PackModel::small_picture(const PackFinish& finish) {
  if (finish.texture.empty()) return nullptr;
  // "packs/gold.png" becomes "packs/small/gold.webp". Without a slash, `rfind` gives npos and
  // adding 1 wraps to 0, so the whole string counts as the name.
  const size_t name = finish.texture.rfind('/') + 1, end = finish.texture.rfind('.');
  const std::string small =
      finish.texture.substr(0, name) + "small/" + finish.texture.substr(name, end - name) + ".webp";
  return Texture::load(file_exists(data_path(small)) ? small : finish.texture);
}

void PackModel::set_tear(float share, int direction) {
  // Art, foil and seam get the same values together, so the tear runs through them as one.
  for (const MaterialRef& material : _bent)
    material->set("tear", share), material->set("dir", static_cast<float>(direction));
}

}  // namespace qm

// A pack's 3D model in a finish: foil that reflects light, a stone, and a strip that can be torn off. PackStage3D and
// PackCarousel share the model; each pack has its own materials.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/player/pack_finishes.h"
#include "scene/space/model3d.h"
#include "scene/space/world3d.h"

namespace qm {

class PackModel : public Node3D {
 public:
  static constexpr float HEIGHT = 1.76f, WIDTH = 1.1264f, HINGE = 0.7f;  // HINGE: height of the seam above the middle
  static constexpr Vec3 SEAM[] = {{-0.45f, HINGE, 0.03f}, {0.36f, HINGE, 0.03f}};
  static inline std::string folder = "assets/board3d/";  // where the models lie
  static Model3DRef of(std::string_view kind);           // null: without models, packs are flat

  static void light(World3D& world);  // warm from the left and weaker from the right, for every scene with packs

  // `art`: the picture printed on the pack; null for the model's own colors
  PackModel(const Model3D& model, const PackFinish& finish, TextureRef art);
  void set_tear(float share, int direction);  // `share`: how far the pen has come
  void set_brightness(float share);           // 1: as it is lit
  void seal();                                // the pack is never torn: leaves out the parts that only a tear shows

  static TextureRef small_picture(const PackFinish& finish);  // half as large, where many packs are shown

  const Color accent, foil_color;
  Node3D* top = nullptr;  // the strip that is torn off, on a hinge at the seam
  Node3D* hinge = nullptr;

  // Animated by the pack's owner; the materials may be null
  MaterialRef art, seam;
  std::vector<MaterialRef> gems;
  std::vector<Surface3DRef> foils, glows;

 private:
  Surface3DRef _dressed(const Surface3D& old, const TextureRef& picture);
  void _hang_top();
  std::vector<MaterialRef> _bent;
  std::vector<Item3D*> _trims;  // gold and stone
};

}  // namespace qm

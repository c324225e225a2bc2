// A model from a binary glTF file: a tree of named nodes whose surfaces have names too. Read once, shown many times.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "scene/space/item3d.h"

namespace qm {

class Model3D {
 public:
  // From the game's data or an absolute path; shared by path. Null when it is missing, or broken (logged once).
  static std::shared_ptr<const Model3D> load(const std::string& path);
  static std::shared_ptr<const Model3D> read(std::string_view bytes);

  // Adds a copy below a node. The model's nodes keep their names (`find("PackTop")`) and hold an Item3D for each
  // surface.
  Node3D& add_to(Node3D& above) const;
  int triangles() const;

  // Replaces surfaces below `top`. `other` is called once for each surface, and its result serves all items that shared
  // it; null keeps the old one.
  using Dresser = std::function<Surface3DRef(const Surface3D& old)>;
  static void dress(Node3D& top, const Dresser& other);

 private:
  struct Part {
    Shape3DRef shape;
    Surface3DRef surface;
  };
  struct Place {
    std::string name;
    int above = -1;  // index of the parent, which comes earlier in the list; -1: none
    Vec3 position{0, 0, 0}, rotation{0, 0, 0}, scale{1, 1, 1};
    std::vector<Part> parts;
  };
  friend class ModelReader;
  std::vector<Place> _places;
};
using Model3DRef = std::shared_ptr<const Model3D>;

}  // namespace qm

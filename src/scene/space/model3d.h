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
  // From the game's data or an absolute path; shared by path. Null when it is missing, or broken (told once).
  static std::shared_ptr<const Model3D> load(const std::string& path);
  static std::shared_ptr<const Model3D> read(std::string_view bytes);

  // Adds one to a node: its nodes by their names (`find("PackTop")`), below each an Item3D for each of its surfaces.
  Node3D& add_to(Node3D& above) const;
  int triangles() const;

  // Gives what stands below `top` other surfaces. `other` is asked once for each of them, and what it answers serves
  // all that shared the old one; null keeps it.
  using Dresser = std::function<Surface3DRef(const Surface3D& old)>;
  static void dress(Node3D& top, const Dresser& other);

 private:
  struct Part {
    Shape3DRef shape;
    Surface3DRef surface;
  };
  struct Place {
    std::string name;
    int above = -1;  // index of the node that holds it; it stands before it
    Vec3 position{0, 0, 0}, rotation{0, 0, 0}, scale{1, 1, 1};
    std::vector<Part> parts;
  };
  friend class ModelReader;
  std::vector<Place> _places;
};
using Model3DRef = std::shared_ptr<const Model3D>;

}  // namespace qm

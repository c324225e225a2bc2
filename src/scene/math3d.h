// Points and transforms in space, right-handed: x to the right, y up, the camera looks along -z.
#pragma once

#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>

namespace qm {

using Vec3 = glm::vec3;
using Transform3D = glm::mat4;

struct Ray3D {
  Vec3 origin, direction;  // of length 1
};

}  // namespace qm

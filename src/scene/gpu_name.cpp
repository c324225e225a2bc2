#include "scene/gpu_name.h"

#include <GLES3/gl3.h>

#include "base/platform.h"

namespace qm {

std::string gpu_name() {
  const GLubyte* name = no_display() ? nullptr : glGetString(GL_RENDERER);
  return name ? reinterpret_cast<const char*>(name) : "";
}

bool draws_in_software() {
  const std::string name = gpu_name();
  return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos ||
         name.find("SwiftShader") != name.npos;
}

}  // namespace qm

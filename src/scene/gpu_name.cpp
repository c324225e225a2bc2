#include "scene/gpu_name.h"

#include <GLES3/gl3.h>

#include "base/platform.h"

namespace qm {

std::string gpu_name() {
  const GLubyte* name = no_display() ? nullptr : glGetString(GL_RENDERER);
  return name ? reinterpret_cast<const char*>(name) : "";
}

}  // namespace qm

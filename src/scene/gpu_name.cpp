#include "scene/gpu_name.h"

#include <GLES3/gl3.h>

#include "base/platform.h"

namespace qm {

namespace {
#if defined(__EMSCRIPTEN__)
constexpr GLenum NAME = 0x9246;  // a browser has a separate constant for the real name, see window_web.cpp
#else
constexpr GLenum NAME = GL_RENDERER;
#endif
}  // namespace

std::string gpu_name() {
  const GLubyte* name = no_display() ? nullptr : glGetString(NAME);
  return name ? reinterpret_cast<const char*>(name) : "";
}

bool draws_in_software() {
  const std::string name = gpu_name();
  return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos ||
         name.find("SwiftShader") != name.npos;
}

}  // namespace qm

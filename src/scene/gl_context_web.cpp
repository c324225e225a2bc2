/*
 * Tells the drawing code of a web page whether a program is linked, without blocking where the
 * browser has an extension for it.
 */
#include "scene/gl_context.h"

#include <GLES3/gl3.h>

#include <cstring>

namespace qm {
bool use_hidden_gl_context() { return false; }  // a page draws what it shows

bool links_beside() { return true; }

bool has_linked(unsigned program) {
  constexpr unsigned COMPLETION_STATUS = 0x91B1;
  static const bool tells =
      std::strstr(reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS)), "KHR_parallel_shader_compile") != nullptr;
  // Stays 1 when nothing is asked.
  int done = 1;
  if (tells) glGetProgramiv(program, COMPLETION_STATUS, &done);
  return done != 0;
}

}  // namespace qm

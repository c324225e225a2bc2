// Wraps the graphics library and counts what a frame uploads besides vertices: new textures, buffers and targets, and
// pictures written into them. Include it in one file of a program.
#pragma once

#include <GLES3/gl3.h>
#include <dlfcn.h>

namespace qm {

struct GlWatch {
  static inline int made = 0;           // since the start of the program
  static inline bool draws_all = true;  // false: nothing is drawn, as if a graphics card did that beside the program

  template <class Call>
  static Call* own(Call* /*like*/, const char* name) {
    return reinterpret_cast<Call*>(dlsym(RTLD_NEXT, name));
  }
};

}  // namespace qm

extern "C" {

void glGenTextures(GLsizei count, GLuint* names) {
  static auto* const own = qm::GlWatch::own(glGenTextures, "glGenTextures");
  ++qm::GlWatch::made, own(count, names);
}
void glGenBuffers(GLsizei count, GLuint* names) {
  static auto* const own = qm::GlWatch::own(glGenBuffers, "glGenBuffers");
  ++qm::GlWatch::made, own(count, names);
}
void glGenFramebuffers(GLsizei count, GLuint* names) {
  static auto* const own = qm::GlWatch::own(glGenFramebuffers, "glGenFramebuffers");
  ++qm::GlWatch::made, own(count, names);
}
void glTexSubImage2D(GLenum target, GLint level, GLint x, GLint y, GLsizei width, GLsizei height, GLenum format,
                     GLenum type, const void* pixels) {
  static auto* const own = qm::GlWatch::own(glTexSubImage2D, "glTexSubImage2D");
  ++qm::GlWatch::made, own(target, level, x, y, width, height, format, type, pixels);
}
void glDrawElements(GLenum mode, GLsizei count, GLenum type, const void* indices) {
  static auto* const own = qm::GlWatch::own(glDrawElements, "glDrawElements");
  if (qm::GlWatch::draws_all) own(mode, count, type, indices);
}

}  // extern "C"

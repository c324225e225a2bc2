/*
 * Gets an OpenGL ES 3 context through EGL and makes it current with a surface of one pixel.
 * Display, surface and context are static, so calls after the first success only make them current
 * again. Whether programs count as linked follows `all_is_late` alone, whatever the driver is
 * doing.
 */
#include "scene/gl_context.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

#include <string_view>

namespace qm {

namespace {

#ifndef EGL_PLATFORM_SURFACELESS_MESA
constexpr EGLenum EGL_PLATFORM_SURFACELESS_MESA = 0x31DD;
#endif

EGLDisplay open_display() {
  // Asked without a display, this lists the client extensions; it is null where EGL can't tell
  // them.
  const char* able = eglQueryString(EGL_NO_DISPLAY, EGL_EXTENSIONS);
  EGLDisplay display = EGL_NO_DISPLAY;
  if (able && std::string_view(able).find("EGL_MESA_platform_surfaceless") != std::string_view::npos) {
    const auto get = reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
    if (get) display = get(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
  }
  if (display == EGL_NO_DISPLAY) display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
  // A display that doesn't initialize counts as none.
  return display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr) ? display : EGL_NO_DISPLAY;
}

}  // namespace

bool use_hidden_gl_context() {
  static EGLDisplay display = EGL_NO_DISPLAY;
  static EGLSurface surface = EGL_NO_SURFACE;
  static EGLContext context = EGL_NO_CONTEXT;
  // A failed attempt leaves `context` empty, so the next call tries everything again.
  if (context == EGL_NO_CONTEXT) {
    display = open_display();
    if (display == EGL_NO_DISPLAY || !eglBindAPI(EGL_OPENGL_ES_API)) return false;
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_NONE};
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE},
                 size[] = {EGL_WIDTH, 1, EGL_HEIGHT, 1, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    if (!eglChooseConfig(display, wanted, &config, 1, &count) || count == 0) return false;
    surface = eglCreatePbufferSurface(display, config, size);
    context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
  }
  return context != EGL_NO_CONTEXT && eglMakeCurrent(display, surface, surface, context);
}

bool links_beside() { return all_is_late; }
bool has_linked(unsigned) { return !all_is_late; }

}  // namespace qm

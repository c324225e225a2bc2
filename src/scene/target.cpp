#include "scene/target.h"

#include <GLES3/gl3.h>

#include <map>

#include "scene/gl_textures.h"

namespace qm {

namespace {

// Only one target is drawn into at a time, so all of them share the buffers that are needed only while drawing: one of
// each kind, the color buffer as large as the largest target. Getting new memory would cost more than the drawing.
struct Buffer {
  unsigned name = 0;
  int width = 0, height = 0;
};
std::map<std::pair<unsigned, int>, Buffer>& buffers() {
  static std::map<std::pair<unsigned, int>, Buffer> all;
  return all;
}
unsigned shared_buffer(unsigned format, int width, int height, int samples) {
  Buffer& buffer = buffers()[{format, samples}];
  if (buffer.width == width && buffer.height == height) return buffer.name;
  if (!buffer.name) glGenRenderbuffers(1, &buffer.name);
  buffer.width = width, buffer.height = height;
  glBindRenderbuffer(GL_RENDERBUFFER, buffer.name);
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
  return buffer.name;
}
unsigned color_buffer(int width, int height, int samples) {
  const Buffer& last = buffers()[{GL_RGBA8, samples}];
  return shared_buffer(GL_RGBA8, std::max(last.width, width), std::max(last.height, height), samples);
}
// As large as the color buffer, which is the shared one or the target's own picture: otherwise a browser draws nothing.
unsigned depth_buffer(int width, int height, int samples) {
  if (samples > 0) width = buffers()[{GL_RGBA8, samples}].width, height = buffers()[{GL_RGBA8, samples}].height;
  return shared_buffer(GL_DEPTH_COMPONENT24, width, height, samples);
}

}  // namespace

Target::Target(Vec2 pixels, bool mipmaps, int samples) { reshape(pixels, mipmaps, samples); }
Target::~Target() { _free(); }

void Target::reshape(Vec2 pixels, bool mipmaps, int samples) {
  pixels = {std::max(1.0f, std::round(pixels.x)), std::max(1.0f, std::round(pixels.y))};
  if (pixels == _size && mipmaps == _mipmaps && samples == _samples) return;
  _free();
  _size = pixels, _mipmaps = mipmaps, _samples = samples;
}

void Target::context_gone() { buffers().clear(); }

// Without `_gl` the GL context was lost, and the frame buffers with it.
void Target::_free() {
  if (!_gl) _frame = _smooth_frame = 0;
  if (_frame) glDeleteFramebuffers(1, &_frame);
  if (_smooth_frame) glDeleteFramebuffers(1, &_smooth_frame);
  _frame = _smooth_frame = 0, _with_depth = false;
  GlTextures::drop(*this);
}

void Target::_make() {
  const int width = static_cast<int>(_size.x), height = static_cast<int>(_size.y);
  GlTextures::drop(*this);  // the placeholder from before the first drawing
  GlTextures::adopt(*this, GlTextures::make(width, height, _mipmaps));
  glGenFramebuffers(1, &_frame);
  glBindFramebuffer(GL_FRAMEBUFFER, _frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _gl, 0);
  if (_samples == 0) return;
  int most = 0;
  glGetIntegerv(GL_MAX_SAMPLES, &most);
  _samples = std::min(_samples, most);
  glGenFramebuffers(1, &_smooth_frame);
  glBindFramebuffer(GL_FRAMEBUFFER, _smooth_frame);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER,
                            color_buffer(width, height, _samples));
}

void Target::begin(bool depth) {
  if (!_frame || !_gl) _free(), _make();
  const int width = static_cast<int>(_size.x), height = static_cast<int>(_size.y);
  glBindFramebuffer(GL_FRAMEBUFFER, _smooth_frame ? _smooth_frame : _frame);
  if (depth || _with_depth)  // its absence makes drawing cheaper
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER,
                              depth ? depth_buffer(width, height, _samples) : 0);
  _with_depth = depth;
  glViewport(0, 0, width, height);
}

void Target::finish() {
  ++_drawings;
  if (_smooth_frame) {
    const int width = static_cast<int>(_size.x), height = static_cast<int>(_size.y);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _smooth_frame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _frame);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  }
  if (!_mipmaps) return;
  glBindTexture(GL_TEXTURE_2D, _gl);
  glGenerateMipmap(GL_TEXTURE_2D);
}

void Target::bind_for_reading() const { glBindFramebuffer(GL_READ_FRAMEBUFFER, _frame); }

Image Target::read(const Rect& part) const {
  const Rect inside = part.clipped({{}, _size});
  if (!_frame || inside.empty()) return {};
  Image image(static_cast<int>(inside.size.x), static_cast<int>(inside.size.y));
  glBindFramebuffer(GL_FRAMEBUFFER, _frame);
  glReadPixels(static_cast<int>(inside.left()), static_cast<int>(inside.top()), image.width, image.height, GL_RGBA,
               GL_UNSIGNED_BYTE, image.rgba.data());
  for (size_t i = 0; i < image.rgba.size(); i += 4) {  // back to straight alpha
    const unsigned alpha = image.rgba[i + 3];
    if (alpha == 0 || alpha == 255) continue;
    for (int c = 0; c < 3; ++c)
      image.rgba[i + c] = static_cast<uint8_t>(std::min(255u, (image.rgba[i + c] * 255u + alpha / 2) / alpha));
  }
  return image;
}

}  // namespace qm

#include "scene/gl_textures.h"

#include <GLES3/gl3.h>

#include <unordered_set>

namespace qm {

namespace {

// Textures may outlive every other static object, so these are never destroyed.
std::vector<unsigned>& dropped() {
  static auto* const names = new std::vector<unsigned>;
  return *names;
}
std::unordered_set<const Texture*>& living() {
  static auto* const textures = new std::unordered_set<const Texture*>;
  return *textures;
}

void set_filters(bool mipmaps) {
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// True when all of it is solid.
bool premultiply(std::vector<uint8_t>& rgba) {
  bool solid = true;
  for (size_t i = 0; i < rgba.size(); i += 4) {
    const unsigned alpha = rgba[i + 3];
    if (alpha == 255) continue;
    solid = false;
    for (int c = 0; c < 3; ++c) rgba[i + c] = static_cast<uint8_t>((rgba[i + c] * alpha + 127) / 255);
  }
  return solid;
}

// Half as wide and half as high; each pixel the mean of four. Much faster than what software does for glGenerateMipmap.
Image halved(const Image& image) {
  Image half(std::max(image.width / 2, 1), std::max(image.height / 2, 1));
  const size_t right = image.width > 1 ? 4 : 0, below = image.height > 1 ? size_t(image.width) * 4 : 0;
  uint8_t* to = half.rgba.data();
  for (int y = 0; y < half.height; ++y) {
    const uint8_t* from = &image.rgba[size_t(y) * 2 * image.width * 4];
    for (int x = 0; x < half.width; ++x, from += 8, to += 4)
      for (size_t c = 0; c < 4; ++c)
        to[c] = static_cast<uint8_t>((from[c] + from[c + right] + from[c + below] + from[c + below + right] + 2) / 4);
  }
  return half;
}

void upload(const Image& image, int level) {
  glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
}

}  // namespace

unsigned GlTextures::of(const Texture& texture) {
  if (texture._gl) return texture._gl;
  Image image = texture._pending ? std::move(*texture._pending) : Image::load(texture._file);
  texture._pending.reset();
  if (image.empty()) image = Image(1, 1);  // a broken file: nothing shows
  texture._solid = premultiply(image.rgba);
  int levels = 1;
  for (int side = std::max(image.width, image.height); texture._mipmaps && side > 1; side /= 2) ++levels;
  living().insert(&texture);
  glGenTextures(1, &texture._gl);
  glBindTexture(GL_TEXTURE_2D, texture._gl);
  glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, image.width, image.height);
  upload(image, 0);
  for (int level = 1; level < levels; ++level) image = halved(image), upload(image, level);
  set_filters(texture._mipmaps);
  return texture._gl;
}

bool GlTextures::is_solid(const Texture& texture) { return of(texture) && texture._solid; }

unsigned GlTextures::make(int width, int height, bool mipmaps) {
  int levels = 1;
  for (int side = std::max(width, height); mipmaps && side > 1; side /= 2) ++levels;
  unsigned name = 0;
  glGenTextures(1, &name);
  glBindTexture(GL_TEXTURE_2D, name);
  glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, width, height);
  set_filters(mipmaps);
  return name;
}

void GlTextures::adopt(const Texture& texture, unsigned name) {
  texture._gl = name;
  living().insert(&texture);
}

void GlTextures::collect() {
  if (!dropped().empty()) glDeleteTextures(static_cast<int>(dropped().size()), dropped().data());
  dropped().clear();
}

void GlTextures::context_gone() {
  for (const Texture* texture : living()) texture->_gl = 0;
  living().clear(), dropped().clear();
}

void GlTextures::drop(const Texture& texture) {
  if (living().erase(&texture) || texture._gl) dropped().push_back(texture._gl);
  texture._gl = 0;
}

}  // namespace qm

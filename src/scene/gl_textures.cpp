#include "scene/gl_textures.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <deque>
#include <unordered_map>
#include <unordered_set>

#include "base/files.h"
#include "base/platform.h"
#include "scene/picture_reader.h"

#if defined(__EMSCRIPTEN__)
#include "base/browser.h"
#endif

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

// What GL knows by a name, and what waits to be used again; the last one dropped stands last.
struct Shape {
  int width, height, levels;
  bool operator==(const Shape&) const = default;
  size_t bytes() const { return size_t(width) * height * 4 * (levels > 1 ? 4 : 3) / 3; }
};
struct Store {
  std::unordered_map<unsigned, Shape> shapes;
  std::deque<unsigned> spare;
  size_t spare_bytes = 0;
};
Store& store() {
  static auto* const one = new Store;
  return *one;
}

void keep_or_delete(unsigned name) {
  static const size_t MOST_SPARE = size_t{has_feature("web") ? 16u : 48u} << 20;
  Store& all = store();
  if (!all.shapes.contains(name)) return;
  all.spare.push_back(name);
  all.spare_bytes += all.shapes[name].bytes();
  while (all.spare_bytes > MOST_SPARE) {
    const unsigned oldest = all.spare.front();
    all.spare.pop_front();
    all.spare_bytes -= all.shapes[oldest].bytes();
    all.shapes.erase(oldest);
    glDeleteTextures(1, &oldest);
  }
}

// 0: none of this shape
unsigned take_spare(const Shape& shape) {
  Store& all = store();
  const auto found =
      std::find_if(all.spare.begin(), all.spare.end(), [&](unsigned name) { return all.shapes[name] == shape; });
  if (found == all.spare.end()) return 0;
  const unsigned name = *found;
  all.spare.erase(found);
  all.spare_bytes -= shape.bytes();
  return name;
}

int levels_of(int width, int height, bool mipmaps) {
  int levels = 1;
  for (int side = std::max(width, height); mipmaps && side > 1; side /= 2) ++levels;
  return levels;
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

// Half as wide and half as high, in the same memory; each pixel the mean of four. Much faster than what software does
// for glGenerateMipmap.
void halve(Image& image) {
  const int width = std::max(image.width / 2, 1), height = std::max(image.height / 2, 1);
  const size_t right = image.width > 1 ? 4 : 0, below = image.height > 1 ? size_t(image.width) * 4 : 0;
  uint8_t* to = image.rgba.data();
  for (int y = 0; y < height; ++y) {
    const uint8_t* from = &image.rgba[size_t(y) * 2 * image.width * 4];
    for (int x = 0; x < width; ++x, from += 8, to += 4)
      for (size_t c = 0; c < 4; ++c)
        to[c] = static_cast<uint8_t>((from[c] + from[c + right] + from[c + below] + from[c + below + right] + 2) / 4);
  }
  image.width = width, image.height = height;
}

void upload(const Image& image, int level, int y = 0) {
  glTexSubImage2D(GL_TEXTURE_2D, level, 0, y, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.rgba.data());
}

}  // namespace

unsigned GlTextures::of(const Texture& texture) {
  if (texture._gl || _take_from_page(texture)) return texture._gl;
  static std::vector<uint8_t> memory;  // serves all pictures from files
  const bool from_file = !texture._pending;
  Image image = from_file ? decode_into(std::move(memory), read_file(texture._file)) : std::move(*texture._pending);
  texture._pending.reset();
  if (image.empty()) image = Image(1, 1);  // a broken file: nothing shows
  texture._solid = premultiply(image.rgba);
  living().insert(&texture);
  texture._gl = make(image.width, image.height, texture._mipmaps);
  upload(image, 0);
  for (int level = 1; texture._mipmaps && std::max(image.width, image.height) > 1; ++level)
    halve(image), upload(image, level);
  if (from_file) memory = std::move(image.rgba);
  return texture._gl;
}

// The browser reads files beside the main thread. Handing them over takes a while too: each frame does some of it.
#if defined(__EMSCRIPTEN__)
constexpr float MOST_IN_FRAME = 1 << 20;  // pixels; the last picture may be larger than what is left of them
static float left_in_frame = MOST_IN_FRAME;

bool GlTextures::is_late(const Texture& texture) {
  constexpr float SMALL = 128 * 128;  // pixels that are read sooner than asked for
  const float pixels = texture._size.x * texture._size.y;
  if (texture._gl || texture._pending || texture._file.empty() || pixels <= SMALL) return false;
  if (qm_picture_late(texture._file.c_str()) || left_in_frame <= 0) return true;
  left_in_frame -= pixels;
  of(texture);
  return false;
}

bool GlTextures::_take_from_page(const Texture& texture) {
  int size[2];
  if (texture._pending || !qm_picture_take(texture._file.c_str(), size)) return false;
  adopt(texture, make(size[0], size[1], texture._mipmaps));
  texture._solid = qm_picture_upload(levels_of(size[0], size[1], texture._mipmaps)) != 0;
  return true;
}

void GlTextures::_begin_frame() { left_in_frame = MOST_IN_FRAME; }
#else
bool GlTextures::is_late(const Texture&) { return false; }
bool GlTextures::_take_from_page(const Texture&) { return false; }
void GlTextures::_begin_frame() {}
#endif

bool GlTextures::is_solid(const Texture& texture) { return of(texture) && texture._solid; }

unsigned GlTextures::make(int width, int height, bool mipmaps) {
  const int levels = levels_of(width, height, mipmaps);
  const Shape shape{width, height, levels};
  if (const unsigned spare = take_spare(shape)) {
    glBindTexture(GL_TEXTURE_2D, spare);
    return spare;
  }
  unsigned name = 0;
  glGenTextures(1, &name);
  glBindTexture(GL_TEXTURE_2D, name);
  glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, width, height);
  set_filters(mipmaps);
  store().shapes[name] = shape;
  return name;
}

void GlTextures::adopt(const Texture& texture, unsigned name, bool solid) {
  texture._gl = name, texture._solid = solid;
  living().insert(&texture);
}

bool GlTextures::add_rows(unsigned name, int y, Image rows) {
  const bool solid = premultiply(rows.rgba);
  glBindTexture(GL_TEXTURE_2D, name);
  upload(rows, 0, y);
  return solid;
}

void GlTextures::collect() {
  _begin_frame();
  for (const unsigned name : dropped()) keep_or_delete(name);
  dropped().clear();
}

void GlTextures::context_gone() {
  for (const Texture* texture : living()) texture->_gl = 0;
  living().clear(), dropped().clear(), store() = {};
}

void GlTextures::drop(const Texture& texture) {
  if (living().erase(&texture) || texture._gl) dropped().push_back(texture._gl);
  texture._gl = 0;
}

void GlTextures::drop(unsigned name) {
  if (name) dropped().push_back(name);
}

}  // namespace qm

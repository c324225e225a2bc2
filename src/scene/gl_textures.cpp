/*
 * Gives textures their GL names, loads their pictures in small portions and reuses the storage of
 * dropped ones. `of` finishes loading at once, while `read_on` may spread it over several frames,
 * with the progress kept in the texture's reader. Dropped names wait in a list until `collect`,
 * which also starts the next frame's allowance for loading; from there they become spares that
 * `make` hands out again. All GL calls need the current context, but dropping makes none.
 */
#include "scene/gl_textures.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <deque>
#include <limits>
#include <unordered_map>
#include <unordered_set>

#include "base/clock.h"
#include "base/platform.h"
#include "scene/gl_context.h"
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
// Textures with a name or a reader that `context_gone` must reset. `drop` has to take them out, or
// a pointer to a destroyed texture would stay here.
std::unordered_set<const Texture*>& living() {
  static auto* const textures = new std::unordered_set<const Texture*>;
  return *textures;
}

// The shapes of all textures by GL name, and the names that are free for reuse, the last dropped one at the end.
struct Shape {
  int width, height, levels;
  bool operator==(const Shape&) const = default;
  // Four bytes per pixel, and a third more for mipmaps: 256 x 256 takes 262144 bytes without and
  // 349525 with them.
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
  // Skips names that `make` didn't create, and the 0 of a texture dropped before its loading was
  // over.
  if (!all.shapes.contains(name)) return;
  all.spare.push_back(name);
  all.spare_bytes += all.shapes[name].bytes();
  // The spare that has waited longest goes first. A texture above the limit by itself pushes out
  // all others and is then deleted too.
  while (all.spare_bytes > MOST_SPARE) {
    const unsigned oldest = all.spare.front();
    all.spare.pop_front();
    all.spare_bytes -= all.shapes[oldest].bytes();
    all.shapes.erase(oldest);
    glDeleteTextures(1, &oldest);
  }
}

// Returns 0 when there is none of this shape.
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

// Halves the longer side down to 1: 300 x 200 has 9 levels, for 300, 150, 75, 37, 18, 9, 4, 2 and
// 1.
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

}  // namespace

unsigned GlTextures::of(const Texture& texture) {
  if (!texture._gl) _read(texture, std::numeric_limits<double>::infinity());
  return texture._gl;
}

// Goes on where the last call stopped and returns true when the texture has its name. At least one
// step is done even when no time is left, so loading always gets further.
bool GlTextures::_read(const Texture& texture, double seconds) {
  if (_take_from_page(texture)) return true;
  std::shared_ptr<PictureReader>& reader = texture._reader;
  if (!reader && texture._pending)
    reader = std::make_shared<PictureReader>(std::move(*texture._pending), texture._mipmaps);
  else if (!reader)
    reader = std::make_shared<PictureReader>(texture._file, texture._mipmaps);
  texture._pending.reset();
  // Listed before it is finished, so that a lost context also discards a half-read picture.
  living().insert(&texture);
  const double end = steady_seconds() + seconds;
  while (reader->step())
    if (steady_seconds() >= end) return false;
  texture._gl = reader->take(), texture._solid = reader->is_solid();
  reader.reset();
  return true;
}

// The browser decodes files beside the main thread. Uploading them takes a while too, so each frame does only some of
// it.
#if defined(__EMSCRIPTEN__)
constexpr float MOST_IN_FRAME = 1 << 20;  // pixels; the last picture of a frame may exceed this
static float left_in_frame = MOST_IN_FRAME;

bool GlTextures::is_late(const Texture& texture) {
  constexpr float SMALL = 128 * 128;  // pixels; such pictures are read at once, which is faster than asking the browser
  const float pixels = texture._size.x * texture._size.y;
  if (texture._gl || texture._pending || texture._file.empty() || pixels <= SMALL) return false;
  // With 1 << 20 pixels per frame, one picture of 1024 x 1024 uses up everything and the next
  // large one waits.
  if (qm_picture_late(texture._file.c_str()) || left_in_frame <= 0) return true;
  left_in_frame -= pixels;
  of(texture);
  return false;
}

bool GlTextures::_take_from_page(const Texture& texture) {
  int size[2];
  if (texture._pending || !qm_picture_take(texture._file.c_str(), size)) return false;
  adopt(texture, make(size[0], size[1], texture._mipmaps));
  // Must follow `adopt`, which sets `_solid` to false.
  texture._solid = qm_picture_upload(levels_of(size[0], size[1], texture._mipmaps)) != 0;
  return true;
}

bool GlTextures::read_on(const Texture& texture) { return of(texture) != 0; }
void GlTextures::_begin_frame() { left_in_frame = MOST_IN_FRAME; }
#else
constexpr double LEAST_IN_FRAME = 0.004, MOST_IN_FRAME = 0.016;  // seconds, for all pictures together
static double left_in_frame = LEAST_IN_FRAME;

bool GlTextures::is_late(const Texture& texture) { return all_is_late && !texture._gl && !texture._file.empty(); }
bool GlTextures::_take_from_page(const Texture&) { return false; }

bool GlTextures::read_on(const Texture& texture) {
  if (left_in_frame <= 0) return false;
  const double begun = steady_seconds();
  const bool there = _read(texture, left_in_frame);
  // The last step may take longer than allowed; the rest is then below 0 and further calls in this
  // frame return at once.
  left_in_frame -= steady_seconds() - begun;
  return there;
}

// Loading gets a quarter of each frame's time, so that pictures aren't late as well where frames are slow.
void GlTextures::_begin_frame() {
  static double last = 0;
  const double now = steady_seconds();
  // A frame of 40 ms allows 10 ms; one of 10 ms would give 2.5 and is raised to 4, one of 100 ms
  // is held at 16.
  left_in_frame = std::clamp((now - std::exchange(last, now)) / 4, LEAST_IN_FRAME, MOST_IN_FRAME);
}
#endif

// Loads the picture if necessary, because `_solid` is known only afterwards.
bool GlTextures::is_solid(const Texture& texture) { return of(texture) && texture._solid; }

// Leaves the texture bound. A reused one still has its former picture, so the caller must fill it
// completely.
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

// Overwrites the texture's name without dropping it; an earlier one must be dropped before.
void GlTextures::adopt(const Texture& texture, unsigned name) {
  texture._gl = name, texture._solid = false;
  living().insert(&texture);
}

void GlTextures::collect() {
  _begin_frame();
  for (const unsigned name : dropped()) keep_or_delete(name);
  dropped().clear();
}

// The names died with the context, so they are forgotten without GL calls. Spares must go as well,
// or `make` would hand out dead names.
void GlTextures::context_gone() {
  for (const Texture* texture : living()) texture->_gl = 0, texture->_reader.reset();
  living().clear(), dropped().clear(), store() = {};
}

void GlTextures::drop(const Texture& texture) {
  // A texture that was never read is in neither state and leaves nothing to collect.
  if (living().erase(&texture) || texture._gl) dropped().push_back(texture._gl);
  texture._gl = 0;
}

void GlTextures::drop(unsigned name) {
  if (name) dropped().push_back(name);
}

}  // namespace qm

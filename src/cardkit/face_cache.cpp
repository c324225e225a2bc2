#include "cardkit/face_cache.h"

#include <algorithm>
#include <list>
#include <unordered_map>
#include <unordered_set>

#include "base/text.h"
#include "cardkit/card_geometry.h"
#include "cardkit/card_kit.h"
#include "cardkit/face_painter.h"
#include "cardkit/finish.h"
#include "scene/gl_textures.h"
#include "scene/stage.h"
#include "scene/viewport.h"

namespace qm {

namespace {

struct Entry {
  std::string key;
  FaceRef face;
  size_t bytes;
};
struct CachedFaces {
  std::list<Entry> faces;  // most recently used first
  // The iterators stay valid while entries are spliced or others are erased, because std::list
  // never moves its nodes.
  std::unordered_map<std::string, std::list<Entry>::iterator> by_key;
  // Weak, so an entry here keeps no picture in memory.
  std::unordered_map<std::string, std::weak_ptr<const Face>> latest;  // by picture, in any size
  size_t bytes = 0, composed = 0;
  std::unordered_set<std::string> put_off;  // asked for once, while another size could stand in
  uint64_t last_composed = UINT64_MAX;      // frame
};
CachedFaces& cached() {
  static CachedFaces one;
  return one;
}

// An estimate that counts faces without mipmaps the same: 300 by 420 pixels give 672000 bytes.
size_t bytes_of(Vec2 pixels) { return static_cast<size_t>(pixels.x * pixels.y * 4 * 4 / 3); }  // with mipmaps

void make_room() {
  CachedFaces& all = cached();
  for (auto at = all.faces.end(); all.bytes > FaceCache::most_bytes() && at != all.faces.begin();) {
    --at;
    // One owner means that only the list holds the face. If the screen holds them all, the cache
    // stays above its limit.
    if (at->face.use_count() > 1) continue;  // on a screen
    all.bytes -= at->bytes;
    // The key lives in the list entry, so the index must go first.
    all.by_key.erase(at->key);
    at = all.faces.erase(at);
  }
  if (all.latest.size() > 2 * all.faces.size())
    std::erase_if(all.latest, [](const auto& known) { return known.second.expired(); });
}

// A composed face at rest, with the light of its finish
class Finished : public Control {
 public:
  Finished(const Json& manifest, TextureRef matt) : _matt(std::move(matt)) {
    material = Material::load("card_face");
    if (material) Finish::set_frame(*material, manifest, true);
  }
  void draw(Canvas& canvas) override { canvas.picture(_matt, {{}, size()}); }

 private:
  TextureRef _matt;
};

TextureRef paint(Control& root, Vec2 pixels, bool mipmaps) {
  root.set_size(FacePainter::area());
  return compose(root, FacePainter::area(), pixels, mipmaps, true);
}

// In software rendering, a target whose width is a power of two makes the driver compile all shaders again, which takes
// longer than a frame.
bool is_power_of_two(unsigned number) { return (number & (number - 1)) == 0; }

// The art while a web page is still loading it, else nothing. Starts loading all its pictures at once.
std::vector<TextureRef> late_art(const FaceLook& look, float card_width) {
  // Every file is requested even after a late one turns up. Files that give no picture are skipped
  // and hold nothing up.
  std::vector<TextureRef> pictures;
  bool late = false;
  for (const std::string& file : look.art)
    if (const TextureRef picture = CardKit::load_tex(file, card_width)) {
      late = GlTextures::is_late(*picture) || late;
      pictures.push_back(picture);
    }
  return late ? pictures : std::vector<TextureRef>();
}

FaceRef compose_face(const FaceLook& look, FacePart part, float card_width, Vec2 pixels, bool mipmaps) {
  auto face = std::make_shared<Face>();
  const bool shines = !look.back && !part.matt && part.layer == FacePart::ALL && Finish::shines(*look.manifest);
  // For a shining face this is only the input of the second pass at the same size, so it needs no
  // mipmaps.
  face->picture = paint(*FacePainter::make(look, part, card_width), pixels, mipmaps && !shines);
  if (shines && face->picture) {
    Finished finished(*look.manifest, face->picture);
    face->picture = paint(finished, pixels, mipmaps);
  }
  // A failed painting is marked here, and get() then returns it without storing it, so a later
  // call tries again.
  face->for_now = !face->picture;
  face->rows = FacePainter::rows(look);
  return face;
}

std::string picture_key(const FaceLook& look, FacePart part) {
  const bool matt = part.matt && Finish::shines(*look.manifest);  // most cards look the same under a lamp
  return FaceCache::key(look) + fill("/%d%d%d", {part.layer, part.cut, matt});
}

}  // namespace

Vec2 FaceCache::shown_size(float card_width) {
  const Vec2 size = FacePainter::area() * (card_width / CardGeometry::UNITS.x);
  return {std::max(1.0f, std::round(size.x)), std::max(1.0f, std::round(size.y))};
}

// The manifest and the folder are left out, so looks that differ in them need different skins.
std::string FaceCache::key(const FaceLook& look) {
  std::string key =
      look.skin + '\n' + look.layout + '\n' + look.title + '\n' + look.rarity + '\n' + write_json(look.info);
  for (const std::string& file : look.art) key += '\n' + file;
  for (bool on : {look.back, look.name, look.gems}) key += on ? '1' : '0';
  return key;
}

bool FaceCache::has(const FaceLook& look, FacePart part) {
  const auto known = cached().latest.find(picture_key(look, part));
  return known != cached().latest.end() && !known->second.expired();
}

FaceRef FaceCache::get(const FaceLook& look, float card_width, FacePart part, bool mipmaps) {
  if (!look.manifest) return nullptr;
  CachedFaces& all = cached();
  const bool small = card_width < SMALL;
  Vec2 pixels = shown_size(card_width) * (small ? 2.0f : 1.0f);
  // A width of 128 becomes 130.
  if (small && is_power_of_two(static_cast<unsigned>(pixels.x))) pixels.x += 2;
  mipmaps = mipmaps || small;
  const std::string picture = picture_key(look, part);
  const std::string key =
      picture + fill("/%d/%dx%d", {mipmaps, static_cast<int>(pixels.x), static_cast<int>(pixels.y)});
  if (const auto found = all.by_key.find(key); found != all.by_key.end()) {
    // Moves the entry to the front without copying it, so the iterator in the index still holds.
    all.faces.splice(all.faces.begin(), all.faces, found->second);
    return found->second->face;
  }
  const uint64_t frame = Stage::exists() ? Stage::get().frame_number() : 0;
  std::weak_ptr<const Face>& latest = all.latest[picture];
  const FaceRef other = latest.lock();
  const bool waits = other && (all.put_off.insert(key).second || all.last_composed == frame);
  std::vector<TextureRef> art = waits ? std::vector<TextureRef>() : late_art(look, card_width);
  if (waits || !art.empty()) {
    // A copy, because the kept face may be on other screens and must not be marked.
    Face stand_in = other ? *other : Face();
    stand_in.for_now = true, stand_in.art = std::move(art);
    return std::make_shared<const Face>(std::move(stand_in));
  }
  const FaceRef face = compose_face(look, part, card_width, pixels, mipmaps);
  if (face->for_now) return face;
  all.last_composed = frame, all.put_off.erase(key);
  latest = face;
  all.faces.push_front({key, face, bytes_of(pixels)});
  all.by_key[key] = all.faces.begin();
  all.bytes += all.faces.front().bytes;
  ++all.composed;
  make_room();
  return face;
}

void FaceCache::clear() {
  CachedFaces& all = cached();
  // Faces that callers still hold live on; the count of composed faces goes on.
  all.faces.clear(), all.by_key.clear(), all.latest.clear(), all.put_off.clear(), all.bytes = 0;
  FaceLayout::forget();
}
size_t FaceCache::bytes() { return cached().bytes; }
size_t FaceCache::composed() { return cached().composed; }

}  // namespace qm

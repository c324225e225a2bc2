/*
 * Turns the bytes of a binary glTF into a flat list of places, and that list back into live nodes.
 * `load` asks its cache by path and hands new bytes to `read`, which runs one `ModelReader` over
 * them: chunks first, then surfaces, then nodes from the chosen scene downward, since parts find
 * their surfaces by index. A failure in the chunks, nodes or triangles gives null rather than half
 * a model. `add_to` shares shapes and surfaces with its copies, so `dress` swaps the pointers in
 * the items and leaves the surfaces themselves alone.
 */
#include "scene/space/model3d.h"

#include <cmath>
#include <cstring>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <map>

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"

namespace qm {

// ---- Reading ----

// A binary glTF: a head of 12 bytes, then a chunk of JSON and one of bytes. Whatever it says is checked: a broken file
// gives no model.
class ModelReader {
 public:
  // Keeps a view, not a copy, so the bytes must outlive the reader.
  explicit ModelReader(std::string_view bytes) : _bytes(bytes) {}

  std::shared_ptr<Model3D> read() {
    if (!_find_chunks()) return nullptr;
    _read_surfaces();
    const Json& scenes = get_list(_json, "scenes");
    // A file that names no scene shows its first one.
    const Json* scene = _at(scenes, get_int(_json, "scene", 0));
    if (!scene) return nullptr;
    for (const Json& node : get_list(*scene, "nodes"))
      if (!node.is_number_integer() || !_read_node(node.get<int64_t>(), -1)) return nullptr;
    return _model->_places.empty() ? nullptr : _model;
  }

 private:
  // Null for an index outside of the list. Callers pass -1 for a missing key and so need no test
  // of their own.
  static const Json* _at(const Json& list, int64_t index) {
    return index >= 0 && index < static_cast<int64_t>(list.size()) ? &list[static_cast<size_t>(index)] : nullptr;
  }
  // Copies instead of casting, since nothing aligns the bytes for a uint32_t. Gives 0 when fewer
  // than four are left.
  uint32_t _word(size_t at) const {
    uint32_t word = 0;
    if (at + 4 <= _bytes.size()) std::memcpy(&word, _bytes.data() + at, 4);
    return word;
  }

  bool _find_chunks() {
    constexpr uint32_t GLTF = 0x46546C67, JSON = 0x4E4F534A, BINARY = 0x004E4942;
    constexpr size_t HEAD = 12, CHUNK_HEAD = 8;
    if (_word(0) != GLTF) return false;
    // Each chunk is a length, a kind and that many bytes. Unknown kinds are skipped, and a later
    // chunk of a known kind replaces the earlier one.
    for (size_t at = HEAD; at + CHUNK_HEAD <= _bytes.size();) {
      const uint32_t length = _word(at), kind = _word(at + 4);
      at += CHUNK_HEAD;
      // `at` is at most the size here, so the subtraction can't wrap, while `at + length` could
      // where size_t has 32 bits.
      if (length > _bytes.size() - at) return false;
      if (kind == JSON) _json = parse_json(_bytes.substr(at, length));
      if (kind == BINARY) _data = _bytes.substr(at, length);
      at += length;
    }
    return _json.is_object();
  }

  // A start past the end would make `substr` throw, so it is refused. A length past the end is
  // only cut short: callers must check the size that they get.
  std::string_view _view(int64_t index) const {
    const Json* view = _at(get_list(_json, "bufferViews"), index);
    if (!view) return {};
    const int64_t from = get_int(*view, "byteOffset"), length = get_int(*view, "byteLength");
    if (from < 0 || length < 0 || from > static_cast<int64_t>(_data.size())) return {};
    return _data.substr(static_cast<size_t>(from), static_cast<size_t>(length));
  }

  // An accessor's numbers, `width` for each element; integer colors are scaled to 0 to 1. Empty when something is
  // wrong.
  std::vector<float> _numbers(int64_t index, size_t width) const {
    const Json* accessor = _at(get_list(_json, "accessors"), index);
    if (!accessor) return {};
    const int64_t kind = get_int(*accessor, "componentType"), count = get_int(*accessor, "count"),
                  view_index = get_int(*accessor, "bufferView", -1), from = get_int(*accessor, "byteOffset");
    // Any other kind of number gets 0 bytes and is refused below.
    const size_t bytes = kind == BYTE ? 1 : kind == SHORT ? 2 : kind == WORD || kind == REAL ? 4 : 0;
    const std::string_view data = _view(view_index);
    if (bytes == 0 || data.empty() || count <= 0 || from < 0) return {};
    // The view is known to exist here, as a missing one gives empty data and has returned above.
    // Without a stride the elements are packed: three reals step by 12 bytes.
    const auto step = static_cast<size_t>(
        get_int(*_at(get_list(_json, "bufferViews"), view_index), "byteStride", static_cast<int64_t>(bytes * width)));
    if (step == 0 || static_cast<size_t>(from) > data.size()) return {};
    const size_t room = data.size() - static_cast<size_t>(from);
    // The last element needs only its own bytes, not a full stride. With room for 44 bytes, a
    // stride of 16 and elements of 12, (44 - 12) / 16 + 1 = 3 elements fit. Dividing avoids a
    // product with `count` that could overflow.
    if (room < bytes * width || (room - bytes * width) / step + 1 < static_cast<size_t>(count)) return {};
    // Only normalized numbers are scaled: a byte of 51 becomes 51 / 255 = 0.2, but an index of 51
    // stays 51.
    const float whole = !get_bool(*accessor, "normalized") ? 1 : kind == BYTE ? 255.0f : 65535.0f;
    std::vector<float> numbers;
    numbers.reserve(static_cast<size_t>(count) * width);
    for (size_t i = 0; i < static_cast<size_t>(count); ++i)
      for (size_t k = 0; k < width; ++k) {
        const char* at = data.data() + from + i * step + k * bytes;
        // Zeroed first, as a small number fills only one or two of its bytes.
        uint32_t word = 0;
        std::memcpy(&word, at, bytes);
        float real = static_cast<float>(word) / whole;
        // The bits of a real mean nothing as a whole number, so they replace the value above,
        // unscaled.
        if (kind == REAL) std::memcpy(&real, at, 4);
        numbers.push_back(real);
      }
    return numbers;
  }
  static constexpr int64_t BYTE = 5121, SHORT = 5123, WORD = 5125, REAL = 5126;

  // ---- Surfaces ----

  static Color _color(const Json& list, Color fallback) {
    // Each part falls back by itself, so a list of three keeps the fallback's alpha. Positions,
    // scales and rotations are read this way too, as lists of up to four numbers.
    const auto part = [&](size_t i, float usual) {
      return i < list.size() && list[i].is_number() ? list[i].get<float>() : usual;
    };
    return {part(0, fallback.r), part(1, fallback.g), part(2, fallback.b), part(3, fallback.a)};
  }

  // Adds one surface for each material, in the file's order: `_read_part` looks them up by index,
  // and a skipped one would shift the rest.
  void _read_surfaces() {
    for (const Json& material : get_list(_json, "materials")) {
      auto surface = std::make_shared<Surface3D>();
      const Json& metal = get_record(material, "pbrMetallicRoughness");
      surface->name = get_text(material, "name");
      surface->color = _color(get_list(metal, "baseColorFactor"), {1, 1, 1});
      // glTF takes a missing factor as 1, unlike the defaults of Surface3D.
      surface->metallic = static_cast<float>(get_real(metal, "metallicFactor", 1));
      surface->roughness = static_cast<float>(get_real(metal, "roughnessFactor", 1));
      surface->glow = _color(get_list(material, "emissiveFactor"), {0, 0, 0});
      surface->both_sides = get_bool(material, "doubleSided");
      surface->texture = _picture(get_int(get_record(metal, "baseColorTexture"), "index", -1));
      _surfaces.push_back(std::move(surface));
    }
  }
  TextureRef _picture(int64_t index) {
    const Json* texture = _at(get_list(_json, "textures"), index);
    const Json* image = texture ? _at(get_list(_json, "images"), get_int(*texture, "source", -1)) : nullptr;
    if (!image) return nullptr;
    // Kept by image, so textures that use the same one share it. A picture that can't be decoded
    // stays null here and is tried again at its next use.
    TextureRef& known = _pictures[get_int(*texture, "source", -1)];
    if (known) return known;
    Image pixels = Image::decode(_view(get_int(*image, "bufferView", -1)));
    return known = pixels.empty() ? nullptr : Texture::from_image(std::move(pixels));
  }

  // ---- Nodes ----

  bool _read_node(int64_t index, int above) {
    constexpr size_t MOST = 1000;  // a node that holds itself would never end
    const Json* node = _at(get_list(_json, "nodes"), index);
    // Tested before the place is added, so up to 1001 places pass. Every level of the recursion
    // adds one, which limits the depth as well.
    if (!node || _model->_places.size() > MOST) return false;
    const int own = static_cast<int>(_model->_places.size());
    Model3D::Place place;
    place.name = get_text(*node, "name"), place.above = above;
    const auto three = [&](const char* key, float usual) {
      const Color c = _color(get_list(*node, key), {usual, usual, usual});
      return Vec3(c.r, c.g, c.b);
    };
    place.position = three("translation", 0), place.scale = three("scale", 1);
    // glTF stores x, y, z, w, but the constructor of `glm::quat` takes w first, hence `turn.a` in
    // front. A missing rotation is the identity.
    const Color turn = _color(get_list(*node, "rotation"), {0, 0, 0, 1});
    place.rotation = _angles(glm::mat3_cast(glm::quat(turn.a, turn.r, turn.g, turn.b)));
    if (const Json* mesh = _at(get_list(_json, "meshes"), get_int(*node, "mesh", -1)))
      for (const Json& primitive : get_list(*mesh, "primitives"))
        if (!_read_part(primitive, place)) return false;
    // Added before its children, so that `own` is its index and parents come before their
    // children, as `add_to` needs.
    _model->_places.push_back(std::move(place));
    for (const Json& child : get_list(*node, "children"))
      if (!child.is_number_integer() || !_read_node(child.get<int64_t>(), own)) return false;
    return true;
  }

  // As Node3D applies them: yaw, then pitch, then roll.
  static Vec3 _angles(const glm::mat3& turn) {
    // glm's first index is the column. The third column of yaw · pitch · roll has -sin(pitch) as
    // its y, and sin and cos of the yaw, times cos(pitch), as x and z; the roll is in the y of the
    // first two. Rounding can push a value slightly past 1, where `asin` would give NaN, so it is
    // clamped.
    const float pitch = std::asin(std::clamp(-turn[2].y, -1.0f, 1.0f));
    return {pitch, std::atan2(turn[2].x, turn[2].z), std::atan2(turn[0].y, turn[1].y)};
  }

  bool _read_part(const Json& primitive, Model3D::Place& place) const {
    constexpr int64_t TRIANGLES = 4;
    // A missing mode means triangles. Lines or points make the whole model fail.
    if (get_int(primitive, "mode", TRIANGLES) != TRIANGLES) return false;
    const Json& attributes = get_record(primitive, "attributes");
    const auto read = [&](const char* key, size_t width) { return _numbers(get_int(attributes, key, -1), width); };
    const std::vector<float> places = read("POSITION", 3), normals = read("NORMAL", 3), uvs = read("TEXCOORD_0", 2);
    const std::vector<float> weights = read("TEXCOORD_1", 2);  // the first of both
    // Needed before the read, since `_numbers` trusts the width that it is given.
    const size_t color_width = _width_of(get_int(attributes, "COLOR_0", -1));
    const std::vector<float> colors = read("COLOR_0", color_width);
    // The positions decide the count. Other lists may be absent or shorter; corners beyond their
    // end keep the defaults.
    const size_t count = places.size() / 3;
    std::vector<Shape3D::Corner> corners(count);
    for (size_t i = 0; i < count; ++i) {
      corners[i].position = {places[i * 3], places[i * 3 + 1], places[i * 3 + 2]};
      if (i * 3 + 2 < normals.size()) corners[i].normal = {normals[i * 3], normals[i * 3 + 1], normals[i * 3 + 2]};
      if (i * 2 + 1 < uvs.size()) corners[i].uv = {uvs[i * 2], uvs[i * 2 + 1]};
      if (i * 2 < weights.size()) corners[i].weight = weights[i * 2];
      if (const size_t c = i * color_width; c + color_width <= colors.size() && color_width >= 3)
        corners[i].color = {colors[c], colors[c + 1], colors[c + 2], color_width > 3 ? colors[c + 3] : 1};
    }
    std::vector<uint32_t> indices;
    if (const int64_t list = get_int(primitive, "indices", -1); list >= 0) {
      for (float index : _numbers(list, 1)) {  // reals hold whole numbers up to 16 million
        // With 4 corners, 0 to 3 pass. A higher one would make the graphics card read past the
        // corners.
        if (index < 0 || index >= static_cast<float>(count)) return false;
        indices.push_back(static_cast<uint32_t>(index));
      }
      // `_numbers` gives nothing for a broken accessor. Passed on, an empty list would make
      // `triangles` take the corners in order and show a wrong shape.
      if (indices.empty()) return false;
    }
    if (count == 0) return false;
    const int64_t material = get_int(primitive, "material", -1);
    // A part without a known material gets a plain surface of its own, as `add_to` reads the
    // surface's name without a test.
    const bool known = material >= 0 && material < static_cast<int64_t>(_surfaces.size());
    place.parts.push_back({Shape3D::triangles(std::move(corners), std::move(indices)),
                           known ? _surfaces[static_cast<size_t>(material)] : std::make_shared<Surface3D>()});
    return true;
  }
  size_t _width_of(int64_t accessor) const {
    const Json* found = _at(get_list(_json, "accessors"), accessor);
    return found && get_text(*found, "type") == "VEC4" ? 4 : 3;
  }

  // `_data` is the binary chunk, a view into the same bytes.
  std::string_view _bytes, _data;
  Json _json;
  std::vector<Surface3DRef> _surfaces;
  std::map<int64_t, TextureRef> _pictures;
  // Filled by `_read_node` and given away by `read`, so a reader serves for one file.
  std::shared_ptr<Model3D> _model = std::make_shared<Model3D>();
};

std::shared_ptr<const Model3D> Model3D::read(std::string_view bytes) { return ModelReader(bytes).read(); }

std::shared_ptr<const Model3D> Model3D::load(const std::string& path) {
  // Holds its models until the program ends. There is no lock, so calls must not overlap.
  static std::map<std::string, Model3DRef> known;
  const auto found = known.find(path);
  if (found != known.end()) return found->second;
  std::string bytes;
  if (!read_file(data_path(path), bytes)) return nullptr;  // it may still come: a browser fetches some files later
  Model3DRef model = read(bytes);
  if (!model) QM_WARN("The model " + path + " is broken");
  // A broken model is kept as null, so later calls return it without reading or warning again. A
  // missing file has returned earlier and is looked for each time.
  return known[path] = std::move(model);
}

// ---- Showing ----

Node3D& Model3D::add_to(Node3D& above) const {
  // Runs parallel to `_places`, so a place's `above` is also the index of its parent's node.
  std::vector<Node3D*> made;
  // One extra node holds all roots, so the caller gets a single node to move, even from a scene
  // with several.
  Node3D& whole = above.add<Node3D>();
  for (const Place& place : _places) {
    Node3D& node = (place.above < 0 ? whole : *made[static_cast<size_t>(place.above)]).add<Node3D>();
    node.name = place.name;
    node.position = place.position, node.rotation = place.rotation, node.scale = place.scale;
    // Giving a surface to the constructor of Item3D also makes the item solid.
    for (const Part& part : place.parts) node.add<Item3D>(part.shape, part.surface).name = part.surface->name;
    made.push_back(&node);
  }
  return whole;
}

int Model3D::triangles() const {
  size_t count = 0;
  for (const Place& place : _places)
    for (const Part& part : place.parts) count += part.shape->indices().size() / 3;
  return static_cast<int>(count);
}

void Model3D::dress(Node3D& top, const Dresser& other) {
  // Keyed by the surface that an item had before, so items that shared one share its replacement
  // too.
  std::map<const Surface3D*, Surface3DRef> answers;
  const std::function<void(Node&)> visit = [&](Node& node) {
    if (auto* item = dynamic_cast<Item3D*>(&node); item && item->surface) {
      const Surface3D* old = item->surface.get();
      // A null answer is stored as well; testing for the key, not the value, keeps `other` from
      // being asked twice.
      if (!answers.contains(old)) answers[old] = other(*old);
      if (answers[old]) item->surface = answers[old];
    }
    for (const auto& child : node.children()) visit(*child);
  };
  visit(top);
}

}  // namespace qm

/*
 * Holds what one card shows and turns it into pictures and a material. Changes of skin or content
 * end in _content_changed(), which forgets what was derived from them and marks the pictures as
 * stale; _find_art(), _layout(), settings() and face() work it out again when next asked. Tilt,
 * light and feedback leave the pictures alone and reach the shader through material().
 * on_drawing_changed tells listeners that the card looks different. A card that stands on a table
 * fetches its own picture and material in update().
 */
#include "cardkit/kit_card.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "base/digest.h"
#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "cardkit/card_kit.h"
#include "cardkit/face_painter.h"
#include "cardkit/finish.h"

namespace qm {

namespace {

constexpr float TILT_RATE = 10;  // a second
const Json NOTHING = Json::object();

// `version` counts the readings of a file and becomes part of the skin's name, so what was cached
// for an older state of the file is not taken for the new one.
struct Read {
  FileStamp stamp;
  std::shared_ptr<const Json> manifest;
  int version = 0;
};

// Manifests are shared by all cards with the same skin. Null when there is none that can be read.
const Read& read_manifest(const std::string& folder) {
  static std::map<std::string, Read> known;
  // The comma expression in a static registers the callback once, at the first call. It empties a
  // cache that outlives the cards.
  static const bool registered = (on_reset([] { known.clear(); }), true);
  (void)registered;
  const std::string path =
      (folder.empty() || folder[0] != '/' ? data_path(folder) : folder) + "/" + std::string(CardKit::MANIFEST);
  const FileStamp stamp = file_stamp(path);
  Read& read = known[path];
  // Without a manifest the stamp does not matter: the file is tried again at each call.
  if (read.manifest && read.stamp == stamp) return read;
  Json manifest = stamp.length < 0 ? Json() : CardKit::read_manifest(folder);
  read = {stamp, manifest.is_object() ? std::make_shared<const Json>(std::move(manifest)) : nullptr, read.version + 1};
  return read;
}

// A layer that is transformed, lies above the frame or has a relief needs a picture of its own and
// cannot be merged with its neighbor.
bool at_rest(const Json& layer) {
  return !get_bool(get_record(layer, "transform"), "on") && !get_bool(layer, "above_frame") &&
         !get_bool(get_record(layer, "material"), "on");
}

}  // namespace

// Shifts the sway by up to 6.27 seconds, so that cards with different numbers do not move in step:
// number 20 gives 740 % 628 = 112, which is 1.12.
KitCard::KitCard() : _sway_phase(static_cast<float>(number() * 37 % 628) / 100) {}

// ---- Skin ----

bool KitCard::_load(std::shared_ptr<const Json> manifest, std::string skin, const std::string& folder) {
  // On failure the card keeps the skin that it had.
  if (!manifest) return false;
  _look.manifest = std::move(manifest), _look.skin = std::move(skin), _look.folder = folder;
  _look.rarity = get_text(*_look.manifest, "rarity", "Common");
  // The faces are dropped here and not just marked as stale, so that the old skin is not shown
  // while the new one loads. Poses go too, because they are kept by the names of the old skin's
  // layers.
  _poses.clear(), _faces.clear();
  _content_changed();
  on_rebuilt.emit();
  return true;
}

bool KitCard::load_variant(std::string_view root, std::string_view card_id, std::string_view variant) {
  return load_card(CardKit::variant_dir(root, card_id, variant));
}
bool KitCard::load_card(const std::string& folder) {
  const Read& read = read_manifest(folder);
  return _load(read.manifest, folder + "@" + std::to_string(read.version), folder);
}
bool KitCard::load_from_data(Json manifest, const std::string& folder) {
  if (!manifest.is_object()) return false;
  // The digest names the skin by its content, so equal data from the same folder shares a name and
  // changed data gets another.
  const std::string skin = folder + "#" + md5(write_json(manifest));
  return _load(std::make_shared<const Json>(std::move(manifest)), skin, folder);
}
const Json& KitCard::manifest() const { return _look.manifest ? *_look.manifest : NOTHING; }

// Changes to the skin of this card alone
void KitCard::_edit(const std::function<void(Json&)>& change) {
  if (!_look.manifest) return;
  // Other cards may hold the same manifest, so the change is made to a copy. Its new name keeps
  // this card's results apart from theirs.
  Json own = *_look.manifest;
  change(own);
  if (own == *_look.manifest) return;
  _look.skin = _look.folder + "#" + md5(write_json(own));
  _look.manifest = std::make_shared<const Json>(std::move(own));
  _content_changed();
}

// ---- Content ----

void KitCard::_content_changed() {
  _art_known = false;
  _shown_layout = nullptr;
  _settings.reset();
  _renew_faces();
  on_drawing_changed.emit();
}
void KitCard::_renew_faces() {
  // Faces are const and may be held elsewhere, so they are replaced and not altered. The new ones
  // keep the picture, but the mark makes face() ask for a better one.
  for (auto& [part, face] : _faces)
    if (face) face = std::make_shared<const Face>(Face{face->picture, face->rows, true});
}

void KitCard::set_layout(std::string_view name) {
  if (_look.layout != name) _look.layout = name, _content_changed();
}
void KitCard::set_title(std::string title) {
  if (_look.title != title) _look.title = std::move(title), _content_changed();
}
void KitCard::set_card_content(Json record) {
  // Anything but an object counts as empty content, so _look.info stays a record that can be
  // searched by key.
  if (!record.is_object()) record = Json::object();
  if (_look.info != record) _look.info = std::move(record), _content_changed();
}
void KitCard::erase_info(std::string_view key) {
  if (_look.info.erase(std::string(key)) > 0) _content_changed();
}
// Holds until the next skin is loaded, since _load() takes the rarity from the manifest.
void KitCard::set_rarity(std::string_view name) {
  if (_look.rarity != name) _look.rarity = name, _content_changed();
}

// ---- Back ----

bool KitCard::load_back(const std::string& folder) {
  const Read& read = read_manifest(folder);
  if (!read.manifest) return false;
  _back = {};
  _back.manifest = read.manifest, _back.skin = folder + "@" + std::to_string(read.version), _back.folder = folder;
  _back.back = true;
  for (const Json& layer : get_list(*_back.manifest, "layers")) {
    const std::string file = get_text(layer, "art");
    // Layers without art still get an entry, which keeps the list in step with the indexes of the
    // layers.
    _back.art.push_back(file.empty() ? "" : folder + "/" + file);
  }
  _back_face = nullptr;
  on_drawing_changed.emit();
  return true;
}
void KitCard::show_back(bool on) {
  if (_back_only != on) _back_only = on, on_drawing_changed.emit();
}
bool KitCard::shows_back(Vec3 from) const {
  if (_back_only) return true;
  const Transform3D place = shown_transform();
  const Vec3 middle(place[3]), front(place[2]);
  // The product is below 0 when the viewer is on the side that the front points away from. Seen
  // exactly edge-on, it is 0 and the face is shown.
  return glm::dot(from - middle, front) < 0;
}

// ---- Layers ----

const Json& KitCard::layers() const { return get_list(manifest(), "layers"); }

// A figure and its background share one picture while neither moves: half the files, half the drawing.
void KitCard::_find_art() {
  if (_art_known || !_look.manifest) return;
  // Set before the resolver is called. It receives this card, and if it asked for layer_file() it
  // would otherwise come back here without end.
  _art_known = true;
  const Json& all = layers();
  const auto token_at = [&](size_t i) { return i < all.size() ? get_text(all[i], "art") : ""; };
  // "@" names go to the resolver, and give nothing without one. A path from the root stays as it
  // is, and others are taken from the skin's folder: "a.png" in "skins/x" becomes "skins/x/a.png".
  const auto file_of = [&](const std::string& art) {
    if (art.empty()) return std::string();
    if (art[0] == '@') return CardKit::art_resolver ? CardKit::art_resolver(art, *this) : std::string();
    return art[0] == '/' ? art : _look.folder + "/" + art;
  };
  _layer_files.clear();
  for (size_t i = 0; i < all.size(); ++i) _layer_files.push_back(file_of(token_at(i)));
  // This list may be merged below. _layer_files keeps one file per layer, for layer_file() and for
  // faces of a single layer.
  _look.art = _layer_files;
  const std::string whole(CardKit::CARD_ART_TOKEN);
  for (size_t i = 0; i + 1 < all.size(); ++i) {
    const bool pair = token_at(i) == whole + "_background" && token_at(i + 1) == whole + "_character";
    if (!pair || _layer_files[i + 1].empty() || !at_rest(all[i]) || !at_rest(all[i + 1])) continue;
    // Without a merged file both layers stay separate. The second entry is emptied, not removed,
    // so that later layers keep their indexes.
    if (const std::string file = file_of(whole + "_here"); !file.empty()) _look.art[i] = file, _look.art[i + 1].clear();
  }
}

void KitCard::set_layer_texture(size_t index, std::string_view key, std::string_view token) {
  if (index >= layers().size() || key != "art") return;
  if (get_text(layers()[index], "art") != token) _edit([&](Json& own) { own["layers"][index]["art"] = token; });
  // Done even when the token is the same, since the file that it stands for may have changed.
  _content_changed();
  _find_art();
}
const std::string& KitCard::layer_file(size_t index) {
  static const std::string NONE;
  _find_art();
  return index < _layer_files.size() ? _layer_files[index] : NONE;
}
TextureRef KitCard::layer_picture(size_t index) { return CardKit::load_tex(layer_file(index)); }

float KitCard::parallax() const { return static_cast<float>(get_real(manifest(), "parallax")); }
void KitCard::show_title(bool on) {
  if (_look.name != on) _look.name = on, _content_changed();
}
void KitCard::show_gems(bool on) {
  if (_look.gems != on) _look.gems = on, _content_changed();
}

// ---- Elements and looks ----

const FaceLayout* KitCard::_layout() const {
  if (!_shown_layout && _look.manifest) _shown_layout = FaceLayout::of(_look.skin, *_look.manifest, _look.layout);
  return _shown_layout.get();
}

int KitCard::element(std::string_view id) const { return _layout() ? _layout()->index_of(id) : -1; }
std::array<Vec2, 4> KitCard::element_corners(int index) const {
  if (!_layout() || index < 0 || index >= static_cast<int>(_layout()->elements.size())) return {};
  const Rect& box = _layout()->elements[index].box;
  const Vec2 a = CardGeometry::unit_to_share(box.position), b = CardGeometry::unit_to_share(box.end());
  return {{a, {b.x, a.y}, b, {a.x, b.y}}};
}

const Json& KitCard::frame_style() const { return _layout() ? _layout()->frame_style : CardKit::default_frame_style(); }
ArtWindow KitCard::art_window() const { return _layout() ? _layout()->window : ArtWindow(); }

std::vector<Rect> KitCard::effect_zones() const {
  std::vector<Rect> zones;
  // The size goes through the same conversion as the position, which requires unit_to_share() to
  // be a plain scale without an offset.
  for (const Rect& stone : FacePainter::stones(_look))
    zones.push_back({CardGeometry::unit_to_share(stone.position), CardGeometry::unit_to_share(stone.size)});
  return zones;
}

const std::vector<Polygon>& KitCard::settings() {
  if (!_settings) {
    // Converted once and kept until the content changes.
    _settings = FacePainter::settings(_look);
    for (Polygon& outline : *_settings)
      for (Vec2& point : outline) point = CardGeometry::unit_to_point(point);
  }
  return *_settings;
}

// ---- Movement ----

void KitCard::tilt(Vec2 target, double dt, std::optional<Vec2> light) {
  // The part of the remaining way to go now. The exponential makes it independent of the frame
  // rate: 0.1 seconds cover 1 - 1/e, about 63%, and so do two steps of 0.05. From SNAP on, it
  // arrives at once.
  const float share = dt >= SNAP ? 1 : 1 - std::exp(-TILT_RATE * static_cast<float>(dt));
  const Vec3 wanted = Vec3(target.y, target.x, 0) * glm::radians(max_tilt);
  // Without a light of its own, the bright spot follows the tilt: a target of (1, 0) puts it at
  // (1, 0.5).
  const Vec2 lamp = light.value_or(Vec2{0.5f, 0.5f} + target * 0.5f);
  const Vec3 before = rotation;
  const Vec2 light_before = _light;
  const float glare_before = _glare;
  rotation += (wanted - rotation) * share;
  _light = _light.lerp(lamp, share);
  _glare += ((light ? 1.0f : 0.0f) - _glare) * share;
  constexpr float STILL = 0.0002f, UNSEEN = 0.01f;
  // Easing comes ever closer without arriving. Jumping the last bit lets the movement end, and
  // with it the signals below.
  if (glm::length(rotation - wanted) < STILL) rotation = wanted;
  if (!light && _glare < UNSEEN) _glare = 0;
  // The light can move unseen while the glare is 0, so that alone is no reason to draw again.
  if (rotation != before || _glare != glare_before || (_glare > 0 && !(_light == light_before)))
    on_drawing_changed.emit();
}

void KitCard::sway(double dt, float amount) {
  _sway_time += dt;
  const float t = static_cast<float>(_sway_time) + _sway_phase;
  // The two axes run at different speeds, so the card does not just rock along one line. No light
  // is passed, so the glare fades out.
  tilt(Vec2{std::sin(0.9f * t), std::cos(0.7f * t)} * amount, dt);
}

void KitCard::set_turn(float yaw, float pitch) {
  if (_turn == Vec2{yaw, pitch}) return;
  _turn = {yaw, pitch};
  on_drawing_changed.emit();
}
Transform3D KitCard::turn_transform(Vec2 turn) {
  const Transform3D yaw = glm::rotate(Transform3D(1), turn.x, Vec3(0, 1, 0));
  // The pitch turns about the axis that the yaw has already turned, with its sign reversed.
  // material() and update() use the same signs and must change along with this.
  return glm::rotate(yaw, -turn.y, Vec3(1, 0, 0));
}

// ---- Feedback and poses ----

void KitCard::set_feedback(std::optional<Color> tint, float flash, Color flash_color) {
  _tint = tint, _flash = flash, _flash_color = flash_color;
  on_drawing_changed.emit();
}
void KitCard::set_dissolve(float amount, Color burn) {
  _dissolve = amount, _burn = burn;
  on_drawing_changed.emit();
}

void KitCard::set_pose(std::string_view layer, const Pose& pose) {
  const auto found = _poses.find(layer);
  if (found == _poses.end())
    _poses.emplace(std::string(layer), pose);
  else if (found->second == pose)
    return;
  else
    found->second = pose;
  on_drawing_changed.emit();
}
KitCard::Pose KitCard::pose(std::string_view layer) const {
  const auto found = _poses.find(layer);
  return found == _poses.end() ? Pose() : found->second;
}
void KitCard::rest_pose() {
  if (_poses.empty()) return;
  _poses.clear();
  on_drawing_changed.emit();
}
const Json& KitCard::art_motion() const {
  // One such layer is enough to hold all of the art still.
  const bool still = std::any_of(layers().begin(), layers().end(), Finish::changes);
  return still ? NOTHING : get_record(manifest(), "art_motion");
}

// ---- Drawing ----

bool KitCard::prepare_pictures(float pixels, Texture::Pace pace) {
  _find_art();
  std::vector<TextureRef> pictures;
  bool all = true;
  for (const std::string& file : (_back_only ? _back : _look).art)
    if (const TextureRef picture = CardKit::load_tex(file, pixels)) {
      // prepare() stands before `all`, so that it is called for each picture. The other way round,
      // the first one that is not ready would keep the rest from starting.
      all = picture->prepare(pace) && all;
      pictures.push_back(picture);
    }
  // Held so that the pictures cannot be freed before face() or back() has drawn from them.
  _read = std::move(pictures);
  return all;
}

FaceRef KitCard::face(float pixels, FacePart part) {
  _find_art();
  // A new size makes the faces stale, but they stay usable until better ones are ready.
  if (pixels != std::exchange(_face_pixels, pixels)) _renew_faces();
  FaceRef& face = _faces[part];
  if (face && !face->for_now) return face;
  const bool mipmaps = smaller || _table_pixels > 0;
  // Keeps the prepared pictures alive while the face is made and lets go of them on return.
  const std::vector<TextureRef> read = std::exchange(_read, {});
  FaceLook look = _look;
  // A single layer needs its own file, not the picture merged with its neighbor.
  if (part.layer >= 0) look.art = _layer_files;
  const FaceRef made = FaceCache::get(look, pixels, part, mipmaps);
  // `face` is still used after this lookup, which may add an entry, so _faces has to be a
  // container whose entries stay in place.
  FaceRef& other = _faces[{part.layer, part.cut, !part.matt}];  // in the other light
  if (!made || made->picture) {
    if (other && other->for_now) other = nullptr;  // its old picture would only take memory
    return face = made;
  }
  // While a web page loads the art, the last picture stays.
  const FaceRef last = face ? face : other;
  // The stopgap is marked again, so the next call asks once more. `other` helps out when this
  // light has had no picture yet.
  return face = last ? std::make_shared<const Face>(Face{last->picture, last->rows, true, made->art}) : made;
}

bool KitCard::is_cached() {
  if (no_display()) return true;
  _find_art();
  return FaceCache::has(_look);
}

FaceRef KitCard::back(float pixels) {
  if (!_back.manifest) {
    static const auto PLAIN = std::make_shared<const Json>(Json{{"back_style", Json::object()}});
    // A card for which no back was loaded gets one with an empty style, under a fixed name that
    // such cards have in common.
    _back.manifest = PLAIN, _back.skin = "plain back", _back.back = true;
  }
  if (!_back_face || _back_face->for_now || _back_pixels != pixels)
    _back_face = FaceCache::get(_back, pixels, {}, smaller || _table_pixels > 0), _back_pixels = pixels;
  _read.clear();
  return _back_face;
}

std::vector<std::string> KitCard::problems() {
  _find_art();
  return FacePainter::problems(_look);
}

// Being const, this does not look for the art; it draws with the files that _find_art() found
// last.
void KitCard::print(Canvas& canvas) const {
  if (_look.manifest) FacePainter(_look).draw(canvas);
}

MaterialRef KitCard::material(bool always) {
  // Null tells the caller that the picture needs no shader at the moment; `always` asks for one
  // regardless.
  if (!always && !is_lit() && !_tint && _flash <= 0 && _dissolve <= 0) return nullptr;
  if (!_material) _material = Material::load("card_face");
  if (!_material) return nullptr;
  // The material is used again from call to call, so the effect has to be switched off expressly
  // for a card that is unlit or shows its back.
  Finish::set_frame(*_material, manifest(), is_lit() && !_back_only);
  const auto set = [&](const char* parameter, Material::Value value) {
    Finish::set(*_material, parameter, std::move(value));
  };
  set("light", _light);
  set("glare", _glare);
  set("lean", Vec2{rotation.y + _turn.x, rotation.x - _turn.y});
  set("flash", _flash_color.with_alpha(_flash));
  set("dull", _tint.value_or(Color(1, 1, 1, 0)));
  set("dissolve", _dissolve);
  set("burn", _burn);
  return _material;
}

// ---- On the table ----

void KitCard::stand_on_table(float card_pixels) {
  _table_pixels = card_pixels;
  // The item is made once; a later call just changes the size of the pictures.
  if (!_item) _item = &add<Item3D>(Shape3D::upright(CardGeometry::POINTS * CardGeometry::WITH_MARGINS));
  updates(true);
}

void KitCard::update(double) {
  Item3D* item = _item.get();
  if (!item || !_look.manifest || no_display()) return;
  const auto* world = ancestor<World3D>();
  // Decided by where the camera stands, so a card that is turned over changes to its back by
  // itself.
  const bool behind = world && shows_back(Vec3(world->camera().global_transform()[3]));
  const FaceRef shown = behind ? back(_table_pixels) : face(_table_pixels, {FacePart::ALL, false, is_lit()});
  item->texture = shown ? shown->picture : nullptr;
  item->material = behind ? nullptr : material();
  const Pose whole = pose("card");
  // Seen from behind, a picture would be mirrored and face away; half a turn about the upright
  // axis makes the back readable. A card set to show its back alone is seen from the front and
  // needs none.
  item->rotation = {-_turn.y, _turn.x + (behind && !_back_only ? glm::pi<float>() : 0), glm::radians(-whole.rotation)};
  // Offsets of a pose count downward and are reversed here, because y points up in space. Half the
  // thickness puts the picture on the surface and not in the middle of the card.
  item->position = {whole.offset.x * width(), -whole.offset.y * height(), behind ? -thickness / 2 : thickness / 2};
  item->scale = {whole.scale.x, whole.scale.y, 1};
  item->tint.a = whole.opacity;
}

}  // namespace qm

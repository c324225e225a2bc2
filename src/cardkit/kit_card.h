// A card in 3D space: its skin, its content, its tilt and its light. A KitCardView shows it on a flat screen; on the
// table it draws itself. Its face is composed into one picture (FaceCache) that all cards with the same look share.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "cardkit/card_geometry.h"
#include "cardkit/face_cache.h"
#include "cardkit/face_layout.h"
#include "cardkit/motion_sampler.h"
#include "scene/shader.h"
#include "scene/signal.h"
#include "scene/space/world3d.h"

namespace qm {

class KitCard : public Node3D {
 public:
  KitCard();

  // Skin. The loaders return whether a skin was loaded.
  bool load_variant(std::string_view root, std::string_view card_id, std::string_view variant);
  bool load_card(const std::string& folder);
  bool load_from_data(Json manifest, const std::string& folder);
  bool has_skin() const { return _look.manifest != nullptr; }
  const Json& manifest() const;

  // Content. However many of these are called, the face is composed once, when it is next drawn.
  void set_layout(std::string_view name);
  const std::string& layout() const { return _look.layout; }
  void set_title(std::string title);
  const std::string& title() const { return _look.title; }
  void set_card_content(Json record);
  const Json& info() const { return _look.info; }  // the record
  void erase_info(std::string_view key);
  const std::string& rarity() const { return _look.rarity; }
  void set_rarity(std::string_view name);

  // Back
  bool load_back(const std::string& folder);
  void show_back(bool on);           // for cards that only show their back
  bool shows_back(Vec3 from) const;  // whether its back faces this point of the world

  // Layers of art, from back to front
  const Json& layers() const;
  size_t layer_materials() const { return _art_known ? layers().size() : 0; }          // 0 until the art is looked up
  void set_layer_texture(size_t index, std::string_view key, std::string_view token);  // asks the resolver again
  void forget_art() { _content_changed(); }                                            // the same for all layers
  const std::string& layer_file(size_t index);  // file of the layer's picture; empty while it is missing
  TextureRef layer_picture(size_t index);
  float parallax() const;
  void show_title(bool on);
  void show_gems(bool on);

  // Elements of the skin in the layout shown
  int element(std::string_view id) const;                // -1: there is none
  std::array<Vec2, 4> element_corners(int index) const;  // shares: top left, top right, bottom right, bottom left

  // What widgets read
  const Json& frame_style() const;
  ArtWindow art_window() const;
  std::vector<Rect> effect_zones() const;  // shares of the card that its gems cover
  static constexpr float width() { return CardGeometry::POINTS.x; }
  static constexpr float height() { return CardGeometry::POINTS.y; }
  const std::vector<Polygon>& settings();  // outlines of the stones set into its frame, in points
  float thickness = CardGeometry::THICKNESS;
  float relief = 0;      // in points: how far the stones stand out of the face
  bool smaller = false;  // gives its pictures mipmaps, or they would shimmer while it turns
  float max_tilt = 11;   // degrees

  // Movement. The front turns toward the target (-1 to 1 on both axes, y down) and eases there; a `dt` of SNAP jumps.
  static constexpr double SNAP = 1000000;
  void tilt(Vec2 target, double dt, std::optional<Vec2> light = std::nullopt);
  void sway(double dt, float amount);
  void set_turn(float yaw, float pitch);  // radians; positive turns the front to the right, upward
  Vec2 turn() const { return _turn; }
  static Transform3D turn_transform(Vec2 turn);  // pitch first, then yaw
  Transform3D shown_transform() const { return global_transform() * turn_transform(_turn); }
  Vec2 light() const { return _light; }  // in shares of the face; (0.5, 0.5) is its middle

  // Feedback over the drawn face
  void set_feedback(std::optional<Color> tint, float flash, Color flash_color = {1, 1, 1});
  void set_dissolve(float amount, Color burn = {1, 0.6f, 0.2f});

  // The pose that an art motion gives to a layer, or to the whole "card". Offsets are in shares of the card.
  using Pose = MotionPose;
  void set_pose(std::string_view layer, const Pose& pose);
  Pose pose(std::string_view layer) const;
  void rest_pose();
  const Json& art_motion() const;  // empty if a finish changes the art, which is then part of the composed picture

  // For views. `pixels` is the width of the card on the screen, without its margins.
  FaceRef face(float pixels, FacePart part = {});
  bool is_cached();  // its whole face is there, in any size
  FaceRef back(float pixels);
  bool prepare_pictures(float pixels, Texture::Pace pace);  // true: all pictures of its face are loaded
  std::vector<std::string> problems();                      // texts that leave their box, characters without a glyph
  void print(Canvas& canvas) const;                         // draws the whole face, in units, for tools that measure it
  bool is_lit() const { return _glare > 0; }  // a lamp follows the card: its finish and metal glitter as it moves
  MaterialRef material(bool always = false);  // light and feedback; null while the picture alone is enough
  bool in_layers() const { return !_poses.empty(); }
  void stand_on_table(float card_pixels);  // in a 3D world: from now on the card draws itself there

  Signal<> on_rebuilt;          // after a new skin
  Signal<> on_drawing_changed;  // the card looks different now

  void update(double dt) override;  // for a card on the table

 private:
  bool _load(std::shared_ptr<const Json> manifest, std::string skin, const std::string& folder);
  void _content_changed();
  void _renew_faces();  // each picture stays until the next one is composed
  void _edit(const std::function<void(Json& manifest)>& change);
  void _find_art();
  const FaceLayout* _layout() const;

  FaceLook _look, _back;
  std::optional<std::vector<Polygon>> _settings;
  std::vector<std::string> _layer_files;  // one for each layer; `_look` may show one whole picture for two of them
  bool _art_known = false, _back_only = false;
  mutable FaceLayoutRef _shown_layout;
  std::map<FacePart, FaceRef> _faces;
  FaceRef _back_face;
  float _face_pixels = 0, _back_pixels = 0;
  std::vector<TextureRef> _read;  // pictures loaded ahead, until the face is composed

  float _sway_phase;
  double _sway_time = 0;
  Vec2 _turn, _light{0.5f, 0.5f};
  float _glare = 0;  // strength of the lamp that follows it
  std::optional<Color> _tint;
  float _flash = 0, _dissolve = 0;
  Color _flash_color{1, 1, 1}, _burn{1, 0.6f, 0.2f};
  std::map<std::string, Pose, std::less<>> _poses;
  MaterialRef _material;
  Ref<Item3D> _item;
  float _table_pixels = 0;  // 0: it is not on a table
};

}  // namespace qm

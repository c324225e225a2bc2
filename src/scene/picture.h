// Pictures: pixels in memory (Image) and textures to draw with (Texture). Without a display a Texture has only its
// size.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/color.h"
#include "base/geometry.h"

namespace qm {

struct Image {
  int width = 0, height = 0;
  std::vector<uint8_t> rgba;  // straight alpha, top row first

  Image() = default;
  Image(int w, int h) : width(w), height(h), rgba(size_t(w) * h * 4) {}
  static Image decode(std::string_view bytes);  // PNG, JPEG or WebP; empty for anything else
  static Image load(const std::string& path);
  // Reads the view box and paths with their fills (also those of groups around them) and fill rules.
  static Image from_svg(std::string_view svg, float scale = 1);
  bool save_png(const std::string& path) const;
  bool empty() const { return rgba.empty(); }
  Color pixel(int x, int y) const;  // transparent outside
  void set_pixel(int x, int y, Color color);
  Rect used_box() const;  // around all pixels that are not transparent
  Image resized(int w, int h) const;
  Image part(int x, int y, int w, int h) const;
};

class PictureReader;

class Texture {
 public:
  static std::shared_ptr<Texture> from_image(Image image, bool mipmaps = true);
  // From the game's data or an absolute path; shared by path; null when missing or broken. The file is read when the
  // picture is first drawn, unless `prepare` did so before.
  static std::shared_ptr<Texture> load(const std::string& path);
  static void forget(const std::string& path);  // the next load reads the file again

  virtual ~Texture();
  Vec2 size() const { return _size; }
  float width() const { return _size.x; }
  float height() const { return _size.y; }
  // Loads the picture before it is drawn, while a stage runs: at once, or a little in each frame, so that no frame has
  // to wait. False: not ready, call it again in the next frame; in a web page that can happen at either pace.
  enum class Pace { at_once, in_steps };
  bool prepare(Pace pace = Pace::at_once) const;
  size_t bytes() const;  // memory of the loaded picture with its mipmaps
  virtual bool premultiplied() const { return false; }
  uint64_t id() const { return _id; }                      // unique for the whole run
  uint64_t look() const { return _id << 32 | _drawings; }  // changes when the picture does

 protected:
  Texture() = default;
  friend class GlTextures;
  friend class Renderer;
  Vec2 _size;
  mutable unsigned _gl = 0;
  mutable bool _solid = false;  // without transparent pixels; known once there is `_gl`
  const uint64_t _id = ++_last_id;
  static inline uint64_t _last_id = 0;
  uint32_t _drawings = 0;                          // grows when its picture changes
  mutable std::unique_ptr<Image> _pending;         // pixels not yet handed to the graphics card
  std::string _file;                               // source of the pixels when there is nothing pending
  mutable std::shared_ptr<PictureReader> _reader;  // while the picture is being loaded
  bool _mipmaps = true;
};
using TextureRef = std::shared_ptr<Texture>;

struct GradientStop {
  float at;
  Color color;
};
Color color_at(const std::vector<GradientStop>& stops, float at);
TextureRef linear_gradient(const std::vector<GradientStop>& stops, bool vertical = true, int length = 256);
TextureRef radial_gradient(const std::vector<GradientStop>& stops, int size = 256);  // from the middle to the edge

}  // namespace qm

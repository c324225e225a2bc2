#include "scene/picture.h"

#include <webp/decode.h>

#include <map>
#include <tuple>

#include "base/files.h"
#include "base/platform.h"
#include "base/text.h"
#include "scene/gl_textures.h"

#define STB_IMAGE_STATIC
#define STB_IMAGE_IMPLEMENTATION
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_WRITE_NO_STDIO
#if defined(__GNUC__)
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#endif
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#if defined(__GNUC__)
#pragma GCC diagnostic pop
#endif

namespace qm {

namespace {

constexpr int LARGEST_SIDE = 16384;  // a picture from outside that claims more is refused

uint8_t byte_of(float channel) { return static_cast<uint8_t>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255)); }

const uint8_t* bytes_of(std::string_view text) { return reinterpret_cast<const uint8_t*>(text.data()); }

bool sane(int width, int height) { return width > 0 && height > 0 && width <= LARGEST_SIDE && height <= LARGEST_SIDE; }

// A number of `count` bytes; 0 beyond the end.
uint64_t number_in(std::string_view bytes, uint64_t at, uint64_t count, bool lowest_first = false) {
  uint64_t value = 0;
  for (uint64_t i = 0; i < count && at + count <= bytes.size(); ++i)
    value = value << 8 | static_cast<uint8_t>(bytes[at + (lowest_first ? count - 1 - i : i)]);
  return value;
}

// How the camera was held, as a photo's Exif part notes it: 1 is upright; from 5 on, the picture lies on its side.
int camera_turn(std::string_view jpeg) {
  constexpr uint64_t PIXELS = 0xFFDA, NOTES = 0xFFE1, TURN = 0x0112, ENTRY = 12;
  constexpr std::string_view EXIF("Exif\0\0", 6);
  if (!starts_with(jpeg, "\xFF\xD8")) return 1;
  for (uint64_t at = 2; at + 4 < jpeg.size(); at += 2 + number_in(jpeg, at + 2, 2)) {
    const uint64_t kind = number_in(jpeg, at, 2);
    if (kind == PIXELS) break;
    if (kind != NOTES || !starts_with(jpeg.substr(at + 4), EXIF)) continue;
    const std::string_view notes = jpeg.substr(at + 4 + EXIF.size());
    const bool lowest_first = starts_with(notes, "II");
    const uint64_t list = number_in(notes, 4, 4, lowest_first),
                   end = list + 2 + ENTRY * number_in(notes, list, 2, lowest_first);
    for (uint64_t entry = list + 2; entry < end; entry += ENTRY)
      if (number_in(notes, entry, 2, lowest_first) == TURN)
        return static_cast<int>(std::clamp<uint64_t>(number_in(notes, entry + 8, 2, lowest_first), 1, 8));
  }
  return 1;
}

Image upright(const Image& image, int turn) {
  const bool lies = turn >= 5, from_right = turn == 2 || turn == 3 || turn == 7 || turn == 8,
             from_below = turn == 3 || turn == 4 || turn == 6 || turn == 7;
  Image turned(lies ? image.height : image.width, lies ? image.width : image.height);
  uint8_t* to = turned.rgba.data();
  for (int y = 0; y < turned.height; ++y)
    for (int x = 0; x < turned.width; ++x, to += 4) {
      const int column = lies ? y : x, row = lies ? x : y;
      const size_t from = size_t(from_below ? image.height - 1 - row : row) * image.width +
                          (from_right ? image.width - 1 - column : column);
      std::copy_n(&image.rgba[from * 4], 4, to);
    }
  return turned;
}

// The size a file claims, without decoding it.
std::pair<int, int> claimed_size(std::string_view bytes) {
  int width = 0, height = 0, channels = 0;
  if (WebPGetInfo(bytes_of(bytes), bytes.size(), &width, &height)) return {width, height};
  if (!stbi_info_from_memory(bytes_of(bytes), static_cast<int>(bytes.size()), &width, &height, &channels))
    return {0, 0};
  if (camera_turn(bytes) >= 5) std::swap(width, height);
  return {width, height};
}

std::string picture_file(const std::string& path) { return !path.empty() && path[0] == '/' ? path : data_path(path); }

std::map<std::string, std::weak_ptr<Texture>>& loaded() {
  static std::map<std::string, std::weak_ptr<Texture>> textures;
  return textures;
}

}  // namespace

// Images

Image Image::decode(std::string_view bytes) {
  const auto [width, height] = claimed_size(bytes);
  if (!sane(width, height)) return {};
  if (WebPGetInfo(bytes_of(bytes), bytes.size(), nullptr, nullptr)) {
    Image image(width, height);
    const bool good =
        WebPDecodeRGBAInto(bytes_of(bytes), bytes.size(), image.rgba.data(), image.rgba.size(), width * 4);
    return good ? std::move(image) : Image();
  }
  int w = 0, h = 0, channels = 0;
  uint8_t* pixels = stbi_load_from_memory(bytes_of(bytes), static_cast<int>(bytes.size()), &w, &h, &channels, 4);
  if (!pixels) return {};
  Image image(w, h);
  std::copy_n(pixels, image.rgba.size(), image.rgba.data());
  stbi_image_free(pixels);
  const int turn = camera_turn(bytes);
  return turn == 1 ? std::move(image) : upright(image, turn);
}

Image Image::load(const std::string& path) { return decode(read_file(picture_file(path))); }

bool Image::save_png(const std::string& path) const {
  if (empty()) return false;
  std::string file;
  const auto add = [](void* to, void* data, int size) {
    static_cast<std::string*>(to)->append(static_cast<char*>(data), size);
  };
  return stbi_write_png_to_func(add, &file, width, height, 4, rgba.data(), width * 4) && write_file(path, file);
}

Color Image::pixel(int x, int y) const {
  if (x < 0 || y < 0 || x >= width || y >= height) return {0, 0, 0, 0};
  const uint8_t* at = &rgba[(size_t(y) * width + x) * 4];
  return {at[0] / 255.0f, at[1] / 255.0f, at[2] / 255.0f, at[3] / 255.0f};
}

void Image::set_pixel(int x, int y, Color color) {
  if (x < 0 || y < 0 || x >= width || y >= height) return;
  uint8_t* at = &rgba[(size_t(y) * width + x) * 4];
  at[0] = byte_of(color.r), at[1] = byte_of(color.g), at[2] = byte_of(color.b), at[3] = byte_of(color.a);
}

Rect Image::used_box() const {
  int left = width, top = height, right = 0, bottom = 0;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      if (rgba[(size_t(y) * width + x) * 4 + 3] > 0)
        left = std::min(left, x), right = std::max(right, x + 1), top = std::min(top, y),
        bottom = std::max(bottom, y + 1);
  return right > left ? Rect(left, top, right - left, bottom - top) : Rect();
}

Image Image::part(int x, int y, int w, int h) const {
  const Rect inside = Rect(x, y, w, h).clipped({0, 0, float(width), float(height)});
  if (inside.empty()) return {};
  Image image(static_cast<int>(inside.size.x), static_cast<int>(inside.size.y));
  for (int row = 0; row < image.height; ++row)
    std::copy_n(&rgba[((size_t(inside.top()) + row) * width + size_t(inside.left())) * 4], size_t(image.width) * 4,
                &image.rgba[size_t(row) * image.width * 4]);
  return image;
}

// Each new pixel is the mean of what it covers, weighted by alpha, so that transparent pixels leave no fringe.
Image Image::resized(int w, int h) const {
  if (empty() || !sane(w, h)) return {};
  struct Tap {
    int from;
    std::vector<float> weights;
  };
  const auto taps = [](int from, int to) {
    std::vector<Tap> all(to);
    const float step = float(from) / to, reach = std::max(step, 1.0f);
    for (int i = 0; i < to; ++i) {
      const float middle = (i + 0.5f) * step - 0.5f;
      all[i].from = static_cast<int>(std::ceil(middle - reach));
      float sum = 0;
      for (int k = all[i].from; k <= middle + reach; ++k)
        all[i].weights.push_back(std::max(0.0f, 1 - std::abs(k - middle) / reach)), sum += all[i].weights.back();
      for (float& weight : all[i].weights) weight /= sum;
    }
    return all;
  };
  std::vector<float> narrow(size_t(w) * height * 4);
  const std::vector<Tap> across = taps(width, w), down = taps(height, h);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < w; ++x) {
      float* out = &narrow[(size_t(y) * w + x) * 4];
      for (size_t k = 0; k < across[x].weights.size(); ++k) {
        const uint8_t* in = &rgba[(size_t(y) * width + std::clamp(across[x].from + int(k), 0, width - 1)) * 4];
        const float weight = across[x].weights[k], alpha = weight * in[3] / 255.0f;
        out[0] += in[0] * alpha, out[1] += in[1] * alpha, out[2] += in[2] * alpha, out[3] += alpha;
      }
    }
  Image image(w, h);
  for (int y = 0; y < h; ++y)
    for (int x = 0; x < w; ++x) {
      float sum[4] = {};
      for (size_t k = 0; k < down[y].weights.size(); ++k) {
        const float* in = &narrow[(size_t(std::clamp(down[y].from + int(k), 0, height - 1)) * w + x) * 4];
        for (int c = 0; c < 4; ++c) sum[c] += in[c] * down[y].weights[k];
      }
      const float by = sum[3] > 0 ? 1 / (255 * sum[3]) : 0;
      image.set_pixel(x, y, {sum[0] * by, sum[1] * by, sum[2] * by, sum[3]});
    }
  return image;
}

// Textures

TextureRef Texture::from_image(Image image, bool mipmaps) {
  if (image.empty()) return nullptr;
  TextureRef texture(new Texture);
  texture->_size = {float(image.width), float(image.height)};
  texture->_mipmaps = mipmaps;
  if (!no_display()) texture->_pending = std::make_unique<Image>(std::move(image));
  return texture;
}

TextureRef Texture::load(const std::string& path) {
  const std::string file = picture_file(path);
  std::weak_ptr<Texture>& known = loaded()[file];
  if (TextureRef shared = known.lock()) return shared;
  constexpr size_t HEAD = 4096;  // most files tell their size there
  auto [width, height] = claimed_size(read_start(file, HEAD));
  if (!sane(width, height)) std::tie(width, height) = claimed_size(read_file(file));
  if (!sane(width, height)) return nullptr;
  TextureRef texture(new Texture);
  texture->_size = {float(width), float(height)};
  texture->_file = file;
  known = texture;
  return texture;
}

bool Texture::prepare(Pace pace) const {
  if (no_display() || _gl || (!_pending && !_reader && _file.empty())) return true;
  if (GlTextures::is_late(*this)) return false;
  return pace == Pace::in_steps ? GlTextures::read_on(*this) : GlTextures::of(*this) != 0;
}

size_t Texture::bytes() const {
  const size_t largest = static_cast<size_t>(_size.x) * static_cast<size_t>(_size.y) * 4;
  return _mipmaps ? largest * 4 / 3 : largest;
}

void Texture::forget(const std::string& path) { loaded().erase(picture_file(path)); }

Texture::~Texture() { GlTextures::drop(*this); }

// Gradients

Color color_at(const std::vector<GradientStop>& stops, float at) {
  if (stops.empty()) return {0, 0, 0, 0};
  if (at <= stops.front().at) return stops.front().color;
  for (size_t i = 1; i < stops.size(); ++i)
    if (at < stops[i].at)
      return stops[i - 1].color.mixed(stops[i].color, (at - stops[i - 1].at) / (stops[i].at - stops[i - 1].at));
  return stops.back().color;
}

TextureRef linear_gradient(const std::vector<GradientStop>& stops, bool vertical, int length) {
  Image image(vertical ? 1 : length, vertical ? length : 1);
  for (int i = 0; i < length; ++i)
    image.set_pixel(vertical ? 0 : i, vertical ? i : 0, color_at(stops, (i + 0.5f) / length));
  return Texture::from_image(std::move(image), false);
}

TextureRef radial_gradient(const std::vector<GradientStop>& stops, int size) {
  Image image(size, size);
  const Vec2 middle(size / 2.0f, size / 2.0f);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x)
      image.set_pixel(x, y, color_at(stops, (Vec2(x + 0.5f, y + 0.5f) - middle).length() / middle.x));
  return Texture::from_image(std::move(image));
}

}  // namespace qm

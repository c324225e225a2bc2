#include "scene/picture_reader.h"

#include <GLES3/gl3.h>
#include <webp/decode.h>

#include <algorithm>

#include "base/files.h"
#include "scene/gl_textures.h"

namespace qm {

namespace {

const uint8_t* bytes_of(const std::string& text) { return reinterpret_cast<const uint8_t*>(text.data()); }

// Memory of the largest picture so far. The next one is decoded into it, since getting fresh memory takes longer than
// decoding.
std::vector<uint8_t>& spare_memory() {
  static auto* const memory = new std::vector<uint8_t>;  // textures may outlive every other static object
  return *memory;
}

// True when all pixels are opaque.
bool premultiply(uint8_t* pixel, const uint8_t* end) {
  bool solid = true;
  for (; pixel < end; pixel += 4) {
    const unsigned alpha = pixel[3];
    if (alpha == 255) continue;
    solid = false;
    for (int c = 0; c < 3; ++c) pixel[c] = static_cast<uint8_t>((pixel[c] * alpha + 127) / 255);
  }
  return solid;
}

// Halves an image in its own memory; each pixel is the mean of four. Much faster than a software renderer's
// glGenerateMipmap.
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

}  // namespace

PictureReader::PictureReader(Image image, bool mipmaps) : _image(std::move(image)), _mipmaps(mipmaps) {}
PictureReader::PictureReader(std::string file, bool mipmaps) : _file(std::move(file)), _mipmaps(mipmaps) {}

PictureReader::~PictureReader() {
  if (_decoder) WebPIDelete(_decoder);
  GlTextures::drop(_name);
  if (!_file.empty() && _image.rgba.capacity() > spare_memory().capacity()) spare_memory() = std::move(_image.rgba);
}

// Creating the texture is a step of its own, because software renderers clear its memory.
bool PictureReader::step() {
  if (_image.empty())
    _open();
  else if (!_name)
    _name = GlTextures::make(_image.width, _image.height, _mipmaps);
  else if (_decoder)
    _decode_some();
  else if (_rows < _image.height)
    _fill(_image.height);
  else
    return _add_smaller(), false;
  return true;
}

unsigned PictureReader::take() { return std::exchange(_name, 0); }

// Only WebP can be decoded in parts.
void PictureReader::_open() {
  _bytes = read_file(_file);
  if (WebPGetInfo(bytes_of(_bytes), _bytes.size(), &_image.width, &_image.height)) {
    _image.rgba = std::exchange(spare_memory(), {});
    _image.rgba.resize(size_t(_image.width) * _image.height * 4);
    _decoder = WebPINewRGB(MODE_RGBA, _image.rgba.data(), _image.rgba.size(), _image.width * 4);
  } else {
    _image = Image::decode(_bytes);
  }
  if (_image.empty()) _image = Image(1, 1);  // a broken file: nothing shows
}

// Gives the decoder a few more bytes, and uploads the rows that it gets from them.
void PictureReader::_decode_some() {
  constexpr size_t PART = 4096;
  _known = std::min(_known + PART, _bytes.size());
  const VP8StatusCode status = WebPIUpdate(_decoder, bytes_of(_bytes), _known);
  int rows = 0;
  if (WebPIDecGetRGB(_decoder, &rows, nullptr, nullptr, nullptr)) _fill(rows);
  if (status == VP8_STATUS_SUSPENDED && _known < _bytes.size()) return;
  WebPIDelete(std::exchange(_decoder, nullptr));
  if (status == VP8_STATUS_OK) return;
  GlTextures::drop(std::exchange(_name, 0));
  _image = Image(1, 1), _rows = 0;
}

void PictureReader::_fill(int rows) {
  if (rows <= _rows) return;
  const size_t stride = size_t(_image.width) * 4;
  uint8_t* const first = &_image.rgba[_rows * stride];
  _solid = premultiply(first, first + (rows - _rows) * stride) && _solid;
  glBindTexture(GL_TEXTURE_2D, _name);
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, _rows, _image.width, rows - _rows, GL_RGBA, GL_UNSIGNED_BYTE, first);
  _rows = rows;
}

void PictureReader::_add_smaller() {
  glBindTexture(GL_TEXTURE_2D, _name);
  for (int level = 1; _mipmaps && std::max(_image.width, _image.height) > 1; ++level) {
    halve(_image);
    glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, _image.width, _image.height, GL_RGBA, GL_UNSIGNED_BYTE,
                    _image.rgba.data());
  }
}

}  // namespace qm

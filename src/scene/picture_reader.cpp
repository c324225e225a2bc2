#include "scene/picture_reader.h"

#include <webp/decode.h>

#include <algorithm>

#include "base/clock.h"
#include "base/files.h"
#include "base/platform.h"
#include "scene/gl_textures.h"

namespace qm {

PictureReader::PictureReader(TextureRef picture) : _picture(std::move(picture)) {}

PictureReader::~PictureReader() {
  if (_decoder) WebPIDelete(_decoder);
  GlTextures::drop(_name);
}

// The graphics card's memory takes a step of its own: software clears all of it.
bool PictureReader::read_on(double seconds) {
  if (no_display() || GlTextures::has(*_picture)) return false;
  if (GlTextures::is_late(*_picture)) return _beside = true;
  if (_beside) return _picture->prepare(), false;
  if (!_name) {
    _begin();
    return _name != 0;
  }
  const double end = steady_seconds() + seconds;
  while (_decode_some())
    if (steady_seconds() >= end) return true;
  if (_rows == static_cast<int>(_picture->height())) GlTextures::adopt(*_picture, std::exchange(_name, 0), _solid);
  _picture->prepare();  // what broke off is read like any other
  return false;
}

void PictureReader::_begin() {
  _bytes = read_file(GlTextures::file_of(*_picture));
  if (!WebPGetInfo(reinterpret_cast<const uint8_t*>(_bytes.data()), _bytes.size(), nullptr, nullptr))
    return void(_picture->prepare());  // only this kind can be read in parts
  _decoder = WebPINewRGB(MODE_RGBA, nullptr, 0, 0);
  _name = GlTextures::make(static_cast<int>(_picture->width()), static_cast<int>(_picture->height()), false);
}

// The decoder shows as many rows as the bytes that it knows of make up.
bool PictureReader::_decode_some() {
  constexpr size_t PART = 2048;
  if (_known == _bytes.size()) return false;
  _known = std::min(_known + PART, _bytes.size());
  const VP8StatusCode status = WebPIUpdate(_decoder, reinterpret_cast<const uint8_t*>(_bytes.data()), _known);
  if (status != VP8_STATUS_OK && status != VP8_STATUS_SUSPENDED) return false;
  int rows = 0, stride = 0;
  if (const uint8_t* pixels = WebPIDecGetRGB(_decoder, &rows, nullptr, nullptr, &stride))
    _hand_over(pixels, stride, rows);
  return status == VP8_STATUS_SUSPENDED;
}

void PictureReader::_hand_over(const uint8_t* pixels, int stride, int rows) {
  if (rows <= _rows) return;
  Image part(static_cast<int>(_picture->width()), rows - _rows);
  for (int y = 0; y < part.height; ++y)
    std::copy_n(pixels + size_t(_rows + y) * stride, size_t(part.width) * 4, &part.rgba[size_t(y) * part.width * 4]);
  _solid = GlTextures::add_rows(_name, _rows, std::move(part)) && _solid;
  _rows = rows;
}

}  // namespace qm

// Reads a large picture in steps of a few milliseconds, so that no frame waits for it. It has no smaller versions: it
// is meant to fill a window.
#pragma once

#include <cstdint>
#include <string>

#include "scene/picture.h"

struct WebPIDecoder;

namespace qm {

// Image::decode in memory that another picture has left
Image decode_into(std::vector<uint8_t> memory, std::string_view bytes);

class PictureReader {
 public:
  explicit PictureReader(TextureRef picture);  // from Texture::load, not drawn yet
  ~PictureReader();
  PictureReader(const PictureReader&) = delete;
  PictureReader& operator=(const PictureReader&) = delete;

  // While a stage runs. False: the picture is there. Whoever draws it earlier reads it at once, as ever.
  bool read_on(double seconds = 0.003);

 private:
  void _begin();
  bool _decode_some();
  void _hand_over(const uint8_t* pixels, int stride, int rows);

  const TextureRef _picture;
  std::string _bytes;  // of the file
  size_t _known = 0;   // of them, to the decoder
  WebPIDecoder* _decoder = nullptr;
  unsigned _name = 0;  // of the GL texture that fills up
  int _rows = 0;       // in it, from the top
  bool _solid = true;
  bool _beside = false;  // a web page's browser reads it
};

}  // namespace qm

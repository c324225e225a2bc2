// Brings a picture to the graphics card in steps of about a millisecond, so that no frame has to wait for a large one.
// Colours are stored premultiplied, so that edges and small versions have no dark fringe.
#pragma once

#include <cstdint>
#include <string>

#include "scene/picture.h"

struct WebPIDecoder;

namespace qm {

class PictureReader {
 public:
  // While a GL context is current. With `mipmaps` it gets smaller versions too.
  PictureReader(Image image, bool mipmaps);
  PictureReader(std::string file, bool mipmaps);
  ~PictureReader();
  PictureReader(const PictureReader&) = delete;
  PictureReader& operator=(const PictureReader&) = delete;

  bool step();                              // false: that was the last one
  unsigned take();                          // the finished texture's GL name
  bool is_solid() const { return _solid; }  // no pixel lets anything through

 private:
  void _open();
  void _decode_some();
  void _fill(int rows);
  void _add_smaller();

  std::string _file, _bytes;  // the latter are what it holds
  size_t _known = 0;          // of them, to the decoder
  WebPIDecoder* _decoder = nullptr;
  Image _image;   // fills up from the top
  int _rows = 0;  // of it, on the graphics card
  unsigned _name = 0;
  bool _mipmaps, _solid = true;
};

}  // namespace qm

// Loads a picture onto the graphics card in steps of about a millisecond, so that no frame has to wait for a large one.
// Colors are stored premultiplied, so that edges and mipmaps have no dark fringe.
#pragma once

#include <cstdint>
#include <string>

#include "scene/picture.h"

struct WebPIDecoder;

namespace qm {

class PictureReader {
 public:
  // Needs a current GL context.
  PictureReader(Image image, bool mipmaps);
  PictureReader(std::string file, bool mipmaps);
  ~PictureReader();
  PictureReader(const PictureReader&) = delete;
  PictureReader& operator=(const PictureReader&) = delete;

  bool step();                              // false after the last step
  unsigned take();                          // the finished texture's GL name
  bool is_solid() const { return _solid; }  // no pixel is transparent

 private:
  void _open();
  void _decode_some();
  void _fill(int rows);
  void _add_smaller();

  std::string _file, _bytes;  // path and content
  size_t _known = 0;          // bytes that the decoder was given
  WebPIDecoder* _decoder = nullptr;
  Image _image;   // fills up from the top
  int _rows = 0;  // rows that are on the graphics card
  unsigned _name = 0;
  bool _mipmaps, _solid = true;
};

}  // namespace qm

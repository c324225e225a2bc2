// One font file at fixed axis values: metrics, shaped words and glyph pictures for the text code. A web page has a
// second kind, which the browser draws. Faces are kept for the whole run, so plain pointers to them stay valid.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "scene/font.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace qm {

struct Font::Face {
  // Shared by file, weight and emboldening; `place`: index in a file that holds several. Null when the file is missing
  // or no font.
  static Face* get(const std::string& file, float weight, float embolden, int place = 0);
  // The system's font that has the character and comes nearest to the weight. Null when there is none.
  static Face* of_system(char32_t sign, float weight);
  virtual ~Face() = default;

  std::string file;
  float weight = 0, embolden = 0;
  uint32_t number = 0;                      // small, for use in cache keys
  float ascent = 0, descent = 0, line = 0;  // shares of the size

  bool has(char32_t sign) const;

  // A word as glyphs, from left to right. All measures are shares of the size.
  struct Shaped {
    uint32_t index;
    uint32_t byte;  // where its character starts in the word
    float advance;
    Vec2 shift;
    bool with_former = false;  // its picture shows the word from the start, so the glyphs before it are not drawn
  };
  const std::vector<Shaped>& shape(std::string_view word, bool leftward) const;

  // How much of each pixel a glyph covers, at a size in pixels. `outline` widens it on every side; `shift` moves it to
  // the right by a part of a pixel.
  struct Picture {
    int left = 0, top = 0;  // of its first pixel from the pen; top counts upward
    int width = 0, height = 0;
    std::vector<uint8_t> cover;
  };
  virtual Picture picture(uint32_t glyph, float pixels, float outline, float shift) const;

 protected:
  Face();
  virtual bool _finds(char32_t sign) const;
  virtual std::vector<Shaped> _shape(std::string_view word, bool leftward) const;

 private:
  FT_FaceRec_* _ft = nullptr;
  hb_font_t* _hb = nullptr;
  mutable float _pixels = 0;
  mutable std::unordered_map<std::string, std::vector<Shaped>> _words[2];  // second map: words that run right to left
  mutable std::unordered_map<char32_t, bool> _has;
};

// The face that draws a character: the font's own, one of its fallbacks and theirs, the default font or its fallbacks,
// then one of the system. For letters, the default font's other alphabets and the system come before all fallbacks.
// `before`: the face of the character before, used again where the system would be asked. The font's own face when none
// has the character.
const Font::Face& face_with(const Font& font, char32_t sign, const Font::Face* before = nullptr);

}  // namespace qm

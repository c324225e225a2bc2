// Fonts and measured text. A font is a file, its axis values and fallback fonts for missing characters. Everything here
// works without a display.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/color.h"
#include "base/geometry.h"

namespace qm {

class Font;
using FontRef = std::shared_ptr<Font>;

class Font {
 public:
  // Shared by path, which is absolute or inside the game's data. A missing file gives null.
  static FontRef load(const std::string& path);
  // A new font on the same file, with a weight ("wght"), emboldening and extra letter spacing (shares of the size). It
  // starts without fallbacks of its own.
  static FontRef variation(const FontRef& base, float weight = 0, float embolden = 0, float spacing = 0);
  static FontRef default_font();

  // A character that the font lacks is looked up in its fallbacks and theirs, then in the default font and its
  // fallbacks, and last in the system's fonts.
  void set_fallbacks(std::vector<FontRef> fonts);
  const std::vector<FontRef>& fallbacks() const { return _fallbacks; }
  bool has_glyph(char32_t sign) const;  // in the font itself, without fallbacks
  bool is_variation() const { return _is_variation; }
  float weight() const;  // 0: as the file has it

  float ascent(float size) const;
  float descent(float size) const;  // below the baseline, positive
  float line_height(float size) const;
  float width(std::string_view text, float size) const;                         // of the widest line
  Vec2 measure(std::string_view text, float size, float wrap_width = 0) const;  // `wrap_width` 0: no wrapping

  struct Face;  // the library's side: font_face.h
  Face& face() const { return *_face; }
  float spacing() const { return _spacing; }

 private:
  Font() = default;
  Face* _face = nullptr;  // kept for the whole run
  float _spacing = 0;
  bool _is_variation = false;
  std::vector<FontRef> _fallbacks;
};

enum class Align { begin, center, end, fill };
enum class Wrap { none, words, words_or_letters };

struct TextStyle {
  FontRef font;  // null: the default font
  float size = 16;
  Color color{1, 1, 1};
  float outline = 0;  // on each side, in pixels
  Color outline_color{0, 0, 0};
  Vec2 shadow_offset;
  Color shadow_color{0, 0, 0, 0};
  float shadow_outline = 0;
  FontRef bold;         // for [b]; null: the font at weight 700
  float bold_size = 0;  // 0: like `size`
};

// Text laid out once, drawn many times. Markup knows [b], [color=#rrggbb], [lb] for a plain "[", and line breaks.
class TextLayout {
 public:
  struct Options {
    float width = 0;  // the box that lines wrap and align in; 0: as wide as the widest line
    Wrap wrap = Wrap::none;
    Align align = Align::begin;
    int max_lines = 0;       // 0: all; what does not fit ends in "…"
    bool ellipsis = false;   // shorten a line that is too wide
    float line_spacing = 0;  // extra pixels between lines
    bool markup = false;
  };
  TextLayout() = default;
  TextLayout(std::string_view text, const TextStyle& style, const Options& options);
  Vec2 size() const { return _size; }  // the widest line and all lines' height; an empty text is one line high
  int lines() const { return static_cast<int>(_lines.size()); }
  bool shortened() const { return _shortened; }
  float first_baseline() const { return _lines.empty() ? 0 : _lines[0].baseline; }

  // For text fields, on a single line: the x where each character begins and ends in reading order. A character that
  // runs right to left begins on its right.
  struct Cell {
    float begin, end;
  };
  const std::vector<Cell>& cells() const { return _cells; }
  float caret_x(size_t character) const;
  size_t character_at(float x) const;  // the nearest gap between two characters
  // Left and right edges of what the characters from `from` to before `to` cover. There are several pairs when the text
  // changes its direction.
  std::vector<std::pair<float, float>> stretches(size_t from, size_t to) const;

  struct Glyph {
    const Font::Face* face;
    uint32_t index;
    Vec2 position;  // of the pen, from the layout's top left
    Color color;
    float size;
    uint32_t character;  // its index in the text without markup
  };
  struct Line {
    size_t first_glyph, glyph_count;
    float baseline, width, x;
  };
  const std::vector<Glyph>& glyphs() const { return _glyphs; }
  const std::vector<Line>& line_list() const { return _lines; }

 private:
  std::vector<Glyph> _glyphs;
  std::vector<Line> _lines;
  std::vector<Cell> _cells;
  Vec2 _size;
  bool _shortened = false;
};
std::string strip_markup(std::string_view text);
bool is_mark(char32_t sign);  // a combining mark, such as an accent: it belongs to the letter before

}  // namespace qm

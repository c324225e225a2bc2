#include <fribidi.h>
#include <hb.h>

#include <limits>
#include <numeric>

#include "base/text.h"
#include "scene/font.h"
#include "scene/font_face.h"

namespace qm {

namespace {

constexpr char32_t ELLIPSIS = U'…';
constexpr float ROUNDING = 0.01f;  // a line as wide as its box fits

// A stretch of text in one look.
struct Span {
  std::vector<char32_t> signs;
  Color color;
  bool bold = false;
};

// A glyph before lines are made.
struct Part {
  const Font::Face* face;
  uint32_t index;
  float advance;
  Vec2 shift;
  Color color;
  float size;
  uint32_t character;
  bool space = false, line_end = false, may_break_after = false, with_former = false;
  int level = 0;  // as `levels_of` gives it
  float x = 0;    // in its line
  bool leftward() const { return level % 2 != 0; }
};

bool is_space(char32_t sign) { return sign == ' ' || sign == '\t' || sign == 0x3000; }
// Characters that draw nothing. Direction marks have no effect either: a player's name could turn the text after it.
bool is_invisible(char32_t sign) {
  return sign == '\r' || sign == 0xFE0E || sign == 0xFE0F || sign == 0x200E || sign == 0x200F ||
         (sign >= 0x202A && sign <= 0x202E) || (sign >= 0x2066 && sign <= 0x2069);
}
// They change how the letters beside them are joined.
bool is_joiner(char32_t sign) { return sign == 0x200C || sign == 0x200D; }
// Chinese and Japanese have no spaces.
bool is_ideograph(char32_t sign) { return (sign >= 0x3041 && sign <= 0x9FFF) || (sign >= 0x20000 && sign <= 0x3FFFF); }
bool allows_break_after(char32_t sign) {
  return is_space(sign) || sign == '-' || sign == U'–' || sign == U'—' || sign == 0x200B || is_ideograph(sign);
}

// Unknown tags stay in the text.
std::vector<Span> read_markup(std::string_view text, Color color) {
  std::vector<Span> spans{{{}, color, false}};
  std::vector<Color> colors{color};
  int bold = 0;
  const auto next = [&] {
    if (!spans.back().signs.empty()) spans.push_back({});
    spans.back().color = colors.back(), spans.back().bold = bold > 0;
  };
  const auto add = [&](std::string_view plain) {
    for (char32_t sign : code_points(plain)) spans.back().signs.push_back(sign);
  };
  while (!text.empty()) {
    const size_t open = text.find('[');
    add(text.substr(0, open));
    if (open == std::string_view::npos) break;
    text.remove_prefix(open);
    const size_t close = text.find(']');
    const std::string_view tag = close == std::string_view::npos ? "" : text.substr(1, close - 1);
    if (tag == "b")
      ++bold, next();
    else if (tag == "/b")
      bold = std::max(0, bold - 1), next();
    else if (tag == "lb")
      add("[");
    else if (tag == "rb")
      add("]");
    else if (tag == "/color") {
      if (colors.size() > 1) colors.pop_back();
      next();
    } else if (const auto named = starts_with(tag, "color=") ? Color::parse(tag.substr(6)) : std::nullopt) {
      colors.push_back(named->with_alpha(named->a * color.a)), next();
    } else {
      add("["), text.remove_prefix(1);
      continue;
    }
    text.remove_prefix(close + 1);
  }
  return spans;
}

// The direction level of each character: odd where the text runs right to left. Empty when it never does.
std::vector<FriBidiLevel> levels_of(const std::vector<Span>& spans) {
  const auto turns = [](const Span& span) { return std::any_of(span.signs.begin(), span.signs.end(), runs_left); };
  if (std::none_of(spans.begin(), spans.end(), turns)) return {};
  std::vector<FriBidiChar> signs;
  for (const Span& span : spans) signs.insert(signs.end(), span.signs.begin(), span.signs.end());

  const auto count = static_cast<FriBidiStrIndex>(signs.size());
  std::vector<FriBidiCharType> types(signs.size());
  std::vector<FriBidiBracketType> brackets(signs.size());
  std::vector<FriBidiLevel> levels(signs.size());
  fribidi_get_bidi_types(signs.data(), count, types.data());
  for (FriBidiCharType& type : types)
    if (FRIBIDI_IS_EXPLICIT(type)) type = FRIBIDI_TYPE_BN;  // a name could turn all that follows it
  fribidi_get_bracket_types(signs.data(), count, types.data(), brackets.data());
  for (FriBidiStrIndex from = 0, to; from < count; from = to) {
    to = static_cast<FriBidiStrIndex>(std::find(signs.begin() + from, signs.end(), '\n') - signs.begin());
    to = std::min(to + 1, count);
    FriBidiParType first = FRIBIDI_PAR_ON;  // takes the direction of its first letter
    if (!fribidi_get_par_embedding_levels_ex(&types[from], &brackets[from], to - from, &first, &levels[from]))
      return {};  // out of memory
  }
  return levels;
}

float width_of(const std::vector<Part>& parts, size_t from, size_t to) {
  while (to > from && parts[to - 1].space) --to;  // spaces at the end hang out of the box
  float width = 0;
  for (size_t i = from; i < to; ++i) width += parts[i].advance;
  return width;
}

class Typesetter {
 public:
  explicit Typesetter(const TextStyle& style) : _style(style) {
    _font = style.font ? style.font : Font::default_font();
  }

  const Font* font() const { return _font.get(); }

  // Shapes the spans word by word, each in a font that has its characters. The parts are in reading order.
  std::vector<Part> parts(const std::vector<Span>& spans) {
    const std::vector<FriBidiLevel> levels = levels_of(spans);
    std::vector<Part> all;
    uint32_t character = 0;
    for (const Span& span : spans) {
      const Font& font = span.bold ? bold_font() : *_font;
      const float size = span.bold && _style.bold_size > 0 ? _style.bold_size : _style.size;
      for (size_t at = 0; at < span.signs.size();) {
        const char32_t first = span.signs[at];
        if (first == '\n' || is_invisible(first) || is_joiner(first)) {
          if (first == '\n') all.push_back({&font.face(), 0, 0, {}, span.color, size, character, false, true, false});
          ++at, ++character;
          continue;
        }
        const Font::Face& with = face_with(font, first == '\t' ? ' ' : first);
        const auto level_at = [&](size_t sign) { return levels.empty() ? 0 : levels[character + sign - at]; };
        size_t end = at + 1;
        while (end < span.signs.size() && !allows_break_after(span.signs[end - 1]) && !is_space(span.signs[end]) &&
               span.signs[end] != '\n' && !is_invisible(span.signs[end]) && level_at(end) == level_at(at) &&
               (is_joiner(span.signs[end]) || &face_with(font, span.signs[end], &with) == &with))
          ++end;
        const Part like{&with, 0, 0, {}, span.color, size, character, false, false, false, false, level_at(at)};
        _add_word(all, like, font.spacing(), {span.signs.begin() + at, span.signs.begin() + end});
        character += static_cast<uint32_t>(end - at);
        at = end;
      }
    }
    return all;
  }

  // Cuts off what does not fit, and puts dots where the text breaks off.
  void shorten(std::vector<Part>& line, float width) const {
    Part like = line.empty() ? Part{nullptr, 0, 0, {}, _style.color, _style.size, 0} : line.back();
    like.face = &face_with(*_font, ELLIPSIS);
    std::vector<Part> dots;
    _add_word(dots, like, 0, {ELLIPSIS});
    const float room =
        width > 0 ? width + ROUNDING - width_of(dots, 0, dots.size()) : std::numeric_limits<float>::infinity();
    while (!line.empty() && (line.back().space || width_of(line, 0, line.size()) > room)) {
      const uint32_t last = line.back().character;
      while (!line.empty() && line.back().character == last) line.pop_back();
    }
    for (Part& dot : dots) dot.level = line.empty() ? 0 : line.back().level;
    line.insert(line.end(), dots.begin(), dots.end());
  }

 private:
  const Font& bold_font() {
    if (_style.bold) return *_style.bold;
    if (!_bold) {
      _bold = Font::variation(_font, 700);
      _bold->set_fallbacks(_font->fallbacks());
    }
    return *_bold;
  }

  static void _add_word(std::vector<Part>& all, Part like, float spacing, std::vector<char32_t> signs) {
    if (signs[0] == '\t') signs[0] = ' ';
    std::string word;
    std::vector<uint32_t> sign_at;  // for each byte, the index of its character
    for (uint32_t i = 0; i < signs.size(); ++i) append_utf8(word, signs[i]), sign_at.resize(word.size(), i);
    const size_t start = all.size();
    const uint32_t character = like.character;
    for (const auto& glyph : like.face->shape(word, like.leftward())) {
      const uint32_t sign = sign_at[std::min<size_t>(glyph.byte, sign_at.size() - 1)];
      like.index = glyph.index, like.advance = (glyph.advance + spacing) * like.size;
      like.shift = glyph.shift * like.size;
      like.character = character + sign, like.space = is_space(signs[sign]), like.with_former = glyph.with_former;
      all.push_back(like);
    }
    if (like.leftward()) std::reverse(all.begin() + start, all.end());
    if (!all.empty()) all.back().may_break_after = allows_break_after(signs.back());
  }

  const TextStyle& _style;
  FontRef _font, _bold;
};

// Places the parts side by side. They are in reading order, so each stretch that runs the other way is reversed, the
// innermost first.
void place(std::vector<Part>& line, float x) {
  int highest = 0;
  for (const Part& part : line) highest = std::max(highest, part.level);
  std::vector<size_t> order(highest > 0 ? line.size() : 0);
  std::iota(order.begin(), order.end(), 0);
  for (int level = highest; level > 0; --level)
    for (size_t from = 0, to; from < order.size(); from = to + 1) {
      for (to = from; to < order.size() && line[order[to]].level >= level;) ++to;
      std::reverse(order.begin() + from, order.begin() + to);
    }
  for (size_t i = 0; i < line.size(); ++i) {
    Part& part = line[order.empty() ? i : order[i]];
    part.x = x;
    x += part.advance;
  }
}

// A character without a part of its own has no width.
std::vector<TextLayout::Cell> cells_of(const std::vector<Part>& line, const std::vector<Span>& spans) {
  size_t characters = 0;
  for (const Span& span : spans) characters += span.signs.size();
  std::vector<TextLayout::Cell> cells;
  cells.reserve(characters);
  float end = 0;
  for (const Part& part : line) {
    const float right = part.x + part.advance, begin = part.leftward() ? right : part.x;
    if (cells.size() <= part.character) cells.resize(part.character, {end, end}), cells.push_back({begin, begin});
    end = cells.back().end = part.leftward() ? part.x : right;
  }
  cells.resize(std::max(cells.size(), characters), {end, end});
  return cells;
}

struct LineRange {
  size_t from, to;
};

// Breaks at line ends and, when it wraps, where a word would leave the box.
std::vector<LineRange> break_lines(const std::vector<Part>& parts, const TextLayout::Options& options) {
  const float room = options.wrap != Wrap::none && options.width > 0 ? options.width + ROUNDING
                                                                     : std::numeric_limits<float>::infinity();
  std::vector<LineRange> lines;
  size_t from = 0, after_break = 0;  // after_break: where the next line would start; `from` when there is no such place
  float width = 0;
  const auto end_line = [&](size_t to, size_t next) {
    lines.push_back({from, to});
    from = after_break = next;
    width = 0;
  };
  for (size_t i = 0; i < parts.size(); ++i) {
    if (parts[i].line_end) {
      end_line(i, i + 1);
      continue;
    }
    if (!parts[i].space && width + parts[i].advance > room && i > from) {
      if (after_break > from) {
        const size_t at = after_break;
        end_line(at, at);
        for (size_t k = at; k < i; ++k) width += parts[k].advance;
      }
      if (options.wrap == Wrap::words_or_letters && width + parts[i].advance > room && i > from &&
          parts[i].character != parts[i - 1].character && !parts[i].with_former)
        end_line(i, i);
    }
    width += parts[i].advance;
    if (parts[i].may_break_after) after_break = i + 1;
  }
  lines.push_back({from, parts.size()});
  return lines;
}

}  // namespace

TextLayout::TextLayout(std::string_view text, const TextStyle& style, const Options& options) {
  Typesetter typesetter(style);
  const Font* font = typesetter.font();
  if (!font) return;
  const std::vector<Span> spans =
      options.markup ? read_markup(text, style.color) : std::vector<Span>{{code_points(text), style.color, false}};
  const std::vector<Part> parts = typesetter.parts(spans);
  std::vector<LineRange> ranges = break_lines(parts, options);
  const bool cut = options.max_lines > 0 && ranges.size() > size_t(options.max_lines);
  if (cut) ranges.resize(options.max_lines);

  _glyphs.reserve(parts.size());
  float top = 0;
  for (size_t n = 0; n < ranges.size(); ++n) {
    std::vector<Part> line(parts.begin() + ranges[n].from, parts.begin() + ranges[n].to);
    // The space at a line break would indent text that runs right to left.
    while (n + 1 < ranges.size() && !line.empty() && line.back().space && line.back().level > 0) line.pop_back();
    const bool too_wide =
        options.ellipsis && options.width > 0 && width_of(line, 0, line.size()) > options.width + ROUNDING;
    if (too_wide || (cut && n + 1 == ranges.size())) {
      _shortened = true;
      typesetter.shorten(line, options.width);
    }

    float ascent = font->ascent(style.size), below = font->line_height(style.size) - ascent;
    for (const Part& part : line) {
      ascent = std::max(ascent, part.size > style.size ? font->ascent(part.size) : 0);
      below = std::max(below, part.size > style.size ? font->line_height(part.size) - font->ascent(part.size) : 0);
    }
    const float width = width_of(line, 0, line.size());
    const float spare = options.width > 0 ? options.width - width : 0;
    const float x = options.align == Align::center ? spare / 2 : options.align == Align::end ? spare : 0;
    if (n > 0) top += options.line_spacing;
    place(line, x);
    const size_t first = _glyphs.size();
    for (size_t i = 0; i < line.size(); ++i) {
      const Part& part = line[i];
      if (i + 1 == line.size() || !line[i + 1].with_former)
        _glyphs.push_back(
            {part.face, part.index, Vec2{part.x, top + ascent} + part.shift, part.color, part.size, part.character});
    }
    _lines.push_back({first, _glyphs.size() - first, top + ascent, width, x});
    if (ranges.size() == 1) _cells = cells_of(line, spans);
    top += ascent + below;
    _size = {std::max(_size.x, width), top};
  }
  if (options.width > 0 || _lines.size() < 2) return;
  for (Line& line : _lines) {  // without a box the lines align in the widest one
    const float spare = _size.x - line.width;
    line.x = options.align == Align::center ? spare / 2 : options.align == Align::end ? spare : 0;
    for (size_t i = 0; i < line.glyph_count; ++i) _glyphs[line.first_glyph + i].position.x += line.x;
  }
}

float TextLayout::caret_x(size_t character) const {
  return character < _cells.size() ? _cells[character].begin : _cells.empty() ? 0 : _cells.back().end;
}

size_t TextLayout::character_at(float x) const {
  size_t nearest = 0;  // behind characters without a width
  for (size_t i = 1; i <= _cells.size(); ++i)
    if (std::abs(caret_x(i) - x) <= std::abs(caret_x(nearest) - x)) nearest = i;
  return nearest;
}

std::vector<std::pair<float, float>> TextLayout::stretches(size_t from, size_t to) const {
  std::vector<std::pair<float, float>> found;
  for (; from < std::min(to, _cells.size()); ++from) {
    const auto [left, right] = std::minmax(_cells[from].begin, _cells[from].end);
    if (!found.empty() && found.back().second == left)
      found.back().second = right;
    else if (!found.empty() && found.back().first == right)
      found.back().first = left;
    else
      found.emplace_back(left, right);
  }
  return found;
}

bool is_mark(char32_t sign) {
  const hb_unicode_general_category_t kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), sign);
  return is_joiner(sign) || kind == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
         kind == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK || kind == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK;
}

std::string strip_markup(std::string_view text) {
  std::string plain;
  for (const Span& span : read_markup(text, {}))
    for (char32_t sign : span.signs) append_utf8(plain, sign);
  return plain;
}

}  // namespace qm

// The part of SVG that the game's marks are written in: paths in one color each, in groups that may name a fill.
#include <cctype>
#include <cstdlib>

#include "base/text.h"
#include "scene/picture.h"

namespace qm {

namespace {

constexpr int ROWS_A_PIXEL = 8;
constexpr float CURVE_STEP = 0.35f;  // length in pixels of the pieces that curves are cut into, at most

// Numbers may touch: "1.5.5-3" is 1.5, .5 and -3; the flags of an arc are one digit each.
class PathReader {
 public:
  PathReader(std::string_view data, float scale) : _data(data), _scale(scale) {}

  std::vector<Polygon> read() {
    char command = 0;
    while (_skip_blanks()) {
      const char next = _data[_at];
      if (std::isalpha(static_cast<unsigned char>(next)))
        command = next, ++_at;
      else if (command == 0 || command == 'z' || command == 'Z')
        break;
      if (!_run(command)) break;
      if (command == 'M') command = 'L';
      if (command == 'm') command = 'l';
    }
    _close();
    return std::move(_outlines);
  }

 private:
  bool _skip_blanks() {
    while (_at < _data.size() && (std::isspace(static_cast<unsigned char>(_data[_at])) || _data[_at] == ',')) ++_at;
    return _at < _data.size();
  }
  bool _number(float& value) {
    if (!_skip_blanks()) return false;
    size_t end = _at;
    bool point = false, exponent = false;
    for (; end < _data.size(); ++end) {
      const char c = _data[end];
      const bool first = end == _at || (exponent && (_data[end - 1] | 32) == 'e');
      if ((c == '-' || c == '+') && first) continue;
      if (c == '.' && !point && !exponent) {
        point = true;
        continue;
      }
      if ((c | 32) == 'e' && !exponent && end > _at) {
        exponent = true;
        continue;
      }
      if (c < '0' || c > '9') break;
    }
    if (end == _at) return false;
    value = std::strtof(std::string(_data.substr(_at, end - _at)).c_str(), nullptr);
    _at = end;
    return true;
  }
  bool _flag(bool& value) {
    if (!_skip_blanks() || (_data[_at] != '0' && _data[_at] != '1')) return false;
    value = _data[_at++] == '1';
    return true;
  }
  bool _point(Vec2& point, bool relative) {
    if (!_number(point.x) || !_number(point.y)) return false;
    if (relative) point += _pen;
    return true;
  }

  bool _run(char command) {
    const bool relative = std::islower(static_cast<unsigned char>(command)) != 0;
    Vec2 a, b, to;
    switch (std::toupper(static_cast<unsigned char>(command))) {
      case 'M':
        if (!_point(to, relative)) return false;
        _close();
        _start = _pen = to;
        _line = {to * _scale};
        break;
      case 'L':
        if (!_point(to, relative)) return false;
        _line_to(to);
        break;
      case 'H':
        if (!_number(to.x)) return false;
        _line_to({relative ? to.x + _pen.x : to.x, _pen.y});
        break;
      case 'V':
        if (!_number(to.y)) return false;
        _line_to({_pen.x, relative ? to.y + _pen.y : to.y});
        break;
      case 'C':
        if (!_point(a, relative) || !_point(b, relative) || !_point(to, relative)) return false;
        _cubic(a, b, to);
        break;
      case 'S':
        if (!_point(b, relative) || !_point(to, relative)) return false;
        _cubic(_last == 'C' ? _pen * 2 - _handle : _pen, b, to);
        break;
      case 'Q':
      case 'T': {
        const bool smooth = std::toupper(static_cast<unsigned char>(command)) == 'T';
        if (smooth)
          a = _last == 'Q' ? _pen * 2 - _handle : _pen;
        else if (!_point(a, relative))
          return false;
        if (!_point(to, relative)) return false;
        _cubic(_pen.lerp(a, 2 / 3.0f), to.lerp(a, 2 / 3.0f), to);
        _handle = a, _last = 'Q';
        return true;
      }
      case 'A': {
        Vec2 radii;
        float turn = 0;
        bool large = false, sweep = false;
        if (!_number(radii.x) || !_number(radii.y) || !_number(turn) || !_flag(large) || !_flag(sweep) ||
            !_point(to, relative))
          return false;
        _arc(radii, turn * 3.14159265f / 180, large, sweep, to);
        break;
      }
      case 'Z':
        _close();
        _pen = _start;
        _line = {_start * _scale};
        break;
      default: return false;
    }
    const char upper = static_cast<char>(std::toupper(static_cast<unsigned char>(command)));
    _last = upper == 'S' ? 'C' : upper;
    return true;
  }

  void _line_to(Vec2 to) { _line.push_back(to * _scale), _pen = to; }
  void _cubic(Vec2 a, Vec2 b, Vec2 to) {
    const Vec2 from = _pen;
    const float length = ((a - from).length() + (b - a).length() + (to - b).length()) * _scale;
    const int steps = std::clamp(static_cast<int>(std::sqrt(length / CURVE_STEP) * 2), 4, 64);
    for (int i = 1; i <= steps; ++i) {
      const float t = float(i) / steps, s = 1 - t;
      _line_to(from * (s * s * s) + a * (3 * s * s * t) + b * (3 * s * t * t) + to * (t * t * t));
    }
    _handle = b;
  }
  // From two points and radii to a middle and angles, as the format defines it.
  void _arc(Vec2 radii, float turn, bool large, bool sweep, Vec2 to) {
    const Vec2 from = _pen;
    radii = {std::abs(radii.x), std::abs(radii.y)};
    if (from == to) return;
    if (radii.x == 0 || radii.y == 0) return _line_to(to);
    const Vec2 half = ((from - to) * 0.5f).rotated(-turn);
    const float stretch = half.x * half.x / (radii.x * radii.x) + half.y * half.y / (radii.y * radii.y);
    if (stretch > 1) radii = radii * std::sqrt(stretch);
    const float along = radii.x * radii.x * half.y * half.y + radii.y * radii.y * half.x * half.x;
    const float room = std::max(0.0f, radii.x * radii.x * radii.y * radii.y / along - 1);
    const float side = (large == sweep ? -1 : 1) * std::sqrt(room);
    const Vec2 middle{side * radii.x * half.y / radii.y, -side * radii.y * half.x / radii.x};
    const float begin = ((half - middle) / radii).angle(), end = ((-half - middle) / radii).angle();
    float span = end - begin;
    const float round = 2 * 3.14159265f;
    if (sweep && span < 0) span += round;
    if (!sweep && span > 0) span -= round;
    const Vec2 center = middle.rotated(turn) + (from + to) * 0.5f;
    const int steps =
        std::clamp(static_cast<int>(std::abs(span) * std::sqrt(std::max(radii.x, radii.y) * _scale) * 1.5f), 6, 128);
    for (int i = 1; i < steps; ++i) {
      const float angle = begin + span * i / steps;
      _line_to(center + (Vec2(std::cos(angle), std::sin(angle)) * radii).rotated(turn));
    }
    _line_to(to);
  }
  void _close() {
    if (_line.size() > 2) _outlines.push_back(std::move(_line));
    _line.clear();
  }

  std::string_view _data;
  float _scale;
  size_t _at = 0;
  Vec2 _pen, _start, _handle;
  char _last = 0;
  Polygon _line;
  std::vector<Polygon> _outlines;
};

// Lays a color over the image where the outlines cover it.
void fill(Image& image, const std::vector<Polygon>& outlines, bool even_odd, Color color) {
  struct Crossing {
    float x;
    int turn;
  };
  std::vector<Crossing> crossings;
  std::vector<float> cover(image.width + 1);
  for (int y = 0; y < image.height; ++y) {
    std::fill(cover.begin(), cover.end(), 0.0f);
    bool any = false;
    for (int row = 0; row < ROWS_A_PIXEL; ++row) {
      const float level = y + (row + 0.5f) / ROWS_A_PIXEL;
      crossings.clear();
      for (const Polygon& line : outlines)
        for (size_t i = 0; i < line.size(); ++i) {
          const Vec2 a = line[i], b = line[(i + 1) % line.size()];
          if ((a.y <= level) != (b.y <= level))
            crossings.push_back({a.x + (b.x - a.x) * (level - a.y) / (b.y - a.y), a.y < b.y ? 1 : -1});
        }
      std::sort(crossings.begin(), crossings.end(), [](const Crossing& a, const Crossing& b) { return a.x < b.x; });
      int winding = 0;
      for (size_t i = 0; i + 1 < crossings.size(); ++i) {
        winding += even_odd ? 1 : crossings[i].turn;
        if (even_odd ? winding % 2 == 0 : winding == 0) continue;
        const float from = std::clamp(crossings[i].x, 0.0f, float(image.width));
        const float to = std::clamp(crossings[i + 1].x, 0.0f, float(image.width));
        for (int x = static_cast<int>(from); x < to; ++x)
          cover[x] += std::min(to, x + 1.0f) - std::max(from, float(x)), any = true;
      }
    }
    if (!any) continue;
    for (int x = 0; x < image.width; ++x) {
      const float alpha = std::min(1.0f, cover[x] / ROWS_A_PIXEL) * color.a;
      if (alpha <= 0) continue;
      const Color below = image.pixel(x, y);
      const float sum = alpha + below.a * (1 - alpha), share = alpha / sum;
      image.set_pixel(x, y, Color(color.r, color.g, color.b, sum).mixed(below.with_alpha(sum), 1 - share));
    }
  }
}

struct Tag {
  std::string_view name, rest;
  std::string_view attribute(std::string_view wanted) const {
    for (size_t at = rest.find(wanted); at != std::string_view::npos; at = rest.find(wanted, at + 1)) {
      const size_t sign = rest.find_first_not_of(" \t\n", at + wanted.size());
      if (at == 0 || !std::isspace(static_cast<unsigned char>(rest[at - 1])) || sign == std::string_view::npos ||
          rest[sign] != '=')
        continue;
      const size_t open = rest.find_first_of("\"'", sign);
      if (open == std::string_view::npos) return {};
      return rest.substr(open + 1, rest.find(rest[open], open + 1) - open - 1);
    }
    return {};
  }
};

struct Fill {
  std::optional<Color> color;
  bool even_odd = false;
  Fill with(const Tag& tag) const {
    Fill fill = *this;
    const std::string_view paint = tag.attribute("fill"), rule = tag.attribute("fill-rule"),
                           alpha = tag.attribute("fill-opacity");
    if (!paint.empty()) fill.color = paint == "none" ? std::nullopt : Color::parse(paint);
    if (!rule.empty()) fill.even_odd = rule == "evenodd";
    if (!alpha.empty() && fill.color) fill.color->a = std::strtof(std::string(alpha).c_str(), nullptr);
    return fill;
  }
};

}  // namespace

Image Image::from_svg(std::string_view svg, float scale) {
  Image image;
  Vec2 corner;
  float units = 1;
  std::vector<Fill> fills{{Color(0, 0, 0), false}};
  for (size_t open = svg.find('<'); open != std::string_view::npos; open = svg.find('<', open + 1)) {
    const size_t close = svg.find('>', open);
    if (close == std::string_view::npos) break;
    const std::string_view inside = svg.substr(open + 1, close - open - 1);
    const size_t name_end = std::min(inside.find_first_of(" \t\n/", 1), inside.size());
    const Tag tag{inside.substr(0, name_end), inside.substr(name_end)};
    const bool whole = ends_with(inside, "/");
    if (tag.name == "svg") {
      const auto numbers = split(replace_all(std::string(tag.attribute("viewBox")), ",", " "), " ", false);
      const auto number = [](std::string_view text) { return std::strtof(std::string(text).c_str(), nullptr); };
      Vec2 box(number(tag.attribute("width")), number(tag.attribute("height")));
      Vec2 size = box;
      if (numbers.size() == 4)
        corner = {number(numbers[0]), number(numbers[1])}, box = {number(numbers[2]), number(numbers[3])};
      if (size.x <= 0 || size.y <= 0) size = box;
      if (box.x <= 0 || box.y <= 0) return {};
      units = std::min(size.x / box.x, size.y / box.y) * scale;
      const Vec2 pixels(std::ceil(size.x * scale), std::ceil(size.y * scale));
      if (!(pixels.x >= 1 && pixels.y >= 1 && pixels.x <= 4096 && pixels.y <= 4096)) return {};
      image = Image(static_cast<int>(pixels.x), static_cast<int>(pixels.y));
      fills.push_back(fills.back().with(tag));
    } else if (tag.name == "g" && !whole) {
      fills.push_back(fills.back().with(tag));
    } else if (tag.name == "/g" && fills.size() > 1) {
      fills.pop_back();
    } else if (tag.name == "path" && !image.empty()) {
      const Fill look = fills.back().with(tag);
      std::vector<Polygon> outlines = PathReader(tag.attribute("d"), units).read();
      for (Polygon& line : outlines)
        for (Vec2& point : line) point = point - corner * units;
      if (look.color) fill(image, outlines, look.even_odd, *look.color);
    }
    open = close;
  }
  return image;
}

}  // namespace qm

// The elements of a face: stones with numbers, prices, counters, texts, the life ring and the mastery emblem.
#include <cmath>

#include "base/text.h"
#include "cardkit/card_geometry.h"
#include "cardkit/card_kit.h"
#include "cardkit/face_painter.h"
#include "cardkit/rank_element.h"
#include "cardkit/stones.h"
#include "scene/font_face.h"

namespace qm {

namespace {

StoneTone tone_of(const std::string& modifier) {
  return modifier == "Buff" ? StoneTone::raised : modifier == "Nerf" ? StoneTone::lowered : StoneTone::plain;
}

// The colors of a word such as "green" or "red_or_blue", for stones whose record names no color
std::vector<Color> colors_in(const std::string& word) {
  static const std::pair<const char*, Color> COLORS[] = {{"green", Color::hex("7cc47c")},
                                                         {"red", Color::hex("ee1630")},
                                                         {"yellow", Color::hex("fad140")},
                                                         {"blue", Color::hex("4aa8f5")}};
  std::vector<Color> found;
  // "red_or_blue" gives red, then blue. Unknown words add nothing, so the result can be empty, and
  // _price() then takes the color for any essence.
  for (const std::string& part : split(word, "_or_"))
    for (const auto& [name, color] : COLORS)
      if (part == name) found.push_back(color);
  return found;
}

// Every other key, also a missing one, gets the cut for health.
StoneCut cut_of(const FaceElement& gem) {
  const std::string key = get_text(gem.record, "key");
  return key == "cost"     ? StoneCut::cost
         : key == "attack" ? StoneCut::attack
         : key == "shield" ? StoneCut::shield
                           : StoneCut::health;
}

struct Paragraph {
  TextLayout layout;
  float width;  // in which its lines are centered
};
struct FittedText {
  std::vector<Paragraph> paragraphs;  // from the top down
  TextStyle style;
  float height = 0, between = 0;  // of the whole; from one paragraph to the next
  bool fits = true;
};

}  // namespace

// Draws in the order of the layout, so later elements cover earlier ones. An unknown type draws
// nothing.
void FacePainter::_elements(Facets& facets) {
  for (const FaceElement& element : _layout->elements) {
    if (!_shows(element)) continue;
    if (element.type == "gem")
      _gem(facets, element);
    else if (element.type == "stones")
      _price(facets, element);
    else if (element.type == "bars")
      _bars(facets, element);
    else if (element.type == "text")
      _text(facets, element);
    else if (element.type == "ring")
      _ring(facets, element);
    else if (element.type == "rank")
      _rank(facets, element);
  }
}

// Drawing, stones() and settings() all ask this, so that the boxes and outlines they report match
// what is painted.
bool FacePainter::_shows(const FaceElement& element) const {
  if (!element.visible) return false;
  const bool number = element.type == "gem" || element.type == "stones" || element.type == "bars";
  if (number && (!_look.gems || !_layout->show_gems)) return false;
  if (element.type == "stones") return _price_points() > 0;
  if (element.type != "gem" && element.type != "ring") return true;
  const std::string key = get_text(element.record, "key");
  // A value of "0" is still shown for attack, as the text is not empty, but a shield of 0 is
  // hidden.
  return !_value(key).empty() && (key != "shield" || _number(key) > 0);
}

std::vector<Rect> FacePainter::stones(const FaceLook& look) {
  if (!look.manifest || look.back) return {};
  const FacePainter painter(look);
  std::vector<Rect> boxes;
  for (const FaceElement& element : painter._layout->elements) {
    if (!painter._shows(element)) continue;
    if (element.type == "gem" || element.type == "ring") boxes.push_back(element.box);
    if (element.type != "stones") continue;
    // The column grows by one step for each point. If the points do not fit, _price() groups them,
    // and the whole box is taken.
    const float height = std::min(element.box.size.y, PRICE_STEP * static_cast<float>(painter._price_points()));
    boxes.push_back({element.box.position, {element.box.size.x, height}});
  }
  return boxes;
}

std::vector<FaceRow> FacePainter::rows(const FaceLook& look) {
  constexpr float STEP = 8, EDGE = 1.2f;
  constexpr Rect STUDS[] = {{45.6f, 1, 8.8f, 8}, {91, 18, 8.2f, 8}, {45, 133, 10, 14}};  // of frame and rarity
  const FacePainter painter(look);
  const Polygon body = inset(painter._outline, -EDGE);
  std::vector<Rect> boxes(std::begin(STUDS), std::end(STUDS));
  // Rims reach past the box of a stone, so each box grows by 12 percent of its width on every
  // side.
  for (const Rect& stone : stones(look)) boxes.push_back(stone.grown(stone.size.x * 0.12f));
  if (look.back)
    for (Vec2 corner : painter._outline) boxes.push_back({corner - Vec2{4.5f, 4.5f}, {9, 9}});

  const Vec2 margin = CardGeometry::UNITS * CardGeometry::MARGIN, whole = area();
  std::vector<std::pair<float, float>> bands;  // left and right end between two rows
  for (float top = -margin.y; top < CardGeometry::UNITS.y + margin.y; top += STEP) {
    // Left beyond right marks a band in which nothing is shown.
    std::pair<float, float> ends{1e9f, -1e9f};
    for (Vec2 point : between(body, top, top + STEP))
      ends = {std::min(ends.first, point.x), std::max(ends.second, point.x)};
    for (const Rect& box : boxes)
      if (box.top() < top + STEP && box.bottom() > top)
        ends = {std::min(ends.first, box.left()), std::max(ends.second, box.right())};
    bands.push_back(ends);
  }
  std::vector<FaceRow> rows;
  for (size_t i = 0; i <= bands.size(); ++i) {
    std::pair<float, float> ends{1e9f, -1e9f};
    // A row lies on the border of two bands and takes the wider end of both, so that the straight
    // edges between rows cut nothing off. The first and the last row have only one band.
    for (size_t k = i > 0 ? i - 1 : 0; k < std::min(i + 1, bands.size()); ++k)
      ends = {std::min(ends.first, bands[k].first), std::max(ends.second, bands[k].second)};
    // Drops the empty rows, such as those in the margins above and below the card.
    if (ends.first > ends.second) continue;
    const float y = static_cast<float>(i) * STEP / whole.y;
    const FaceRow row{std::min(y, 1.0f), std::max(0.0f, (ends.first + margin.x) / whole.x),
                      std::min(1.0f, (ends.second + margin.x) / whole.x)};
    const size_t n = rows.size();
    const auto same = [](const FaceRow& a, const FaceRow& b) {
      return std::abs(a.left - b.left) + std::abs(a.right - b.right) < 0.004f;
    };
    // If three rows in a row have the same ends, the middle one is dropped: the edges between the
    // outer two are the same line without it.
    if (n > 1 && same(rows[n - 2], rows[n - 1]) && same(rows[n - 1], row))
      rows.pop_back();  // few large pieces are drawn fastest
    rows.push_back(row);
  }
  return rows;
}

// The outlines include the dark rims.
std::vector<Polygon> FacePainter::settings(const FaceLook& look) {
  constexpr float RIM = 1.07f, STUD_RIM = 1.22f, RARITY_RIM = 1.12f;
  // Unit shapes around the origin; placed() brings them to their center and size.
  static const Polygon DIAMOND = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}}, TALL = {{0, -1.25f}, {1, 0}, {0, 1.25f}, {-1, 0}};
  static const Polygon ROUND = shapes::ellipse({-1, -1, 2, 2}, 16);
  if (!look.manifest || look.back) return {};
  const FacePainter painter(look);
  std::vector<Polygon> outlines = {placed(DIAMOND, TOP_STUD.at, TOP_STUD.half * STUD_RIM),
                                   placed(DIAMOND, SIDE_STUD.at, SIDE_STUD.half * STUD_RIM),
                                   placed(TALL, RARITY_STONE.at, RARITY_STONE.half * RARITY_RIM)};
  for (const FaceElement& element : painter._layout->elements) {
    if (!painter._shows(element)) continue;
    // Price stones are counted as in _price(): one for each point while the column fits, else one
    // for each requirement.
    const Vec2 center = element.box.center();
    if (element.type == "gem")
      outlines.push_back(placed(Stones::outline(cut_of(element)), center, element.box.size.x / 2 * RIM));
    else if (element.type == "ring")
      outlines.push_back(placed(ROUND, center, element.box.size.x / 2));
    else if (element.type == "stones")
      for (int i = 0, count = painter._price_by_point(element) ? painter._price_points()
                                                               : painter._number("requirements_count");
           i < count; ++i)
        outlines.push_back(placed(
            ROUND, {center.x, element.box.top() + PRICE_RADIUS + PRICE_STEP * static_cast<float>(i)}, PRICE_RADIUS));
  }
  return outlines;
}

// ---- Numbers ----

void FacePainter::_gem(Facets& facets, const FaceElement& element) {
  const std::string key = get_text(element.record, "key"), value = _value(key);
  const StoneCut cut = cut_of(element);
  // For the key "attack" the tone comes from "attack_mod", where "Buff" raises and "Nerf" lowers.
  const StoneTone tone = tone_of(_value(key + "_mod"));
  Stones::draw(facets, cut, element.box.center(), element.box.size.x, tone);
  Stones::number(facets, value, element.box.center(), element.box.size.x, tone);
}

int FacePainter::_price_points() const {
  int points = 0;
  // An amount below one counts as one, so amounts of 2, 0 and 3 make 6 points.
  for (int i = 1; i <= _number("requirements_count"); ++i)
    points += std::max(1, _number("requirements_" + std::to_string(i) + "_amount"));
  return points;
}

bool FacePainter::_price_by_point(const FaceElement& element) const {
  // The single place that decides between one stone for each point and grouped stones; _price()
  // and settings() must agree on it.
  return static_cast<float>(_price_points()) * PRICE_STEP <= element.box.size.y;
}

// One stone for each point while there is room, else one for each color, with a number.
void FacePainter::_price(Facets& facets, const FaceElement& element) {
  const std::string key = "requirements";
  const int count = _number(key + "_count");
  const bool each = _price_by_point(element);
  // Stones are placed by their centers, so the first one starts a radius below the top edge.
  Vec2 at{element.box.center().x, element.box.top() + PRICE_RADIUS};
  for (int i = 1; i <= count; ++i) {
    const std::string prefix = key + "_" + std::to_string(i);
    const int amount = std::max(1, _number(prefix + "_amount"));
    const bool any = get_bool(_look.info, prefix + "_any");
    std::vector<Color> colors = any ? std::vector<Color>{Stones::ANY_ESSENCE} : colors_in(_value(prefix + "_name"));
    // A readable color in the record replaces the colors found by name, except where any essence
    // will do.
    if (const auto color = Color::parse(_value(prefix + "_color")); color && !any) colors = {color->lightened(0.12f)};
    if (colors.empty()) colors = {Stones::ANY_ESSENCE};
    // The position moves on in the loop header and is never reset, so the stones of all
    // requirements form one column.
    for (int k = 0; k < (each ? amount : 1); ++k, at.y += PRICE_STEP) {
      Stones::essence_coin(facets, at, PRICE_RADIUS);
      // A stone shows two colors at most; further ones are ignored.
      Stones::essence(facets, at, 5.6f, colors[0], colors.size() > 1 ? &colors[1] : nullptr);
      if (!each && amount > 1) Stones::number(facets, std::to_string(amount), at + Vec2{2.4f, 1.6f}, 8);
    }
  }
}

void FacePainter::_bars(Facets& facets, const FaceElement& element) {
  Rect box = element.box;
  for (const auto& member : _look.info.items()) {
    const std::string& key = member.key();
    if (!starts_with(key, "counter_") || !ends_with(key, "_max")) continue;
    // Cuts off "_max", four characters: "counter_rage_max" leads to the counter "counter_rage".
    _counter_bar(facets, key.substr(0, key.size() - 4), box);
    // The first bar fills the box of the element, and each further one goes above the last with a
    // gap of 1.4.
    box = box.moved({0, -box.size.y - 1.4f});
  }
}

void FacePainter::_counter_bar(Facets& facets, const std::string& counter, Rect box) {
  constexpr int MOST_STEPS = 12;
  // The maximum is a divisor below, so it is at least 1.
  const int most = std::max(1, _number(counter + "_max")), value = _number(counter);
  const Color color = Color::parse(_value(counter + "_color")).value_or(Color::hex("ffe9a8"));
  const float tip = 3, middle = box.center().y;
  // A hexagon whose points reach 3 units past the box on the left and right.
  const Polygon shape = {{box.left() - tip, middle},  {box.left(), box.top()},     {box.right(), box.top()},
                         {box.right() + tip, middle}, {box.right(), box.bottom()}, {box.left(), box.bottom()}};
  // From the outside in: a dark rim, a thin line, then the dark ground on which the steps lie.
  facets.fill(inset(shape, -1.1f), Livery::CUT);
  facets.ring(inset(shape, -0.55f), shape, Livery::HAIRLINE);
  facets.fill(inset(shape, 0.3f), Color::hex("0b1220"));

  // With a maximum above 12, one step stands for more than one point.
  const int steps = std::min(most, MOST_STEPS);
  const float width = box.size.x / steps, slant = 0.9f, gap = steps > 6 ? 0.5f : 0.8f;
  for (int i = 0; i < steps; ++i) {
    // A step lights up only once it is full. With 5 of 20 on 12 steps, 60 is compared with 20, 40,
    // 60 and 80, so three steps are lit. Whole numbers keep this exact.
    const bool lit = value * steps >= (i + 1) * most;
    const float left = box.left() + width * i + gap / 2, right = left + width - gap;
    const auto cell = [&](float top, float bottom) {
      // Shifts the upper edge to the right and the lower edge to the left, by nothing at middle
      // height and by up to 0.9 at the edges of the box.
      const auto lean = [&](float y) { return slant * (middle - y) / (box.size.y / 2); };
      return Polygon{{left + lean(top), top},
                     {right + lean(top), top},
                     {right + lean(bottom), bottom},
                     {left + lean(bottom), bottom}};
    };
    const float top = box.top() + 1, bottom = box.bottom() - 1;
    // The glow reaches 0.7 past the cell above and below and must be drawn before it.
    if (lit) facets.fill(cell(top - 0.7f, bottom + 0.7f), color.with_alpha(0.35f));
    facets.fill(cell(top, bottom), lit ? color : color.mixed(Livery::CUT, 0.8f));
    if (lit) facets.fill(cell(top, top + (bottom - top) / 3), Color(1, 1, 1, 0.55f));
  }
  // Evolutions show the cost of a level on its step.
  const int parts = _number(counter + "_level_1_count");
  for (int k = 1; k <= parts; ++k) {
    const std::string prefix = counter + "_level_1_" + std::to_string(k);
    const auto own = Color::parse(_value(prefix + "_color"));
    const Color stone = own ? own->lightened(0.12f) : Stones::ANY_ESSENCE;
    // Centers the row of stones on the bar, 10 units apart: two stones stand at -5 and 5, three at
    // -10, 0 and 10.
    const Vec2 at{box.center().x + (k - (parts + 1) / 2.0f) * 10, middle};
    Stones::essence_coin(facets, at, 4.3f);
    Stones::essence(facets, at, 5.2f, stone);
    if (const int amount = _number(prefix + "_amount"); amount > 1)
      Stones::number(facets, std::to_string(amount), at + Vec2{2.6f, 1.6f}, 8);
  }
  // Thresholds are numbered from 1 without gaps: the first missing number ends the loop, and later
  // ones are not drawn.
  for (int i = 1;; ++i) {
    const std::string threshold = counter + "_threshold_" + std::to_string(i);
    if (!qm::find(_look.info, threshold)) break;
    // A threshold of 15 with a maximum of 20 sits at three quarters of the bar; one above the
    // maximum stays at the right end.
    const Vec2 at{box.left() + box.size.x * std::min(1.0f, static_cast<float>(_number(threshold)) / most), middle};
    // Each disc covers the middle of the one before, which leaves a dark rim and a thin line
    // around the sign.
    facets.disc(at, 4.2f, Livery::CUT);
    facets.disc(at, 3.7f, Livery::HAIRLINE);
    facets.disc(at, 3.2f, Color::hex("1a1024"));
    Stones::sign(facets, _value(threshold + "_icon"), at, 2.1f);
  }
}

// ---- Texts ----

namespace {

TextStyle style_of(const Json& record, Color color, float size) {
  TextStyle style;
  const int weight = static_cast<int>(get_int(record, "weight", 500));
  const float spacing = static_cast<float>(get_real(record, "spacing"));
  const std::string file = get_text(record, "font_file");
  style.font = CardKit::font(weight, spacing, file);
  // Text in bold markup uses this font, which has at least weight 700 even if the record asks for
  // a light one.
  style.bold = CardKit::font(std::max(weight, 700), spacing, file);
  style.size = size, style.color = color;
  if (const float down = static_cast<float>(get_real(record, "shadow")); down > 0)
    style.shadow_offset = {0, down}, style.shadow_color = Livery::CUT;
  style.outline = static_cast<float>(get_real(record, "outline"));
  style.outline_color = Color::parse(get_text(record, "outline_color")).value_or(Livery::CUT);
  return style;
}

TextLayout lay_out(std::string_view text, const TextStyle& style, float width, bool wrap, float line_height) {
  TextLayout::Options options;
  options.width = width, options.align = Align::center, options.markup = true;
  options.wrap = wrap ? Wrap::words : Wrap::none;
  const float own = style.font ? style.font->line_height(style.size) : style.size;
  // The option is added to the font's own line height, so that lines end up size times line_height
  // apart. At size 5 with 1.2 and an own height of 5.5, it is 0.5.
  options.line_spacing = style.size * line_height - own;
  return TextLayout(text, style, options);
}

// Leeway for float errors, so that a text exactly as wide as its box still counts as fitting.
constexpr float ROUNDING = 0.05f;

bool within(const TextLayout& layout, Vec2 box) {
  return layout.size().x <= box.x + ROUNDING && layout.size().y <= box.y + ROUNDING;
}

// Lines of nearly the same length: the narrowest layout with as few lines. It keeps single words from getting a line of
// their own.
Paragraph balanced(std::string_view text, const TextStyle& style, float width, float line_height) {
  constexpr float STEP = 0.97f;
  Paragraph best{lay_out(text, style, width, true, line_height), width};
  const int lines = best.layout.lines();
  // Narrows by 3 percent at a time, down to half the width at the least. A text of one line is
  // left as it is.
  for (float narrower = width * STEP; lines > 1 && narrower > width * 0.5f; narrower *= STEP) {
    TextLayout next = lay_out(text, style, narrower, true, line_height);
    // Stops when the text needs another line or a word sticks out; the last good layout stays in
    // place.
    if (next.lines() > lines || next.size().x > narrower + ROUNDING) break;
    // The narrower width is kept with the layout because _text() centers the paragraph by it.
    best = {std::move(next), narrower};
  }
  return best;
}

// The largest size that needs no extra line breaks; if there is none, lines wrap and shrink until all fit into the box.
FittedText fit_text(std::string_view text, const Json& record, Color color, Vec2 box) {
  constexpr float STEP = 0.1f;
  const auto real = [&](const char* key, double fallback) {
    return static_cast<float>(get_real(record, key, fallback));
  };
  // Without "unbroken_size" only the largest size is tried on unbroken lines.
  const float largest = real("size", 5), unbroken = real("unbroken_size", largest), least = real("min_size", 2);
  const int lines = static_cast<int>(get_int(record, "lines", 1));
  const float line_height = real("line_height", 1.2);
  // Measures the text as a whole. If it wraps and fits, it is then split at its line breaks and
  // each part is balanced alone, so that a short paragraph does not set the width of a long one.
  const auto attempt = [&](float size, bool wrap, float width) {
    FittedText fitted{{}, style_of(record, color, size)};
    TextLayout layout = lay_out(text, fitted.style, width, wrap, line_height);
    fitted.fits = within(layout, box) && layout.lines() <= lines;
    fitted.height = layout.size().y;
    if (wrap && fitted.fits) {
      // Separate layouts lose the spacing that the whole one had between its paragraphs. _text()
      // adds this back, so that the measured height stays right.
      fitted.between = line_height * size - fitted.style.font->line_height(size);
      for (const std::string& part : split(text, "\n"))
        fitted.paragraphs.push_back(balanced(part, fitted.style, width, line_height));
    } else {
      // Unbroken or overflowing text stays in one piece.
      fitted.paragraphs.push_back({std::move(layout), width});
    }
    return fitted;
  };
  const float narrow = real("narrow", 0);  // several words wrap before they get wider than this
  if (narrow > 0) {
    // Tried at the largest size only. A single word wider than the limit fails the check on the
    // parts, and the text goes on to the usual steps.
    FittedText some = attempt(largest, true, narrow);
    const auto& parts = some.paragraphs;
    if (some.fits && std::all_of(parts.begin(), parts.end(),
                                 [narrow](const Paragraph& part) { return part.layout.size().x <= narrow; }))
      return some;
  }
  // Repeated subtraction of 0.1 is not exact in floats; the small leeway makes sure that the last
  // size is tried too.
  for (float size = largest; size >= unbroken - 0.01f; size -= STEP)
    if (FittedText one = attempt(size, false, box.x); one.fits) return one;
  const float broken = real("broken_size", largest);
  // Records with one line never wrap and only shrink.
  for (float size = broken; size >= least - 0.01f; size -= STEP)
    if (FittedText one = attempt(size, lines > 1, box.x); one.fits) return one;
  // Not even the least size fits: the text is returned with fits unset, which problems() reports.
  return attempt(least, lines > 1, box.x);
}

// Numbers are what a player looks for: "Deal [b]+2[/b] damage".
std::string with_bold_numbers(std::string_view text) {
  // Positions past the end are no digits, so looking one character ahead needs no check of its
  // own.
  const auto digit = [&](size_t at) { return at < text.size() && text[at] >= '0' && text[at] <= '9'; };
  std::string bold;
  for (size_t at = 0; at < text.size();) {
    size_t end = at + 1;
    if (text[at] == '[') {
      // A tag is copied whole, so that digits inside it stay untouched. Without a closing bracket
      // the rest of the text is copied.
      end = std::min(text.find(']', at), text.size() - 1) + 1;
      bold += text.substr(at, end - at);
    } else if (digit(at) || ((text[at] == '+' || text[at] == '-') && digit(at + 1))) {
      while (digit(end)) ++end;
      // The end starts one past the first character, so a sign goes into the bold part: "+12"
      // becomes "[b]+12[/b]". A sign without a digit after it is copied as it is.
      bold.append("[b]").append(text.substr(at, end - at)).append("[/b]");
    } else {
      bold += text[at];
    }
    at = end;
  }
  return bold;
}

}  // namespace

void FacePainter::_text(Facets& facets, const FaceElement& element) {
  if (element.id == "name" && !_look.name) return;
  // Placeholders are filled in before numbers are marked, so that numbers from the card's own
  // values become bold as well.
  std::string text = _fill_in(get_text(element.record, "text"));
  if (text.empty()) return;
  if (get_bool(element.record, "bold_numbers")) text = with_bold_numbers(text);
  const FittedText fitted =
      fit_text(text, element.record, _color(element.record, "color", {1, 1, 1}), element.box.size);
  // Set only while problems() runs; ordinary drawing skips these checks.
  if (_problems) {
    const std::string label = _look.title + ", " + _look.layout + ": " + element.id;
    if (!fitted.fits) _problems->push_back(label + " leaves its box");
    for (char32_t sign : code_points(strip_markup(text)))
      if (fitted.style.font && sign > ' ' && !face_with(*fitted.style.font, sign).has(sign))
        _problems->push_back(label + " has a sign without a glyph: " + from_code_points({sign}));
  }
  float top = element.box.center().y - fitted.height / 2;
  // If the last line is wider than "foot_width", the text must end at "foot" or above. With a
  // center of 120, a height of 12 and a foot of 122, the top moves from 114 to 110. It never moves
  // down.
  if (const float foot = static_cast<float>(get_real(element.record, "foot")); foot > 0) {
    const auto& lines = fitted.paragraphs.back().layout.line_list();
    if (!lines.empty() && lines.back().width > get_real(element.record, "foot_width"))
      top = std::min(top, foot - fitted.height);
  }
  for (const Paragraph& paragraph : fitted.paragraphs) {
    // Lines are centered within the width of their paragraph, so it starts half of that width left
    // of the center.
    facets.canvas().text(paragraph.layout, {element.box.center().x - paragraph.width / 2, top}, fitted.style);
    top += paragraph.layout.size().y + fitted.between;
  }
}

// ---- Characters and masters ----

void FacePainter::_ring(Facets& facets, const FaceElement& element) {
  std::vector<int> lives;
  for (const std::string& life : split(_value(get_text(element.record, "key", "lives")), ",", false))
    lives.push_back(std::max(1, std::atoi(life.c_str())));
  int sum = 0;
  for (int life : lives) sum += life;
  const Vec2 center = element.box.center();
  const float radius = element.box.size.x / 2;
  const auto at = [&](float share) { return radius * share; };
  facets.disc(center, at(1.05f), Livery::CUT);
  facets.bevel_band(center, at(0.99f), at(0.94f), Livery::gold(), 1);
  facets.disc(center, at(0.93f), Livery::CUT);
  constexpr float GAP = 0.05f;
  // Starts at the top and runs clockwise, as y grows downward.
  float from = -PI / 2;
  for (size_t i = 0; i < lives.size(); ++i) {
    // Lives of 3 and 1 get arcs of 270 and 90 degrees. Without lives the loop does not run, so the
    // sum is never a divisor of zero.
    const float to = from + 2 * PI * lives[i] / sum;
    // The first life is bright. The others alternate between 0.75 and 0.45 of the dark color, so
    // that neighbors among them differ.
    const Color color = Color::hex("ff5560").mixed(Color::hex("6d1730"), i == 0 ? 0 : 0.45f + 0.3f * (i % 2));
    // Taken off both ends of each arc; a single life forms a closed ring.
    const float gap = lives.size() > 1 ? GAP : 0;
    // The body of the arc comes first, then a light line near its outer edge and a shade along the
    // inner one.
    facets.band(center, at(0.91f), at(0.68f), from + gap, to - gap, color);
    facets.band(center, at(0.88f), at(0.85f), from + gap, to - gap, Color(1, 1, 1, 0.35f));
    facets.band(center, at(0.73f), at(0.68f), from + gap, to - gap, Color(0, 0, 0, 0.22f));
    from = to;
  }
  facets.bevel_band(center, at(0.68f), at(0.64f), Livery::gold(), -1);
  facets.disc(center, at(0.63f), Color::hex("170c22"));
  Stones::number(facets, std::to_string(sum), center, element.box.size.x * 0.72f);
}

void FacePainter::_rank(Facets& facets, const FaceElement& element) {
  // The level may be a placeholder. If it does not turn into a number, atoi gives 0 and no emblem
  // is drawn.
  const int level = std::atoi(_fill_in(get_text(element.record, "level")).c_str());
  if (level <= 0) return;
  const Json* shown = RankElement::level_record(get_text(element.record, "rank"), level);
  if (!shown) return;
  // Takes the tighter of width and height: a box of 25 by 21 gives 10 both ways, and the emblem
  // gets 11.5 by 10.
  const float half = std::min(element.box.size.x / 2.5f, element.box.size.y / 2.1f);
  Stones::emblem(facets, element.box.center(), {half * 1.15f, half}, _color(*shown, "color", Livery::GOLD),
                 _color(*shown, "accent", {1, 1, 1}), static_cast<int>(get_int(*shown, "pips", level)));
}

// ---- Checks ----

std::vector<std::string> FacePainter::problems(const FaceLook& look) {
  std::vector<std::string> found;
  if (!look.manifest) return {look.title + ": no skin"};
  FacePainter painter(look);
  // Must be set before drawing, since _text() adds to the list as it goes.
  painter._problems = &found;
  // The canvas is only there to run the real drawing code, so the checks see the same layouts as
  // the screen.
  Canvas canvas;
  painter.draw(canvas);
  return found;
}

}  // namespace qm

/*
 * Paints a text in layers that share one font, size and origin, so that they cover each other
 * exactly. MetalText::draw lays down the dark outline with its shadow and then a narrower rim; its
 * child Fill puts the color bands over them, cut to the shape of the letters. The layers all read
 * _size, so whatever changes it has to end in _measure, which fits the control to the text and
 * redraws both.
 */
#include "ui/toolkit/metal_text.h"

#include <algorithm>

#include "ui/toolkit/glyph_fonts.h"

namespace qm {

namespace {

constexpr Color INK = Color::hex("07040f");

// Lit from above, with a hard edge where the letter turns away from the light.
struct Alloy {
  Color edge, top, upper, lower, foot;
};
constexpr Alloy GOLD{Color::hex("8a5416"), Color::hex("fffbe8"), Color::hex("ffdf82"), Color::hex("e8a52e"),
                     Color::hex("b8701a")};
constexpr Alloy STEEL{Color::hex("2c3054"), Color::hex("dfe3f6"), Color::hex("a9aed2"), Color::hex("8187b4"),
                      Color::hex("6d73a2")};
const Alloy& alloy(MetalText::Metal metal) { return metal == MetalText::Metal::gold ? GOLD : STEEL; }

constexpr float CAPITAL = 0.72f;  // height of a letter, of the font size

// A band without smoothed edges, which would leave lines between the bands.
void shade(Canvas& canvas, float width, float top, float bottom, Color above, Color below) {
  canvas.quad(
      {{{{0, top}, {}, above}, {{width, top}, {}, above}, {{width, bottom}, {}, below}, {{0, bottom}, {}, below}}},
      nullptr);
}

}  // namespace

// The letters' color bands, masked by the letters.
class MetalText::Fill : public Control {
 public:
  explicit Fill(const MetalText& text) : _text(text) {
    cover();
    pointer = Pointer::ignore;
    // What draw paints serves only as the mask for the bands in the child and does not show
    // itself.
    clip = Clip::drawn_hidden;
    _colors = &add<Control>();
    _colors->cover();
    _colors->pointer = Pointer::ignore;
    _colors->on_draw.connect([this](Canvas& canvas) {
      constexpr float TURN = 0.52f;
      const Alloy& metal = alloy(_text._metal);
      // At size 100 with the baseline at 90, the capitals reach from 18 to 90 and the light turns
      // at about 55.4.
      const float foot = _text.baseline(), top = foot - CAPITAL * _text._size, turn = top + (foot - top) * TURN;
      const float width = size().x;
      shade(canvas, width, 0, top, metal.top, metal.top);
      shade(canvas, width, top, turn, metal.top, metal.upper);
      // Begins with `lower` where the band above ended with `upper`: this jump is the hard edge.
      // The outermost bands keep a single color, for whatever rises above the capitals or hangs
      // below the baseline.
      shade(canvas, width, turn, foot, metal.lower, metal.foot);
      shade(canvas, width, foot, size().y, metal.foot, metal.foot);
    });
  }
  void draw(Canvas& canvas) override {
    const TextStyle style = _text._style({1, 1, 1}, 0);
    canvas.text(_text._layout(style), {}, style);
  }

 private:
  const MetalText& _text;
  Control* _colors;
};

MetalText::MetalText(std::string text, float size, Metal metal)
    : _text(std::move(text)), _wished(size), _size(size), _metal(metal) {
  name = "MetalText";
  pointer = Pointer::ignore;
  // Has to exist before _measure, which redraws it.
  _fill = &add<Fill>(*this);
  _measure();
}

TextStyle MetalText::_style(Color color, float outline) const {
  TextStyle style;
  style.font = GlyphFonts::display_font(GlyphFonts::TITLE_WEIGHT);
  style.size = _size;
  style.color = style.outline_color = color;
  style.outline = outline;
  return style;
}

TextLayout MetalText::_layout(const TextStyle& style) const { return TextLayout(_text, style, {}); }

float MetalText::baseline() const { return _layout(_style({1, 1, 1}, 0)).first_baseline(); }

void MetalText::_measure() {
  set_size(_layout(_style({1, 1, 1}, 0)).size());
  redraw();
  _fill->redraw();
}

void MetalText::fit_width(float most) {
  // Starts from the wished size each time, so a text that was shrunk can grow again when there is
  // more room. If it is 900 wide at size 150 and 600 is allowed, it gets size 100.
  _size = _wished;
  const float width = _layout(_style({1, 1, 1}, 0)).size().x;
  if (width > most) _size *= most / width;
  _measure();
}

void MetalText::draw(Canvas& canvas) {
  constexpr float FULL = 156, OUTLINE = 12.5f, EDGE = 4.5f, SHADOW = 9;  // in px at this font size
  const float unit = _size / FULL;
  TextStyle ink = _style(INK, OUTLINE * unit);
  ink.shadow_offset = {0, SHADOW * unit};
  ink.shadow_color = {0, 0, 0, 0.55f};
  ink.shadow_outline = OUTLINE * unit;
  // One layout serves both passes, so the rim lies exactly on the ink. At size 78 the unit is 0.5:
  // the ink's outline is 6.25 px and the rim's 2.25 px, which leaves a dark border around the rim.
  const TextLayout letters = _layout(ink);
  canvas.text(letters, {}, ink);
  canvas.text(letters, {}, _style(alloy(_metal).edge, EDGE * unit));
}

}  // namespace qm

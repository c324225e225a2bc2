/*
 * Builds the layers around a card's art that fills the window: a huge card outline with ink
 * outside it, a darkening toward the bottom, and the name with a rarity stone below. Sizes and
 * places are mostly shares of the view, so the parts keep their relation in windows of different
 * sizes. The faction's accent decides whether the name is gold or steel and how that metal is
 * tinted.
 */
#include "ui/cards/scene_dress.h"

#include <algorithm>

#include "base/text.h"
#include "cardkit/card_kit.h"
#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "ui/toolkit/metal_text.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color SCENE_INK = Color::hex("030208");

// The card's outline, so large that only its shoulders are seen: two bars of the faction's metal and a hairline. Beyond
// them nothing is drawn.
class GrownFrame : public Control {
 public:
  GrownFrame(Vec2 view, Color metal) : _metal(metal) {
    set_size(view);
    set_pivot(view / 2);
  }
  void draw(Canvas& canvas) override {
    constexpr float BAR = 26, INNER = 18, GAP = 14, LINE = 3, FAR = 12;
    constexpr Color GOLD = Color::hex("f0c060");
    const Polygon window = _outline(0);
    const Vec2 middle = size() / 2;
    // One quad for each edge of the outline covers what lies outside it, reaching out to 12 times
    // the corners' distance from the middle. Ink therefore still surrounds the frame when the
    // control is scaled down.
    for (size_t i = 0; i < window.size(); ++i) {
      const Vec2 a = window[i], b = window[(i + 1) % window.size()];
      canvas.polygon({a, b, middle + (b - middle) * FAR, middle + (a - middle) * FAR}, SCENE_INK);
    }
    // A line is drawn centered on its path, so each path is moved by half the line's width: the
    // outer bar covers about 0 to 26 pixels outside the outline, the inner one about 0 to 18
    // inside it. The gold line's center follows 14 pixels further in.
    canvas.polyline(_outline(BAR / 2), _metal.lightened(0.65f), BAR, true);
    canvas.polyline(_outline(-INNER / 2), _metal.darkened(0.72f), INNER, true);
    canvas.polyline(_outline(-INNER - GAP), GOLD, LINE, true);
  }

 private:
  // The slopes match a card's shoulders; the sides are just outside the window.
  Polygon _outline(float grown) const {
    // `grown` moves the outline only up and down; the sides stay 60 pixels outside. In a view of
    // 1920 by 1080 with `grown` at 0, the shoulder lies at y 151 and the tip at -257, so the slope
    // leaves the top of the window at about x 318 and only the corners are cut.
    constexpr float SHOULDER = 0.14f, SLOPE = 0.4f, OUTSIDE = 60;
    const Vec2 view = size();
    const float half = view.x / 2 + OUTSIDE, top = view.y * SHOULDER - grown, tip = top - half * SLOPE;
    const float left = -OUTSIDE, right = view.x + OUTSIDE;
    return {{view.x / 2, tip},          {right, top},         {right, view.y - top},
            {view.x / 2, view.y - tip}, {left, view.y - top}, {left, top}};
  }
  const Color _metal;
};

// A line that thins out to both sides, and the stone of the card's rarity on it
class Underline : public Control {
 public:
  explicit Underline(Color stone) : _stone(stone) { pointer = Pointer::ignore; }
  void draw(Canvas& canvas) override {
    constexpr Color GOLD = Color::hex("e8b45a");
    constexpr float HALF = 1.5f, STONE = 17;
    const Vec2 middle = size() / 2;
    // One triangle for each side: 3 pixels high at the middle, running to a point that is fully
    // clear at `end`.
    const auto arm = [&](float end) {
      canvas.polygon({middle - Vec2(0, HALF), {end, middle.y}, middle + Vec2(0, HALF)},
                     {GOLD, GOLD.with_alpha(0), GOLD});
    };
    arm(0), arm(size().x);
    const Vec2 corners[] = {{0, -STONE}, {STONE, 0}, {0, STONE}, {-STONE, 0}};
    // One value for each facet, clockwise from the upper right; negative ones darken. The stone
    // thus looks lit from the upper right, with its lower left side darkest.
    constexpr float LIGHT[] = {0.35f, -0.25f, -0.5f, 0.1f};
    for (int i = 0; i < 4; ++i)
      canvas.polygon({middle, middle + corners[i], middle + corners[(i + 1) % 4]},
                     LIGHT[i] > 0 ? _stone.lightened(LIGHT[i]) : _stone.darkened(-LIGHT[i]));
    canvas.polyline({middle + corners[0], middle + corners[1], middle + corners[2], middle + corners[3]}, SCENE_INK, 2,
                    true);
  }

 private:
  const Color _stone;
};

class NightBelow : public Control {
 public:
  void draw(Canvas& canvas) override {
    // Pairs of a share of the height and the ink's opacity there. At a height of 1000 the ink is
    // clear at 520, half opaque at 700 and nearly solid at 1000; above 520 nothing is drawn.
    // Neighboring steps share their border and its color, so no jump shows.
    constexpr std::pair<float, float> STEPS[] = {{0.52f, 0}, {0.7f, 0.5f}, {0.84f, 0.88f}, {1, 0.97f}};
    for (size_t i = 0; i + 1 < std::size(STEPS); ++i) {
      const float top = size().y * STEPS[i].first, end = size().y * STEPS[i + 1].first;
      const Color above = SCENE_INK.with_alpha(STEPS[i].second), below = SCENE_INK.with_alpha(STEPS[i + 1].second);
      // Smoothed edges would leave lines between the steps.
      canvas.quad(
          {{{{0, top}, {}, above}, {{size().x, top}, {}, above}, {{size().x, end}, {}, below}, {{0, end}, {}, below}}},
          nullptr);
    }
  }
};

// Warm factions have gold letters, all others steel ones.
bool is_warm(Color accent) { return accent.r > 1.5f * accent.b; }
// What turns that gold into copper
Color tinted_gold(Color accent) {
  constexpr Color GOLD = Color::hex("d9ab4e");
  const Color by(accent.r / GOLD.r, accent.g / GOLD.g, accent.b / GOLD.b);
  // Dividing by GOLD gives the factors that lead from gold to the accent; the scale then sets the
  // largest to 1.08. An accent equal to GOLD gives 1.08 for all three. Warm accents have some red,
  // so the largest factor is above zero.
  const float scale = 1.08f / std::max({by.r, by.g, by.b});
  return {by.r * scale, by.g * scale, by.b * scale};
}
// What turns steel into the metal of a faction, without making it darker
Color tinted_steel(Color accent) {
  constexpr float BRIGHT = 1.25f, OF_STEEL = 0.45f;
  // Brings the strongest channel to 1.25, whatever the accent's own brightness; the 0.01 keeps
  // black from dividing by zero. The mix with an even 1.25 then pulls the other channels up toward
  // it, so the metal is less saturated than the accent.
  const float scale = BRIGHT / std::max({accent.r, accent.g, accent.b, 0.01f});
  const Color pure(accent.r * scale, accent.g * scale, accent.b * scale);
  return pure.mixed({BRIGHT, BRIGHT, BRIGHT}, OF_STEEL);
}

}  // namespace

Color SceneDress::accent_of(CardRef card) {
  const Color color = UITheme::faction_color(text_of(card->faction));
  return color == UITheme::MUTED ? UITheme::HIGHLIGHT : color;
}

std::unique_ptr<Control> SceneDress::grown_frame(Vec2 view, Color metal) {
  return std::make_unique<GrownFrame>(view, metal);
}
std::unique_ptr<Control> SceneDress::night() {
  auto night = std::make_unique<NightBelow>();
  night->pointer = Pointer::ignore;
  night->cover();
  return night;
}

MetalText& SceneDress::add_name(Control& to, CardRef card, Vec2 view, const std::string& instead) {
  // Shares of the view: the letters' size is taken from its shorter side, BASE_LINE and LINE from
  // its height, the two widths from its width. At 1920 by 1080 the letters are 164 high before
  // fitting, the baseline lies at about 912 and the underline at about 976.
  constexpr float LETTERS = 0.152f, BASE_LINE = 0.844f, LINE = 0.904f, WIDEST = 0.82f, LINE_WIDTH = 0.52f;
  const Color accent = accent_of(card);
  const bool warm = is_warm(accent);
  auto& title =
      to.add<MetalText>(instead.empty() ? I18n::card_name(card->name) : instead, std::min(view.y, view.x) * LETTERS,
                        warm ? MetalText::Metal::gold : MetalText::Metal::steel);
  // Must come before the position and the pivot: both are computed from the size and baseline that
  // the fitted title has.
  title.fit_width(view.x * WIDEST);
  title.set_position({(view.x - title.size().x) / 2, view.y * BASE_LINE - title.baseline()});
  title.set_pivot(title.size() / 2);
  title.tint = warm ? tinted_gold(accent) : tinted_steel(accent);

  const std::string rarity = ProgressionData::rarity_of(ProgressionData::item_of(card));
  auto& line = to.add<Underline>(CardKit::rarity_color(title_case(rarity)));
  const Vec2 box{view.x * LINE_WIDTH, 40};
  // The line is drawn through the middle of its box, so the box is centered on LINE. Its height of
  // 40 has room for the stone, which reaches 17 pixels up and down, and its outline.
  line.set_rect({{(view.x - box.x) / 2, view.y * LINE - box.y / 2}, box});
  return title;
}

}  // namespace qm

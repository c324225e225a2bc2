#include "ui/effects/base_break.h"

#include <algorithm>
#include <cmath>

#include "base/random.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/effects/impact_art.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"

namespace qm {

namespace {

constexpr Color BREAK_GLARE{1, 0.93f, 0.8f};

// A triangle of the panel's picture, and where it flies
struct Piece {
  Vec2 corners[3], middle, way;
  float spin, nearer;
};

class Breaking : public Control {
 public:
  Breaking(const Rect& panel, TextureRef picture, Vec2 heart, Color color)
      : _panel(panel), _picture(std::move(picture)), _heart(heart), _color(color) {
    name = "BaseBreak";
    pointer = Pointer::ignore;
    set_screen_placed(true);
    set_rect({{}, Stage::get().size()});
    set_layer(Fx::OVER_CHROME_Z + 1);
    _crack();
    _cut();
  }

  void show_at(float seconds) {
    _time = seconds;
    redraw();
  }

  void draw(Canvas& canvas) override {
    constexpr Color NIGHT = Color::hex("05040e");
    constexpr float DARK = 0.78f, COMES = 0.1f;
    constexpr auto CRACKS = static_cast<float>(BaseBreak::CRACKS);
    canvas.rect({{}, size()}, NIGHT.with_alpha(DARK * std::min(_time / COMES, 1.0f)));
    const float since = _time - CRACKS;
    if (since > 0 && _picture) canvas.rect(_panel, NIGHT);  // only light remains where the panel was
    _draw_light(canvas, since);
    _draw_cracks(canvas, std::min(_time / CRACKS, 1.0f), since > 0 ? 0.22f + 0.78f * std::exp(-5 * since) : 1);
    if (since > 0) _draw_pieces(canvas, since);
  }

 private:
  struct Crack {
    std::vector<Vec2> points;
    float width, from;  // from: the progress of the light when this crack begins
  };

  // Jagged lines from the heart over the whole screen, each with a branch
  void _crack() {
    constexpr int COUNT = 15, STEPS = 9;
    const float far = size().length();
    Vec2 middle = size() / 2 - _heart;
    const float to_middle = std::atan2(middle.y, middle.x);
    const auto run = [&](Vec2 at, float angle, float length, float width, float from, int steps) {
      Crack crack{{at}, width, from};
      for (int i = 0; i < steps; ++i) {
        angle += _between(-0.32f, 0.32f);
        at += Vec2(std::cos(angle), std::sin(angle)) * (length / static_cast<float>(steps) * _between(0.6f, 1.4f));
        crack.points.push_back(at);
      }
      _cracks.push_back(crack);
    };
    for (int i = 0; i < COUNT; ++i) {  // denser toward the screen's middle
      const float share = 2 * (static_cast<float>(i) + _between(0.2f, 0.8f)) / COUNT - 1;
      const float angle = to_middle + 3.1415927f * share * (0.35f + 0.65f * std::abs(share));
      const float length = far * _between(0.45f, 0.95f);
      run(_heart, angle, length, _between(5, 13), 0, STEPS);
      const std::vector<Vec2> trunk = _cracks.back().points;
      run(trunk[3], angle + (i % 2 ? 0.6f : -0.6f), length * 0.35f, 4, 0.35f, STEPS / 2);
    }
  }

  // A grid with crooked corners, two triangles a cell
  void _cut() {
    constexpr float CELL = 62;
    const int columns = std::max(static_cast<int>(_panel.size.x / CELL), 2);
    const int rows = std::max(static_cast<int>(_panel.size.y / CELL), 2);
    std::vector<Vec2> points;
    for (int row = 0; row <= rows; ++row)
      for (int column = 0; column <= columns; ++column) {
        const bool rim_x = column % columns == 0, rim_y = row % rows == 0;
        const Vec2 crooked{rim_x ? 0 : _between(-0.36f, 0.36f), rim_y ? 0 : _between(-0.36f, 0.36f)};
        points.push_back((Vec2(static_cast<float>(column), static_cast<float>(row)) + crooked) /
                         Vec2(static_cast<float>(columns), static_cast<float>(rows)));
      }
    const auto add = [&](Vec2 a, Vec2 b, Vec2 c) {
      const Vec2 middle = (a + b + c) / 3, at = _panel.position + middle * _panel.size;
      const Vec2 out = at - _heart, inward = size() / 2 - at;
      // Away from the blow, and into the screen rather than over its edge
      const Vec2 way = out / std::max(out.length(), 1.0f) * _between(60, 240) +
                       inward / std::max(inward.length(), 1.0f) * _between(60, 520);
      _pieces.push_back({{a, b, c}, middle, way, _between(-5, 5), _between(0.1f, 1.5f)});
    };
    for (int row = 0; row < rows; ++row)
      for (int column = 0; column < columns; ++column) {
        const size_t i = static_cast<size_t>(row) * (columns + 1) + column, below = i + columns + 1;
        add(points[i], points[i + 1], points[below + 1]);
        add(points[i], points[below + 1], points[below]);
      }
  }

  void _draw_light(Canvas& canvas, float since) const {
    constexpr int PARTS = 40;
    const float strength = since < 0 ? 0.45f * _time / static_cast<float>(BaseBreak::CRACKS) : std::exp(-2.2f * since);
    const float reach = since < 0 ? 260 : 420 + 500 * (1 - std::exp(-6 * since));
    const Color light = _color.mixed(BREAK_GLARE, 0.35f);
    const Polygon rim = shapes::ellipse({_heart - Vec2(reach, reach), Vec2(reach, reach) * 2}, PARTS);
    std::vector<Vertex> fan;
    for (int i = 0; i < PARTS; ++i) {
      fan.push_back({_heart, {}, light.with_alpha(strength)});
      fan.push_back({rim[i], {}, light.with_alpha(0)});
      fan.push_back({rim[(i + 1) % PARTS], {}, light.with_alpha(0)});
    }
    canvas.triangles(fan, nullptr, Blend::add);
  }

  void _draw_cracks(Canvas& canvas, float grown, float strength) const {
    std::vector<Vertex> corners;
    const auto add_line = [&corners](Vec2 a, Vec2 b, float from, float to, Color color) {
      const Vec2 along = b - a;
      const Vec2 aside = Vec2(-along.y, along.x) / std::max(along.length(), 0.01f) / 2;
      for (const Vec2 corner :
           {a - aside * from, a + aside * from, b + aside * to, a - aside * from, b + aside * to, b - aside * to})
        corners.push_back({corner, {}, color});
    };
    for (const Crack& crack : _cracks) {
      const float share = std::clamp((grown - crack.from) / (1 - crack.from), 0.0f, 1.0f);
      const auto steps = static_cast<float>(crack.points.size() - 1);
      for (size_t i = 0; i + 1 < crack.points.size(); ++i) {
        const float here = static_cast<float>(i), part = std::clamp(share * steps - here, 0.0f, 1.0f);
        if (part <= 0) break;
        const Vec2 a = crack.points[i], b = a + (crack.points[i + 1] - a) * part;
        const float from = crack.width * (1 - here / steps), to = crack.width * (1 - (here + part) / steps);
        add_line(a, b, from * 4.5f, to * 4.5f, _color.with_alpha(0.3f * strength));
        add_line(a, b, from, to, BREAK_GLARE.with_alpha(strength));
      }
    }
    canvas.triangles(corners, nullptr, Blend::add);
  }

  // Fast at first; then they hang and sink slowly.
  void _draw_pieces(Canvas& canvas, float since) const {
    constexpr float SLOWS = 5, FALL = 90, TURNS = 0.35f;
    if (!_picture) return;
    const float gone = 1 - std::exp(-SLOWS * since);
    std::vector<Vertex> corners, flash;
    for (const Piece& piece : _pieces) {
      const Vec2 middle =
          _panel.position + piece.middle * _panel.size + piece.way * gone + Vec2(0, FALL * since * since);
      const float angle = piece.spin * (TURNS * gone + 0.1f * since), zoom = 1 + piece.nearer * gone;
      const Color shade = Color(1, 1, 1).darkened(0.25f * (1 - piece.nearer / 1.5f));
      for (const Vec2 corner : piece.corners) {
        const Vec2 at = middle + ((corner - piece.middle) * _panel.size * zoom).rotated(angle);
        corners.push_back({at, corner, shade});
        flash.push_back({at, corner, BREAK_GLARE.with_alpha(0.8f * std::exp(-11 * since))});
      }
    }
    canvas.triangles(corners, _picture);
    canvas.triangles(flash, nullptr, Blend::add);
  }

  float _between(float from, float to) { return static_cast<float>(_rng.real(from, to)); }

  const Rect _panel;
  const TextureRef _picture;
  const Vec2 _heart;
  const Color _color;
  Rng _rng = Rng::random();
  std::vector<Crack> _cracks;
  std::vector<Piece> _pieces;
  float _time = 0;
};

}  // namespace

void BaseBreak::play(Control& host, const Control& panel, Vec2 heart, Color color, double pace) {
  constexpr double LASTS = CRACKS + BURSTS + HOLD + 0.5;  // the result fades in over it
  if (!host.in_tree() || !Fx::flights_on()) return;
  auto& breaking = host.add<Breaking>(Fx::rect_of(panel), Fx::snapshot(panel), heart, color);
  tween(breaking)
      .each(LASTS * pace, 0, LASTS, [&breaking](float seconds) { breaking.show_at(seconds); })
      .call([&breaking] { breaking.free_later(); });
  const auto burst = [&host, heart, color, pace] {
    ImpactArt::splinters(host, heart, color.lightened(0.4f), 90, 760, 1.1 * pace);
    ImpactArt::splinters(host, heart, BREAK_GLARE, 50, 420, 0.8 * pace);
    ImpactArt::ring(host, heart, BREAK_GLARE, 40, 900, 16, 0.7 * pace);
    ImpactArt::ring(host, heart, color, 20, 480, 9, 0.55 * pace);
  };
  breaking.after(CRACKS * pace, burst);
}

}  // namespace qm

#include "ui/online/room_code.h"

#include "cardkit/livery.h"
#include "scene/tween.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Vec2 CARD{108, 152};
constexpr float GAP = 6, RAIL = 6, DROP = 34;

}  // namespace

class RoomCode::Card : public Control {
 public:
  explicit Card(std::string sign) {
    pointer = Pointer::ignore;
    set_size(CARD);
    Label& label = adopt(UITheme::text_label(std::move(sign), 71, UITheme::ACCENT, 900));
    label.override_number("outline_size", 8);
    label.override_color("outline_color", {0, 0, 0, 0.9f});
    label.set_align(Align::center, Align::center);
    label.pointer = Pointer::ignore;
    label.cover();
  }
  void draw(Canvas& canvas) override {
    constexpr Color CUT = Color::hex("07060f"), BRIGHT = Color::hex("f3d48a"), DEEP = Color::hex("8a6428"),
                    TOP = Color::hex("3a2f66"), FOOT = Color::hex("0c0819");
    for (const auto& [inset, top, foot] : {std::tuple{3.0f, CUT, CUT}, std::tuple{5.0f, BRIGHT, DEEP},
                                           std::tuple{7.0f, DEEP, BRIGHT}, std::tuple{9.0f, TOP, FOOT}}) {
      const float left = inset, right = CARD.x - inset, shoulder = CARD.y * 0.14f;
      canvas.polygon({{CARD.x / 2, inset},
                      {right, shoulder + inset / 2},
                      {right, CARD.y - shoulder - inset / 2},
                      {CARD.x / 2, CARD.y - inset},
                      {left, CARD.y - shoulder - inset / 2},
                      {left, shoulder + inset / 2}},
                     {top, top, foot, foot, foot, top});
    }
    for (const float y : {4.0f, CARD.y - 4}) {  // a stud at both points
      constexpr float STUD = 6;
      const Vec2 at{CARD.x / 2, y};
      canvas.polygon({at - Vec2(STUD, 0), at - Vec2(0, STUD), at + Vec2(STUD, 0), at + Vec2(0, STUD)}, BRIGHT);
    }
  }
};

RoomCode::RoomCode() {
  name = "RoomCode";
  pointer = Pointer::ignore;
  set_minimum({0, CARD.y + RAIL});
}

void RoomCode::show_code(const std::string& code) {
  constexpr double FALL = 0.24, STAGGER = 0.06, FLASH = 0.35;
  clear();
  _cards.clear();
  _code = code;
  for (char sign : code) _cards.push_back(&add<Card>(std::string(1, sign)));
  resized();
  if (!Fx::flights_on() || _cards.empty()) return;
  double delay = 0;
  for (Card* card : _cards) {
    card->display().pixels = {0, -DROP};
    card->set_alpha(0);
    tween(*card)
        .to(FALL, shift_of(*card), Vec2())
        .curve(Curve::bounce_out)
        .delay(delay)
        .with()
        .to(FALL / 2, alpha_of(*card), 1.0f)
        .delay(delay);
    delay += STAGGER;
  }
  tween(*this).wait(delay).each(FLASH, 1, 0, [this](float light) { _flash = light, redraw(); });
}

void RoomCode::resized() {
  const float count = static_cast<float>(_cards.size()), width = count * CARD.x + (count - 1) * GAP;
  float x = (size().x - width) / 2;
  for (Card* card : _cards) {
    card->set_position({x, 0});
    x += CARD.x + GAP;
  }
}

void RoomCode::draw(Canvas& canvas) {
  constexpr Color BRIGHT = Palette::SHINE, DEEP = Palette::BRONZE;
  const float y = CARD.y - 1;
  canvas.rect({{-8, y}, {size().x + 16, 2}}, BRIGHT);
  canvas.rect({{-8, y + 2}, {size().x + 16, 2}}, Livery::GOLD);
  canvas.rect({{-8, y + 4}, {size().x + 16, 2}}, DEEP);
  if (_flash > 0) canvas.rect({{-8, y - 2}, {size().x + 16, 9}}, Color(1, 0.95f, 0.8f, 0.8f * _flash));
}

}  // namespace qm

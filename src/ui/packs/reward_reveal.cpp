#include "ui/packs/reward_reveal.h"

#include <algorithm>

#include "base/text.h"
#include "cardkit/livery.h"
#include "core/i18n.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/card_view.h"
#include "ui/effects/impact_art.h"
#include "ui/packs/leaning_figure.h"
#include "ui/packs/pack_art.h"
#include "ui/packs/pack_light.h"
#include "ui/toolkit/display_name.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/palette.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/sfx.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float SHADE = 0.985f;

std::string or_text(const std::string& own, const char* key) { return own.empty() ? tr(key) : own; }

}  // namespace

// A round stage of 24 cut sides: a gold rim, a wall of stone, and a wider step below it.
class RewardReveal::Dais : public Control {
 public:
  explicit Dais(Color color) : _color(color) { pointer = Pointer::ignore; }
  void draw(Canvas& canvas) override {
    constexpr Color STONE = Color::hex("3a2f6b"), GOLD = Palette::PALE_GOLD;
    const Vec2 half{size().x / 2, 0.42f * size().y};
    canvas.polygon(_ring(half * 1.06f, 24), STONE.darkened(0.55f));
    _wall(canvas, half * 1.06f, 24, 14, STONE.darkened(0.25f));
    _wall(canvas, half, 8, 18, STONE);
    _wall(canvas, half, 0, 8, GOLD.darkened(0.15f));
    canvas.polygon(_ring(half, 0), GOLD);
    canvas.polygon(_ring(half * 0.94f, 0), GOLD.darkened(0.45f));
    canvas.polygon(_ring(half * 0.91f, 0), Livery::CUT);
    const Polygon rim = _ring(half * 0.9f, 0);
    const Color near = _color.lightened(0.2f).with_alpha(0.62f), far = _color.with_alpha(0.05f);
    std::vector<Vertex> light;
    for (int i = 0; i < SIDES; ++i)
      light.insert(light.end(), {{_middle(0), {}, near}, {rim[i], {}, far}, {rim[(i + 1) % SIDES], {}, far}});
    canvas.triangles(light);
    for (float share : {0.82f, 0.6f}) canvas.polyline(_ring(half * share, 0), _color.with_alpha(0.3f), 1.5f, true);
  }

 private:
  static constexpr int SIDES = 24;
  Vec2 _middle(float below) const { return {size().x / 2, 0.42f * size().y + below}; }
  Polygon _ring(Vec2 half, float below) const {
    Polygon ring;
    for (int i = 0; i < SIDES; ++i) {
      const float angle = 2 * PI * (i + 0.5f) / SIDES;
      ring.push_back(_middle(below) + Vec2(std::cos(angle), std::sin(angle)) * half);
    }
    return ring;
  }
  // Only the front half is visible. The side that a facet faces decides how bright it is.
  void _wall(Canvas& canvas, Vec2 half, float below, float height, Color color) const {
    const Polygon top = _ring(half, below);
    for (int i = 0; i < SIDES / 2; ++i) {
      const Vec2 a = top[i], b = top[(i + 1) % SIDES], down{0, height};
      const float lit = 0.5f - 0.5f * std::cos(PI * (i + 1) / (SIDES / 2.0f));  // the lamp stands on the left
      canvas.polygon({a, b, b + down, a + down}, color.darkened(0.5f).mixed(color.lightened(0.2f), lit));
    }
  }
  const Color _color;
};

// The title stands between two lines, each with a nib that points at it.
class RewardReveal::TitleLines : public Control {
 public:
  TitleLines() { pointer = Pointer::ignore; }
  void draw(Canvas& canvas) override {  // its width is the title's
    constexpr Color GOLD = Palette::PALE_GOLD;
    constexpr float LENGTH = 230, APART = 28;
    constexpr Vec2 NIB{14, 5};
    const float y = size().y / 2;
    for (const float side : {-1.0f, 1.0f}) {
      const float near = size().x / 2 + side * (size().x / 2 + APART), far = near + side * LENGTH;
      const Color none = GOLD.with_alpha(0);
      canvas.polygon({{near, y - 1}, {far, y - 1}, {far, y + 1}, {near, y + 1}}, {GOLD, none, none, GOLD});
      canvas.polygon(
          {{near, y}, {near + side * NIB.x, y - NIB.y}, {near + side * 2 * NIB.x, y}, {near + side * NIB.x, y + NIB.y}},
          GOLD.lightened(0.3f));
    }
  }
};

RewardReveal* RewardReveal::open(Control* host, Reward reward) {
  if (!host || !host->shown()) return nullptr;
  auto& reveal = host->add<RewardReveal>(std::move(reward));
  reveal.set_theme(host->theme() ? host->theme() : UITheme::make());
  reveal._fill_window();
  Stage::get().on_resized.connect(reveal, [&reveal] { reveal._fill_window(); });
  reveal._animate();
  Sfx::play_moment("reward");
  return &reveal;
}

RewardReveal::RewardReveal(Reward reward)
    : _reward(std::move(reward)), _color(_reward.color.value_or(UITheme::REWARD)) {
  name = NAME;
  set_screen_placed(true);
  set_layer(LAYER, true);
  _build();
  FocusKit::attach_modal(*this, [this] { return _continue; });
}

// ----- Building

void RewardReveal::_build() {
  _shade = &add<ColorBox>(Color(0.02f, 0.012f, 0.05f));
  _shade->set_alpha(SHADE);
  _shade->pointer = Pointer::ignore;
  _shade->cover();
  // A darker middle, where the screen behind would shine through the shade
  _dark = &adopt(ImpactArt::radial_glow(Color(0.02f, 0.012f, 0.05f), {100, 100}));
  _rays = &add<LightRays>(_color);
  _dais = &add<Dais>(_color);
  _item = &adopt(_made_item());
  _item->name = "Item";
  _item->set_pointer_below(Pointer::ignore);
  _build_texts();
  _continue = &adopt(
      UITheme::button(or_text(_reward.button, "pack_opening.continue"), UITheme::BUTTON_PRIMARY, [this] { finish(); }));
  _continue->name = "Continue";
  _continue->override_font_size("font_size", TouchKit::scaled(20));
  _continue->set_minimum({std::max(TouchKit::scaled(260), 160.0f), std::max(TouchKit::scaled(62), 48.0f)});
}

std::unique_ptr<Control> RewardReveal::_made_item() {
  constexpr Vec2 PICTURE{180, 180};
  if (!_reward.card->empty()) {
    auto card = CardView::ghost_of(_reward.card, {.place = CardPlace::list, .art_only = true, .face_sway = 0});
    card->set_size(CardView::SIZE);
    _item_scale = CARD_SCALE;
    _figure = LeaningFigure::add_to(*card);
    return card;
  }
  if (!_reward.pack.empty()) {
    auto pack = std::make_unique<PackView>(_reward.pack, PackFinishes::kind_default(_reward.pack));
    pack->set_size({0.64f * CardView::SIZE.y, CardView::SIZE.y});
    _item_scale = CARD_SCALE;
    return pack;
  }
  if (_reward.picture) {
    auto picture = std::make_unique<PictureBox>(_reward.picture);
    picture->set_size(PICTURE);
    return picture;
  }
  constexpr size_t SHORT = 4;
  auto text = DisplayName::make(_reward.text, length(_reward.text) <= SHORT ? 64 : 40,
                                Color(1, 1, 1).mixed(_color.lightened(0.35f), 0.3f));
  text->set_wrap(Wrap::words);
  text->set_size({std::min(0.7f * Stage::get().size().x, 640.0f), 140});
  return text;
}

void RewardReveal::_build_texts() {
  _title = &adopt(DisplayName::make(or_text(_reward.title, "reward_reveal.you_got"), 52,
                                    Color(1, 1, 1).mixed(_color.lightened(0.35f), 0.35f)));
  _title->name = "Title";
  _title->set_uppercase(true);
  _lines = &add<TitleLines>();
  _subtitle = &add_line(*this, _reward.subtitle, 20, UITheme::MUTED.lightened(0.35f),
                        {.align = Align::center, .across = Align::center});
  _progress_text =
      &add_line(*this, _reward.progress_text, 17, UITheme::TEXT, {.align = Align::center, .across = Align::center});
  if (!_reward.progress) return;
  auto bar = ProgressUI::plain_bar(_color);
  bar->set_value(std::clamp(*_reward.progress, 0.0f, 1.0f));
  bar->name = "Progress";
  _progress = &adopt(std::move(bar));
}

// ----- Places

// In a tall window everything is larger.
void RewardReveal::_fill_window() {
  constexpr float TALL_WIDTH = 600;
  const Vec2 window = Stage::get().size();
  const float zoom = Screen::portrait_zoom(window, TALL_WIDTH, Screen::TALL);
  set_scale({zoom, zoom});
  set_rect({{}, window / zoom});
}

void RewardReveal::_lay_out() {
  const Vec2 area = size();
  if (!_continue || area.x <= 0 || area.y <= 0) return;
  const Sides& safe = TouchKit::insets;
  const float across = area.x - safe.left - safe.right - 40, top = std::max(0.09f * area.y, 20.0f);
  _title->set_rect({safe.left + 20, top, across, 80});
  const float written = std::min(across, _title->minimum_size().x);
  _lines->set_rect({safe.left + 20 + (across - written) / 2, top, written, 80});
  _subtitle->set_rect({safe.left + 20, top + 84, across, 30});

  const Vec2 button = _continue->minimum_size();
  const float foot = area.y - safe.bottom - std::max(0.06f * area.y, 18.0f) - button.y;

  // In a low window the item shrinks to fit between texts and button.
  constexpr float ABOVE = 16, BELOW = 44;
  const float from = _subtitle->text().empty() ? _title->rect().bottom() : _subtitle->rect().bottom() + ABOVE;
  const float fits = std::min(1.0f, (foot - BELOW - from) / (_item->size().y * _item_scale));
  const float scale = _item_scale * fits;
  const Vec2 middle(area.x / 2, fits < 1 ? (from + foot - BELOW) / 2 : 0.48f * area.y);
  const float side = 1.05f * std::max(area.x, area.y), dark = 1.6f * side;
  _rays->set_rect({middle - Vec2(side, side) / 2, {side, side}});
  _dark->set_rect({middle - Vec2(dark, dark) / 2, {dark, dark}});
  _item->set_position(middle - _item->size() / 2);
  _item->set_pivot(_item->size() / 2);
  _item->set_scale({scale, scale});

  const float wide = std::clamp(0.42f * area.x, 300.0f, 520.0f), high = 0.26f * wide;
  const float dais = middle.y + _item->size().y / 2 * CARD_SCALE * fits - 0.42f * high;
  _dais->set_rect({(area.x - wide) / 2, dais, wide, high});
  const float below = dais + high + 36;
  if (_progress) {
    const float bar = std::min(0.38f * area.x, 360.0f);
    _progress->set_rect({(area.x - bar) / 2, below, bar, 16});
  }
  _progress_text->set_rect({area.x / 2 - 120, below + 22, 240, 26});
  _continue->set_rect({{(area.x - button.x) / 2, foot}, button});
}

void RewardReveal::_animate() {
  constexpr double LANDS = 0.3;
  if (_figure && !Fx::flights_on()) return _figure->lean_out();
  if (!Fx::flights_on()) return;
  after(LANDS, [this] {
    ImpactArt::splinters(*this, to_global(size() / 2), _color.lightened(0.3f), 30, 0.3f * size().x, 1.0);
    if (_figure) _figure->lean_out();
  });
  _rays->spin(true);
  tween(*this).from_to(0.12, alpha_of(*_shade), 0.0f, SHADE);
  tween(*this).from_to(0.14, alpha_of(*_rays), 0.0f, 1.0f);
  tween(*this).from_to(0.12, alpha_of(*_title), 0.0f, 1.0f).delay(0.05);
  tween(*this).from_to(0.12, alpha_of(*_continue), 0.0f, 1.0f).delay(0.18);
  _title->set_alpha(0), _continue->set_alpha(0);
  // Animates the display scale, which a resize doesn't change.
  _item->display().scale = {0.35f, 0.35f};
  tween(*_item).from_to(0.09, alpha_of(*_item), 0.0f, 1.0f);
  tween(*_item)
      .to(0.16, zoom_of(*_item), Vec2(1.08f, 1.08f))
      .curve(Curve::back_out)
      .to(0.12, zoom_of(*_item), Vec2(1, 1))
      .curve(Curve::sine_out);
  tween(*_item)
      .to(1.1, turn_of(*_item), 0.05f)
      .curve(Curve::sine_in_out)
      .to(1.2, turn_of(*_item), -0.05f)
      .curve(Curve::sine_in_out)
      .to(0.9, turn_of(*_item), 0.0f)
      .curve(Curve::sine_in_out)
      .loops();
}

void RewardReveal::finish() {
  constexpr double FADES = 0.4;
  if (std::exchange(_done, true)) return;
  Stage::get().end_double_press();
  const auto go_on = _reward.on_continue;
  finished();
  if (go_on) go_on();
  if (!Fx::flights_on()) return free_later();
  tween(*this).to(FADES, alpha_of(*this), 0.0f).call([this] { free_later(); });
}

}  // namespace qm

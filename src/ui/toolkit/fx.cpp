#include "ui/toolkit/fx.h"

#include <algorithm>
#include <map>

#include "base/config_file.h"
#include "base/platform.h"
#include "core/settings.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "scene/viewport.h"
#include "ui/toolkit/effect_target.h"

namespace qm {

namespace {

struct State {
  bool reduced = false, loaded = false;
  std::map<std::string, MaterialRef, std::less<>> shaders;  // null: the shader is missing
  TextureRef dot;
};
State& state() {
  static State kept;
  static const auto forget = [] {
    state() = {};
    Fx::force_shaders = Fx::force_tweens = -1;
  };
  static const bool registered = (on_reset(forget), true);
  (void)registered;
  return kept;
}

bool decided(int forced) { return forced >= 0 ? forced == 1 : !no_display(); }

struct NamedCategory {
  std::string_view name, category;
};
constexpr NamedCategory LANE_CATEGORY[] = {
    {"bastion", "shield"},      {"regen", "heal"},    {"breach", "damage"}, {"energy", "energy"},
    {"deploy", "mana"},         {"unstable", "burn"}, {"foundry", "mana"},  {"parade_ground", "shield"},
    {"dark_forest", "silence"}, {"crypt", "health"},
};
constexpr std::string_view OWN_NUMBERS[] = {"heal", "shield", "buff", "debuff", "poison", "burn", "energy"};

// The outline of a card, in a box of 100 by 146.4.
constexpr Vec2 CARD_UNITS{100, 146.4f};
constexpr Vec2 CARD_CORNERS[] = {{4.2f, 22.14f},   {50, 4.2f},   {95.8f, 22.14f},
                                 {95.8f, 124.26f}, {50, 142.2f}, {4.2f, 124.26f}};
Polygon usual_card_outline(Vec2 box) {
  const float scale = std::min(box.x / CARD_UNITS.x, box.y / CARD_UNITS.y);
  Polygon outline;
  for (Vec2 corner : CARD_CORNERS) outline.push_back((corner - CARD_UNITS * 0.5f) * scale + box * 0.5f);
  return outline;
}

}  // namespace

int Fx::force_shaders = -1;
int Fx::force_tweens = -1;
Polygon (*Fx::card_outline)(Vec2) = usual_card_outline;

// Switches

bool Fx::is_reduced() {
  State& now = state();
  if (!now.loaded) now.loaded = true, now.reduced = Settings::flag("reduce_effects");
  return now.reduced;
}

void Fx::set_reduced(bool on, bool save) {
  state().loaded = true, state().reduced = on;
  if (save) Settings::save("reduce_effects", on);
}

bool Fx::shaders_on() { return decided(force_shaders); }
bool Fx::tweens_on() { return decided(force_tweens); }

// How hard a hit feels

int Fx::damage_tier(int amount) { return amount >= 7 ? 3 : amount >= 5 ? 2 : amount >= 3 ? 1 : 0; }

float Fx::shake_strength(int amount) { return scale_shake(std::min(3 + 1.5f * static_cast<float>(amount), 14.0f)); }

double Fx::hit_stop_seconds(int amount, double pace) {
  if (is_reduced() || !is_heavy(amount)) return 0;
  return (damage_tier(amount) == 3 ? HIT_STOP_HUGE : HIT_STOP_BIG) * pace;
}

std::vector<Vec2> Fx::shake_points(float strength, Vec2 direction, int steps, Rng& rng) {
  const auto within = [&rng](double most) { return static_cast<float>(rng.real(-most, most)); };
  const bool aimed = direction.length() > 1e-5f;
  const Vec2 axis = direction.normalized(), across{axis.y, -axis.x};
  std::vector<Vec2> points;
  for (int i = 0; i < steps; ++i) {
    const float reach = strength * (1 - static_cast<float>(i) / static_cast<float>(steps));
    if (aimed) {
      points.push_back((axis * (i % 2 == 0 ? 1 : -0.6f) + across * within(0.25)) * reach);
    } else {
      const float x = within(1), y = within(1);
      points.push_back(Vec2{x, y} * reach);
    }
  }
  return points;
}

int Fx::particle_count(int count) {
  const float share = is_reduced() ? 0.35f : 1;
  return std::max(2, static_cast<int>(round_half_away(static_cast<float>(std::min(count, 40)) * share)));
}

bool Fx::wants_slash(bool on_base, int amount) {
  return motion_on() && amount > 0 && (on_base || damage_tier(amount) >= 1);
}

Fx::SlashParams Fx::slash_params(int amount) {
  const int tier = damage_tier(amount);
  const auto t = static_cast<float>(tier);
  return {0.1f + 0.03f * t, 0.6f + 0.12f * t, 1.4f + 0.4f * t, 0.26 + 0.04 * tier, tier >= 2};
}

// Colors

Fx::KillStyle Fx::kill_style(std::string_view cause) {
  if (cause == "burn") return {{1, 0.45f, 0.1f}, {1, 0.9f, 0.5f}, 2.5f};
  if (cause == "poison") return {{0.3f, 0.95f, 0.2f}, {0.65f, 1, 0.4f}, 1.5f};
  return {TextColors::color("damage"), {1, 0.85f, 0.9f}, 1.7f};
}

Color Fx::lane_tint(std::string_view effect) {
  for (const NamedCategory& lane : LANE_CATEGORY)
    if (lane.name == effect) return TextColors::color(lane.category);
  return TextColors::color("neutral");
}

std::string_view Fx::number_category(std::string_view kind) {
  if (kind == "heal_base") return "heal";
  const auto* own = std::find(std::begin(OWN_NUMBERS), std::end(OWN_NUMBERS), kind);
  return own == std::end(OWN_NUMBERS) ? "damage" : *own;
}

// What effects draw with

MaterialRef Fx::shader(std::string_view name) {
  auto& shaders = state().shaders;
  const auto known = shaders.find(name);
  return known != shaders.end() ? known->second : shaders.emplace(name, Material::load(name)).first->second;
}

MaterialRef Fx::material(std::string_view name) {
  const MaterialRef program = shader(name);
  return program ? program->copy() : std::make_shared<Material>();
}

TextureRef Fx::dot() {
  TextureRef& dot = state().dot;
  if (!dot) dot = radial_gradient({{0, {1, 1, 1}}, {1, {1, 1, 1, 0}}}, DOT_SIZE);
  return dot;
}

void Fx::warm_up(Control& host) { warm_up(host, {std::begin(WARMED), std::end(WARMED)}); }

void Fx::warm_up(Control& host, const std::vector<std::string_view>& shaders) {
  if (!shaders_on() || !host.shown()) return;
  // What a software renderer compiles depends on the texture too: effects lie on plain boxes or on card faces, which
  // are drawn pixel for pixel and have odd sizes.
  constexpr Vec2 SIZE{11, 13};
  ColorBox blank;
  const TextureRef face = compose(blank, SIZE, SIZE * Stage::get().pixels_a_unit(), false);
  std::vector<Ref<Control>> pieces;
  for (const std::string_view name : shaders)
    for (Control* piece : {static_cast<Control*>(&host.add<ColorBox>()),
                           static_cast<Control*>(&host.add<PictureBox>(face, PictureBox::Mode::stretch))}) {
      piece->material = material(name);
      piece->set_size(SIZE);
      pieces.emplace_back(*piece);
    }
  ParticleLook look;
  look.amount = 2, look.released_at_once = 1;
  look.texture = dot(), look.blend = ADDITIVE;
  pieces.emplace_back(host.add<Particles>(look));
  for (const Ref<Control>& piece : pieces) {
    piece->pointer = Pointer::ignore;
    piece->set_screen_placed(true);  // a container leaves it alone
    piece->set_position(host.to_global({4, 4}));
    piece->set_alpha(0.02f);
  }
  host.tasks().start([pieces]() -> Task<> {
    co_await real_seconds(0.5);
    for (const Ref<Control>& piece : pieces)
      if (piece) piece->free_later();
  });
}

// Where an effect plays

Rect Fx::rect_of(const Control& control) {
  if (const auto* target = dynamic_cast<const EffectTarget*>(&control))
    if (const Rect own = target->effect_rect(); !own.empty()) return own;
  const Rect stored = control.mark<Rect>(SCREEN_RECT_META);
  return stored.empty() ? control.global_rect() : stored;
}

void Fx::set_screen_rect(Control& control, const Rect& rect) {
  if (rect.size == Vec2{}) return control.remove_mark(SCREEN_RECT_META);
  control.set_mark(SCREEN_RECT_META, rect);
}

Polygon Fx::card_silhouette(const Control& view) {
  constexpr float GROWTH = 0.07f;
  constexpr size_t MOST_POINTS = 12;
  const Vec2 size = view.size();
  if (size.x < 1 || size.y < 1) return {};
  const auto* target = dynamic_cast<const EffectTarget*>(&view);
  Polygon base = target ? target->card_polygon() : Polygon();
  if (base.empty()) base = card_outline(size);
  std::vector<Polygon> grown = shapes::grown(base, std::min(size.x, size.y) * GROWTH);
  return grown.size() == 1 && grown[0].size() <= MOST_POINTS ? grown[0] : base;
}

void Fx::apply_silhouette(Material& material, const Polygon& polygon, Vec2 size, Vec2 pixels) {
  constexpr size_t LEAST = 3, MOST = 12;
  if (polygon.size() < LEAST || polygon.size() > MOST || size.x < 1 || size.y < 1) return;
  Polygon shares;
  for (Vec2 point : polygon) shares.push_back(point / size);
  const bool turns = shapes::signed_area(shares) > 0, usual = shapes::signed_area(card_outline({100, 100})) > 0;
  shares.resize(MOST);
  material.set("use_mask", 1);
  material.set("poly_count", static_cast<int>(polygon.size()));
  material.set("poly", std::move(shares));
  material.set("poly_sign", turns == usual ? 1.0f : -1.0f);
  material.set("mask_px", pixels == Vec2{} ? size : pixels);
}

}  // namespace qm

#include "ui/shows/cinematic_scene.h"

#include <algorithm>

#include "scene/particles.h"
#include "scene/tween.h"
#include "ui/cards/card_view.h"
#include "ui/cards/scene_dress.h"
#include "ui/effects/impact_art.h"
#include "ui/toolkit/fx.h"

namespace qm {

CinematicScene::CinematicScene(CardRef card, Vec2 view) {
  name = "CinematicScene";
  set_size(view);
  _add_card(card, SceneDress::accent_of(card));
  SceneDress::add_name(*this, card, view);
}

void CinematicScene::_add_card(CardRef card, Color accent) {
  constexpr Color PLATE{0.04f, 0.035f, 0.11f};
  constexpr double TURNS = 42;
  constexpr float FULL_TURN = 6.2831853f;
  add<ColorBox>(PLATE).cover();
  const float side = 1.1f * std::max(size().x, size().y);
  Control& glow = adopt(ImpactArt::radial_glow(accent, {side, side}));
  glow.set_position((size() - Vec2(side, side)) / 2);
  glow.set_alpha(0.5f);
  Control& rays = adopt(ImpactArt::rays(size(), accent.with_alpha(0.16f)));
  rays.set_alpha(0.9f);
  tween(rays).from_to(TURNS, rotation_of(rays), 0.0f, FULL_TURN).loops();
  CardView& face = adopt(CardView::ghost_of(card));
  const float scale = std::clamp(0.62f * size().y / CardView::SIZE.y, 1.2f, 2.4f);
  face.set_pivot(CardView::SIZE / 2);
  face.set_scale({scale, scale});
  face.set_position(size() * Vec2(0.5f, 0.46f) - CardView::SIZE / 2);
}

void CinematicScene::add_air(Control& scene, Color accent) {
  const Vec2 view = scene.size();
  auto& air = scene.add<Control>();
  air.name = AIR;
  air.cover();
  if (const MaterialRef vignette = Fx::shader("vignette")) {
    vignette->set("strength", 0.5f);
    vignette->set("inner", 0.45f);
    auto& dark = air.add<ColorBox>();
    dark.cover();
    dark.material = vignette;
  }
  ParticleLook look;
  look.amount = Fx::particle_count(20);
  look.lifetime = 2.6, look.run_ahead = 1.4;
  look.one_shot = false;
  look.box = view / 2;
  look.spread = 0.61f;
  look.gravity = {0, -10};
  look.speed_min = 8, look.speed_max = 34;
  look.size_min = 0.4f * Fx::DOT_SIZE, look.size_max = 1.2f * Fx::DOT_SIZE;
  look.color = accent.lightened(0.25f);
  look.texture = Fx::dot(), look.blend = Fx::ADDITIVE;
  air.add<Particles>(look).set_position(view / 2);
}

}  // namespace qm

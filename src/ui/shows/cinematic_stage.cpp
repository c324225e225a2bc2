/*
 * Covers the screen with one card, plays three timed beats on it and removes itself. `play` puts
 * the stage under the host and starts the coroutine `_run`, which calls one `_show_` method for
 * each beat and waits after it. The end of that run, a press and `dismiss` all lead to `_close`,
 * which does its work once. The host's mark refers to the running stage, so that `shows` and
 * `dismiss` can find it.
 */
#include "ui/shows/cinematic_stage.h"

#include "core/i18n.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "ui/cards/mastery_crest_fx.h"
#include "ui/cards/scene_dress.h"
#include "ui/effects/impact_art.h"
#include "ui/effects/impact_fx.h"
#include "ui/shows/cinematic_scene.h"
#include "ui/shows/play_takeover.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/sfx.h"

namespace qm {

// ----- Beginning and end

bool CinematicStage::shows(const Control& host) { return host.mark<Ref<CinematicStage>>(MARK).alive(); }

// Counts as an end without the player: `finished` is emitted, `skipped` is not.
void CinematicStage::dismiss(Control& host) {
  if (const auto running = host.mark<Ref<CinematicStage>>(MARK)) running->_close(false);
}

CinematicStage* CinematicStage::play(Control& host, CardRef card, const CinematicOptions& options) {
  // A refusal comes before `dismiss`, so a stage that already runs goes on when this returns null.
  if (!host.in_tree() || card->empty() || !Fx::flights_on()) return nullptr;
  dismiss(host);
  auto& stage = host.add<CinematicStage>(host, card, options);
  host.set_mark(MARK, Ref<CinematicStage>(stage));
  if (Control* focused = Stage::get().focused()) focused->release_focus();  // or it would take the key that skips
  stage.start(stage._run());
  return &stage;
}

CinematicStage::CinematicStage(Control& host, CardRef card, const CinematicOptions& options)
    : _card(card),
      _pace(std::max(options.pace, 0.01)),
      _accent(SceneDress::accent_of(card)),
      _provider(options.scene_provider),
      _host(host),
      _target(options.target) {
  name = NAME;
  set_screen_placed(true);
  set_rect({{}, Stage::get().size()});
  set_layer(Fx::OVER_CHROME_Z + 5);
  join_group(MasteryCrestFx::CINEMATIC_GROUP);
  listen(late);
  InputHub::set_hints(*this, {{std::string(GameInput::CONFIRM), tr("hints.skip")}});
}

void CinematicStage::skip() { _close(true); }

void CinematicStage::_close(bool by_player) {
  if (_beat == Beat::done) return;
  // Set before the signals, so that a listener that calls `skip` or `dismiss` does not end the
  // show a second time.
  _beat = Beat::done;
  // By now the mark may belong to another stage, which must keep it.
  if (_host && _host->mark<Ref<CinematicStage>>(MARK).get() == this) _host->remove_mark(MARK);
  free_later();
  Stage::get().end_double_press();
  if (by_player) skipped.emit();
  finished.emit();
}

void CinematicStage::input(InputEvent& event) {
  const bool press = event.type == InputEvent::Type::mouse_button || event.type == InputEvent::Type::touch;
  if (!press || !event.pressed) return;
  event.take();
  skip();
}

void CinematicStage::late_input(InputEvent& event) {
  if (!Actions::pressed(event, GameInput::CONFIRM) && !GameInput::is_cancel(event)) return;
  event.take();
  skip();
}

// ----- The beats

Task<> CinematicStage::_run() {
  _show_panel();
  co_await seconds(PANEL_TIME * _pace);
  _show_scene();
  co_await seconds(SCENE_TIME * _pace);
  _show_flash();
  co_await seconds(FLASH_TIME * _pace);
  // At a pace of 1 this comes after 0.34 + 1.1 + 0.26 = 1.7 seconds.
  _close(false);
}

void CinematicStage::_show_panel() {
  constexpr Color SHADE{0.02f, 0.012f, 0.05f};
  _beat = Beat::panel;
  Sfx::play_moment("reveal");
  // Must be the first child: `_show_scene` keeps the front one and drops the rest.
  auto& shade = add<ColorBox>(SHADE);
  shade.cover();
  shade.set_alpha(0);
  tween(shade).to(0.08 * _pace, alpha_of(shade), 0.92f);
  Control& rays = adopt(ImpactArt::rays(size(), _accent.with_alpha(0.18f)));
  rays.set_alpha(0);
  tween(rays).to(0.08 * _pace, alpha_of(rays), 1.0f);

  // About half the height, within limits: 374 at a height of 720, and 560 at 1080, where the share
  // alone would give 561.6.
  const float side = std::clamp(0.52f * size().y, 260.0f, 560.0f);
  Control& bubble = adopt(ImpactArt::comic_bubble(tr("battle.reveal_boom"), _accent.lightened(0.1f), side));
  bubble.set_position((size() - Vec2(side, side)) / 2);
  bubble.set_scale({0.35f, 0.35f});
  bubble.set_alpha(0);
  // The first three steps take 0.22. The slow turn after them is as long as the whole beat, so the
  // scene replaces the bubble while it still moves.
  tween(bubble)
      .to(0.05 * _pace, alpha_of(bubble), 1.0f)
      .to(0.1 * _pace, scale_of(bubble), Vec2(1.08f, 1.08f))
      .curve(Curve::back_out)
      .to(0.07 * _pace, scale_of(bubble), Vec2(1, 1))
      .curve(Curve::sine_out)
      .to(PANEL_TIME * _pace, rotation_of(bubble), 0.09f)
      .curve(Curve::sine_in_out);
  set_pointer_below(Pointer::ignore);
  pointer = Pointer::stop;
}

void CinematicStage::_show_scene() {
  constexpr float GROWN = 1.06f;
  constexpr double COMES = 0.1;
  _beat = Beat::scene;
  while (children().size() > 1) children().back()->free_later();
  // The shade stays until the scene covers everything. It is opaque by now, or the whole board would be drawn below.
  Control& shade = *children().front()->as_control();
  shade.set_alpha(1);
  // The scene's fade ends at the same time. The reference covers the case that the shade is gone
  // when the timer fires.
  after(COMES * _pace, [shade = Ref<Control>(shade)] {
    if (shade) shade->hide();
  });
  auto& scene = add<Control>();
  scene.cover();
  scene.set_pivot(size() / 2);
  std::unique_ptr<Control> picture = _provider ? _provider(_card) : nullptr;
  if (!picture) picture = std::make_unique<CinematicScene>(_card, size());
  scene.adopt(std::move(picture)).cover();
  // Added after the picture and so above it, whichever source the picture has. `_show_flash` finds
  // it by its name.
  CinematicScene::add_air(scene, _accent);
  scene.set_pointer_below(Pointer::ignore);
  scene.pointer = Pointer::ignore;
  scene.set_alpha(0);
  // Shrinks from 1.06 to its true size, so it is never smaller than the screen and its edges stay
  // out of sight.
  tween(scene)
      .to(COMES * _pace, alpha_of(scene), 1.0f)
      .with()
      .from_to(SCENE_TIME * _pace, scale_of(scene), {GROWN, GROWN}, {1, 1})
      .curve(Curve::sine_out);
}

// The scene gives way to the board, where the card is by now. Both are drawn for a moment, so the scene drops its air
// first.
void CinematicStage::_show_flash() {
  constexpr Vec2 LIGHT{1700, 1700};
  constexpr double SCENE_GOES = 0.06;
  _beat = Beat::flash;
  Sfx::play_moment("boom");
  // Runs before the lines and the light are added, or they would fade out with the scene.
  for (const auto& child : children()) {
    Control& part = *child->as_control();
    if (Node* air = part.find(CinematicScene::AIR)) air->free_later();
    tween(part).to(SCENE_GOES * _pace, alpha_of(part), 0.0f);
  }
  Fx::screen_flash(*this, 0.85f, _pace);
  Control& lines = adopt(ImpactArt::speed_lines(size()));
  lines.set_alpha(0);
  tween(lines).to(0.06 * _pace, alpha_of(lines), 0.9f);
  if (!_target) return;
  const Vec2 slot = to_local(Fx::rect_of(*_target).center());
  Control& light = adopt(ImpactArt::radial_glow({1, 1, 1}, LIGHT));
  light.blend = Fx::ADDITIVE;
  light.set_position(slot - LIGHT / 2);
  // Lasts as long as the beat, so the light has faded when `_close` removes the stage.
  tween(light).to(FLASH_TIME * _pace, alpha_of(light), 0.0f).curve(Curve::quad_in);
  adopt(ImpactArt::burst(slot, _accent.lightened(0.25f), 30));
}

}  // namespace qm

/*
 * Renders a card once into an offscreen picture and lets a material tilt that picture toward the
 * pointer. The constructor builds the card and sets the material's fixed values; update() then
 * eases the lean and passes it on each time. The picture stays invisible until the third update.
 */
#include "ui/cards/tilt_overlay.h"

#include <algorithm>
#include <cmath>

#include "scene/stage.h"
#include "scene/viewport.h"
#include "scene/widgets.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

TiltOverlay::TiltOverlay(Vec2 size, const std::function<std::unique_ptr<Control>()>& make_card, float foil_strength)
    : card_size(size) {
  constexpr float GLARE = 0.28f;
  static const ThemeRef THEME = UITheme::make();
  // The margin is added on both sides: a card 200 wide gets a control 232 wide, so its tilted
  // corners have room.
  const Vec2 padded = card_size * (1 + 2 * MARGIN);
  pointer = Pointer::ignore;
  set_layer(LAYER);
  set_minimum(padded), set_size(padded);

  _stage = &add<Viewport>(card_size * RENDER_SCALE, card_size);
  _stage->mipmaps = true;
  _stage->root().adopt(make_card()).set_theme(THEME);
  _stage->set_update(Viewport::Update::once);

  _picture = &add<PictureBox>(_stage->texture(), PictureBox::Mode::stretch);
  _picture->pointer = Pointer::ignore;
  _picture->cover();
  _picture->material = Fx::material("card_tilt_foil");
  _picture->material->set("margin", MARGIN);
  _picture->material->set("aspect", card_size.x / card_size.y);
  _picture->material->set("max_angle_deg", MAX_ANGLE);
  _picture->material->set("foil_strength", foil_strength);
  _picture->material->set("glare", GLARE);
  _picture->set_alpha(0);
  updates(true);
}

void TiltOverlay::update(double dt) {
  constexpr int SHOWN_IN = 3;
  // Testing for equality sends the signal a single time.
  if (++_frames == SHOWN_IN) _picture->set_alpha(1), ready_to_show.emit();
  Vec2 target;
  if (follow) {
    const Rect shown = global_rect();
    // Dividing by half the card as it appears on the screen, scaling included: for a card 200 wide
    // shown at double size, 200 pixels from the middle give 1.
    const Vec2 off = (Stage::get().pointer() - shown.center()) / (card_size / 2 * (shown.size / size()));
    target = {std::clamp(off.x, -1.0f, 1.0f), std::clamp(off.y, -1.0f, 1.0f)};
  }
  // The exponential makes the easing independent of the frame rate; at 60 frames a second it
  // covers about 21% of the remaining way.
  _lean = _lean.lerp(target, 1 - std::exp(-EASE_RATE * static_cast<float>(dt)));
  _picture->material->set("mouse_offset", _lean);
  _picture->redraw();
}

}  // namespace qm

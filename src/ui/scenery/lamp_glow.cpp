#include "ui/scenery/lamp_glow.h"

#include "scene/widgets.h"
#include "ui/toolkit/palette.h"

namespace qm {

void light_up(Control& button, bool on) {
  constexpr std::string_view NAME = "LampGlow";
  constexpr float WIDTH = 46, STRENGTH = 0.22f;
  auto* glow = button.child_as<Panel>(NAME);
  if (!glow) {
    const auto light = std::make_shared<FlatStyle>();
    light->fill = light->shadow_color = Palette::GLOW.with_alpha(STRENGTH);  // it shows through cut corners
    light->shadow_size = WIDTH;
    glow = &button.add<Panel>(light);
    glow->name = NAME;
    glow->pointer = Pointer::ignore;
    glow->behind_parent = true;
    glow->blend = Blend::add;
    glow->cover();
  }
  glow->set_visible(on);
}

}  // namespace qm

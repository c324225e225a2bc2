#include "ui/progress/reward_thing.h"

#include <algorithm>

#include "base/json.h"
#include "ui/toolkit/progress_ui.h"

namespace qm {

namespace {

std::string picture_of(const Json& reward) {
  const Color kind = ProgressUI::reward_color(reward);
  if (kind == ProgressUI::PACK) return get_text(reward, "pack") == "collection" ? "collection" : "standard";
  if (kind == ProgressUI::PRESET) return "finish";
  return kind == ProgressUI::DUST ? "dust" : "gold";
}

}  // namespace

RewardThing::RewardThing(const Json& reward, bool earned)
    : _picture(Texture::load("assets/ui/progress/reward_" + picture_of(reward) + ".png")), _earned(earned) {
  pointer = Pointer::ignore;
}

void RewardThing::draw(Canvas& canvas) {
  constexpr Color INK{0.42f, 0.4f, 0.66f};
  if (!_picture || _picture->height() <= 0) return;
  const float fit = std::min(size().x / _picture->width(), size().y / _picture->height());
  const Vec2 drawn = _picture->size() * fit;
  canvas.picture(_picture, {{(size().x - drawn.x) / 2, size().y - drawn.y}, drawn}, _earned ? Color(1, 1, 1) : INK);
}

}  // namespace qm

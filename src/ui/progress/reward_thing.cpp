#include "ui/progress/reward_thing.h"

#include <algorithm>

#include "base/json.h"
#include "core/player/pack_finishes.h"
#include "ui/toolkit/progress_ui.h"

namespace qm {

namespace {

std::string picture_of(const Json& reward) {
  const Color kind = ProgressUI::reward_color(reward);
  if (kind == ProgressUI::PACK) {  // as it stands in the shop
    const std::string pack = get_text(reward, "pack", "standard");
    return PackFinishes::entry(PackFinishes::kind_default(pack), pack).texture;
  }
  const char* const thing = kind == ProgressUI::PRESET ? "finish" : kind == ProgressUI::DUST ? "dust" : "gold";
  return "assets/ui/progress/reward_" + std::string(thing) + ".png";
}

}  // namespace

RewardThing::RewardThing(const Json& reward, bool earned)
    : _picture(Texture::load(picture_of(reward))), _earned(earned) {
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

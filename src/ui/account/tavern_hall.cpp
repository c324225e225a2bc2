#include "ui/account/tavern_hall.h"

#include <algorithm>

#include "cardkit/livery.h"
#include "scene/picture.h"
#include "ui/menu/menu_tavern.h"
#include "ui/menu/menu_tavern_upright.h"
#include "ui/menu/tavern_magic.h"

namespace qm {

namespace {

constexpr float SHIFT = 424, INK_FROM = 860, ONLY_INK_FROM = 1180, DESIGN_WIDTH = 1920;
constexpr float INTO_FORMS = 186;    // so far the ink may grow on after the forms' edge: their texts stay readable
constexpr Vec2 MAGIC{0.335f, 0.3f};  // shares of the painting's width and height, above its table

TextureRef ink_from(float begins, float full, bool downwards) {
  return linear_gradient({{0, Livery::NIGHT.with_alpha(0.12f)},
                          {begins, Livery::NIGHT.with_alpha(0.12f)},
                          {full, Livery::NIGHT},
                          {1, Livery::NIGHT}},
                         downwards);
}

}  // namespace

TextureRef TavernHall::painting() { return Texture::load(std::string(MenuTavern::BACKGROUND)); }

TavernHall::TavernHall() {
  name = "TavernHall";
  clip = Clip::rect;
  _painting = &add<PictureBox>(painting(), PictureBox::Mode::cover);
  _ink = &add<PictureBox>(nullptr, PictureBox::Mode::stretch);
  _magic = &add<TavernMagic>();
  set_pointer_below(Pointer::ignore);
}

void TavernHall::set_forms_from(float left) {
  if (_forms_from == left) return;
  _forms_from = left;
  _place();
}

void TavernHall::approach_menu(float way) {
  _way = way;
  _place();
}

void TavernHall::_place() {
  const Vec2 box = size();
  if (box.x < 1 || box.y < 1) return;
  const bool tall = box.y > box.x;
  const float half = std::min(MenuTavern::TABLE_AT.x, 1 - MenuTavern::TABLE_AT.x);  // of the painting, beside the table
  const float covers = box.x / 2 / half * MenuTavern::DESIGN_HEIGHT / DESIGN_WIDTH;
  const float height = tall ? std::max(box.y * TALL_SHARE, covers) : box.y;
  const Vec2 painting{height * DESIGN_WIDTH / MenuTavern::DESIGN_HEIGHT, height};
  // Wider windows show more of the painting, so that it still reaches the forms.
  const float more = std::clamp(box.x / box.y * MenuTavern::DESIGN_HEIGHT - DESIGN_WIDTH, 0.0f, SHIFT);
  const float table = tall ? box.x / 2 : painting.x * (MenuTavern::TABLE_AT.x - (SHIFT - more) / DESIGN_WIDTH);
  const Rect menu = tall ? MenuTavernUpright::painting_in(box) : Rect({}, box);
  const Vec2 at = Vec2{table - painting.x * MenuTavern::TABLE_AT.x, 0} * (1 - _way) + menu.position * _way;
  const Vec2 shown = painting + (menu.size - painting) * _way;
  _painting->set_rect({at, shown});
  _ink->set_rect({{}, box});
  _ink->set_alpha(1 - _way);
  const float unit = painting.x / DESIGN_WIDTH;
  const float only_ink = std::min((ONLY_INK_FROM + more) * unit, _forms_from + INTO_FORMS * unit);
  const float ink = std::max(only_ink - (ONLY_INK_FROM - INK_FROM) * unit, 0.0f);
  _ink->set_texture(tall ? ink_from(0.3f, 0.46f, true) : ink_from(ink / box.x, only_ink / box.x, false));
  const Vec2 magic = painting * MAGIC;
  const Vec2 foot = at + Vec2(MenuTavern::TABLE_AT) * shown;
  _magic->set_rect({{foot.x - magic.x / 2, foot.y - magic.y}, magic});
}

}  // namespace qm

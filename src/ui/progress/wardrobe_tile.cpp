/*
 * Shows one card back or avatar as a toggle button, with its picture on top, its name at the foot
 * and, if it needs a level, a lock chip in the corner. The constructor builds these parts once;
 * set_open then switches between the dimmed and the full look and changes the tooltip. The shelves
 * behind the tiles are drawn by a static method that reads the finished positions of a whole
 * container, so the tiles must have been laid out by then.
 */
#include "ui/progress/wardrobe_tile.h"

#include "cardkit/livery.h"
#include "core/i18n.h"
#include "core/player/cosmetics.h"
#include "scene/tween.h"
#include "ui/cards/avatar_view.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/rail.h"
#include "ui/cards/shelf_cell.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Vec2 TILE_BACK{112, 162}, TILE_AVATAR{112, 124}, BACK{84, 118};
constexpr float AVATAR_FACE = 80, TILE_WIDEN = 1.7f, TILE_TOP = 8, PAD = 8;
constexpr int LABEL_SIZE = 16, LABEL_MIN = 8;

}  // namespace

WardrobeTile::WardrobeTile(std::string of_kind, std::string of_id) : kind(std::move(of_kind)), id(std::move(of_id)) {
  const bool is_back = kind == "back";
  name = kind + "_" + id;
  set_toggle(true);
  Vec2 tile = is_back ? TILE_BACK : TILE_AVATAR;
  // Only the tile widens on touch devices, from 112 to 190.4, which leaves more room for the name;
  // the picture keeps its size.
  if (TouchKit::is_touch()) tile.x *= TILE_WIDEN;
  set_minimum(tile);
  const auto bare = std::make_shared<EmptyStyle>();
  const StyleRef worn = PanelArt::style("panel", PanelArt::look_for(UITheme::ACCENT)),
                 hover = UITheme::flat_box({1, 1, 1, 0.06f}, {1, 1, 1, 0.2f});
  override_style("normal", bare);
  override_style("hover", hover);
  override_style("pressed", worn);
  override_style("hover_pressed", worn);

  const Vec2 size = is_back ? BACK : Vec2(AVATAR_FACE, AVATAR_FACE);
  if (is_back)
    _art = &add<CardBackView>().setup(id);
  else
    _art = &add<AvatarView>(AVATAR_FACE).setup(id);
  _art->pin({0.5f, 0}, {-size.x / 2, TILE_TOP, size.x, size.y});

  _label = &adopt(UITheme::text_label(is_back ? Cosmetics::back_name(id) : Cosmetics::avatar_name(id), LABEL_SIZE,
                                      UITheme::TEXT, 600));
  _label->set_align(Align::center, Align::center);
  _label->set_anchors(0, 1, 1, 1);
  _label->set_offsets(PAD, -32, -PAD, -6);
  _fit_label();

  // Without a level above zero there is no chip and _lock stays null, which the code below and
  // set_open check for.
  if (const int level = Cosmetics::unlock_level(kind, id); level > 0) {
    _lock = &adopt(ProgressUI::chip("⊘ " + tr("profile.locked_level_n", level), ProgressUI::GOLD, false, 13));
    _lock->name = "Lock";
    _lock->set_position({2, 2});
  }
  // The parts cover much of the button, so they let the pointer through to it.
  for (Control* part : {_art, static_cast<Control*>(_label), static_cast<Control*>(_lock)})
    if (part) part->pointer = Pointer::ignore, part->set_pointer_below(Pointer::ignore);
}

// Tries sizes from 16 down to 8 until the name fits, and clips it if even 8 is too wide. The room
// comes from the tile's minimum width, so that must be set before: 112 leaves 96 between the
// margins.
void WardrobeTile::_fit_label() {
  const float room = custom_minimum().x - 2 * PAD;
  for (int size = LABEL_SIZE; size >= LABEL_MIN; --size) {
    _label->override_font_size("font_size", TouchKit::scaled_whole(static_cast<float>(size)));
    if (_label->minimum_width() <= room) break;
  }
  _label->set_clip_text(true);
}

void WardrobeTile::set_open(bool open) {
  constexpr float CLOSED = 0.35f;
  // The chip is left out, so it stays fully legible on a dimmed tile.
  for (Control* part : {_art, static_cast<Control*>(_label)}) part->set_alpha(open ? 1 : CLOSED);
  if (_lock) _lock->set_visible(!open);
  tooltip =
      open ? Cosmetics::source_text(kind, id) : tr("profile.unlocks_at_level_n", Cosmetics::unlock_level(kind, id));
}

void WardrobeTile::draw_shelves(Canvas& canvas, const Control& tiles) {
  constexpr Color SHADE = Livery::CUT;
  float last = -1;
  for (const auto& child : tiles.children()) {
    const auto* tile = dynamic_cast<const WardrobeTile*>(child.get());
    // Tiles of one row share the same y, so only the first visible one of a row draws a shelf:
    // positions 0, 0, 0, 170 give two. This relies on the children being in row order.
    if (!tile || !tile->visible() || tile->position().y == last) continue;
    last = tile->position().y;
    // The rail runs just under the picture, not under the name: for a card back 8 + 118 + 1 = 127
    // below the row's top.
    const float rail = last + tile->_art->rect().bottom() + 1, left = -6, right = tiles.size().x + 6;
    canvas.polygon({{left, last}, {right, last}, {right, rail}, {left, rail}},
                   {SHADE.with_alpha(0.55f), SHADE.with_alpha(0.55f), SHADE.with_alpha(0.1f), SHADE.with_alpha(0.1f)});
    draw_rail(canvas, {left, rail}, right - left);
  }
}

void WardrobeTile::shake() {
  if (!Fx::motion_on() || !Fx::tweens_on()) return;
  Tween& shaking = tween(*this);
  // The last step returns the shift to zero, so the tile ends where it was.
  for (const float x : {6.0f, -6.0f, 3.0f, 0.0f}) shaking.to(0.05, shift_of(*this), {x, 0});
}

}  // namespace qm

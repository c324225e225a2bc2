/*
 * Follows the selection in the hand: each change clears the old content, builds a large copy of
 * the card and fits it into the space above the hand. Across, the card's text stands beside it.
 * update() hides it while the cursor carries a card and places it again when that space has
 * changed.
 */
#include "ui/battle/held_card.h"

#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/hand_drawing.h"
#include "ui/board/drop_zones.h"
#include "ui/board/hand_fan.h"
#include "ui/cards/card_tooltip.h"
#include "ui/cards/card_view.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr double FADE = 0.12;

}  // namespace

HeldCard::HeldCard(Battle& battle) : _battle(battle) {
  constexpr int LAYER = 60;  // above the board and all that lies on it
  name = "HeldCard";
  pointer = Pointer::ignore;
  set_layer(LAYER);
  hide();
  updates(true);
}

// Uncovers the board while keys or a gamepad choose the card's place there. Follows the hand, which moves when a key
// press brings up the hints, and the coach's bubble above.
void HeldCard::update(double) {
  if (!children().empty()) set_visible(!_battle.extras().cursor->carries_card());
  // _place() made the height equal to the hand's top edge, so a difference means that the hand has
  // moved.
  if (visible() &&
      (_battle.ui.hand_zone->global_rect().top() != size().y || _battle.extras().tutorial->head() != _head))
    _place();
}

void HeldCard::follow_hand() {
  _battle.ui.hand_box->selection_changed.connect(*this, [this](int index) { _show(index); });
}

void HeldCard::_show(int hand_index) {
  constexpr Color NIGHT = Color::hex("05040e");
  constexpr float ABOVE_NAME = 90;  // the price must stay free
  // Cleared before the way out below: update() shows whatever has children, so leftovers would
  // come back after hide().
  clear();
  const CardRef card = _battle.hand_card(hand_index);
  if (!TouchKit::is_phone() || card->empty() || _battle.ui.hand_box->is_dragging()) return hide();
  add<ColorBox>(NIGHT.with_alpha(0.88f)).cover();
  _stand = &add<Control>();
  const bool upright = TouchKit::is_upright_phone();
  auto shown = CardView::ghost_of(card, {.place = upright ? CardPlace::held : CardPlace::shown, .face_sway = 0},
                                  _battle.hand().hand_stats(card), _battle.own_module(card));
  shown->show_cost(_battle.state()->preview_cost(card, _battle.local));
  const int missing = _battle.hand().missing_essence(card);
  if (missing > 0) {
    DisplayOffset& notice = shown->adopt(HandDrawing::essence_notice(missing)).display();
    notice.pixels = {0, ABOVE_NAME};
    notice.scale = {0.85f, 0.85f};  // as wide as the picture
  }
  _stand->adopt(std::move(shown));
  // _place() tells the two forms apart by the number of children, and takes the first for the card
  // and the last for the words.
  if (!upright) {
    auto& words = _stand->add<RichText>(CardTooltip::bbcode(card, true, false));
    for (const char* size : {"normal_font_size", "bold_font_size"}) words.override_font_size(size, 20);
  }
  set_pointer_below(Pointer::ignore);
  _place();
  // Read before show(), so that a change from one card to the next does not fade in again.
  const bool was_shown = visible();
  show();
  if (was_shown || !Fx::tweens_on()) return set_alpha(1);
  set_alpha(0);
  _fading = make_tween(*this);
  _fading->to(FADE, alpha_of(*this), 1.0f);
}

// Covers everything above the hand, between the panels in landscape
void HeldCard::_place() {
  constexpr float GAP = 12, BESIDE = 20, TEXT_WIDTH = 420;
  const Rect hand = _battle.ui.hand_zone->global_rect();
  const float foot = hand.top();
  _head = _battle.extras().tutorial->head();
  const Vec2 screen{hand.size.x, foot - _head};
  set_rect({hand.left(), 0, hand.size.x, foot});
  Control& card = *_stand->children().front()->as_control();
  const bool beside = _stand->children().size() > 1;
  // Across, of a width of 1200 the words take 440 and leave 760 for the card. A card scaled to 300
  // wide starts at 230, the words run from 550 to 970, and 230 remain on the right.
  const float text = beside ? BESIDE + TEXT_WIDTH : 0, widest = beside ? screen.x - text : screen.x * 0.86f;
  const float scale = std::min((screen.y - 2 * GAP) / CardView::SIZE.y, widest / CardView::SIZE.x);
  const Vec2 size = CardView::SIZE * scale;
  card.set_scale({scale, scale});
  const float left = (screen.x - size.x - text) / 2;
  card.set_position({left, _head + (screen.y - size.y) / 2});
  if (!beside) return;
  Control& words = *_stand->children().back()->as_control();
  const float height = words.minimum_height(TEXT_WIDTH);
  words.set_rect({left + size.x + BESIDE, _head + (screen.y - height) / 2, TEXT_WIDTH, height});
}

}  // namespace qm

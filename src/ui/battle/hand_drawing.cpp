/*
 * Each redraw first asks the session where the cards of the hand may go and stores the answers by
 * hand index. Then it matches widgets to cards, taking over those with an equal look and building
 * the rest. Other parts read the stored answers between redraws, so these are as old as the last
 * render().
 */
#include "ui/battle/hand_drawing.h"

#include "core/i18n.h"
#include "ui/battle/aiming.h"
#include "ui/board/hand_fan.h"
#include "ui/cards/card_thumbs.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

// What the rules allow

void HandDrawing::_ask_rules() {
  _cards.clear();
  for (size_t i = 0; i < _battle.me().hand.size(); ++i) _cards.push_back(_ask_about(static_cast<int>(i)));
  _can_evolve = false;
  for (int slot = 0; slot < _battle.slot_count() && !_can_evolve; ++slot)
    for (const EvolutionOption& option : _battle.session->evolution_options(_battle.local, slot))
      _can_evolve = _can_evolve || !option.error;
}

HandDrawing::Answers HandDrawing::_ask_about(int index) const {
  const CardRef card = _battle.me().hand[index];
  // Compared below as a whole text: a refusal worded exactly like this still counts as a target.
  const std::string too_costly = tr("battle.not_enough_mana_n_needed", card->cost);
  Answers answers;
  answers.affordable = _battle.state()->preview_cost(card, _battle.local) <= _battle.me().mana;
  for (const bool own : {true, false}) {
    // The own side comes first, so leaving the loop here skips just the rival's, whose answers
    // stay false.
    if (!own && !card->is_spell()) break;
    for (int slot = card->aims_at_base ? -1 : 0; slot < _battle.slot_count(); ++slot) {
      const std::string refusal = _battle.session->validate_order(_battle.local, index, slot, _battle.seat_of(own));
      // The base, slot -1, lands at place 0: own slot 2 is stored at valid[0][3], the rival's base
      // at valid[1][0].
      answers.valid[own ? 0 : 1][slot + 1] = refusal.empty();
      answers.has_target = answers.has_target || refusal.empty() || refusal == too_costly;
    }
  }
  return answers;
}

bool HandDrawing::valid_at(int index, int slot, bool own) const {
  return _has(index) && slot >= -1 && slot < MAX_SLOTS && _cards[index].valid[own ? 0 : 1][slot + 1];
}

std::string HandDrawing::obstacle(int index) const {
  if (can_play(index)) return {};
  // A missing target is named before missing mana, even when both apply. An index outside the hand
  // also ends here, before hand_card() is asked for it.
  if (!has_target(index)) return tr("hints.no_target");
  return tr("battle.not_enough_mana_n_needed", _battle.state()->preview_cost(_battle.hand_card(index), _battle.local));
}

// With an empty hand, an open evolution alone decides.
bool HandDrawing::nothing_left_to_play() const {
  for (size_t i = 0; i < _cards.size(); ++i)
    if (can_play(static_cast<int>(i))) return false;
  return !_can_evolve;
}

// The widgets

ShownStats HandDrawing::hand_stats(CardRef card) const {
  const CardRef module = _battle.own_module(card);
  if (!module) return {};
  const UnitPreview preview = _battle.state()->preview_unit(card, _battle.local, -1, module);
  ShownStats stats;
  stats.atk = preview.atk;
  stats.hp = preview.hp;
  stats.shield = preview.shield;
  return stats;
}

int HandDrawing::missing_essence(CardRef card) const {
  return card->essence_cost.present ? _battle.session->essence_plan(_battle.local, card->essence_cost).total_missing
                                    : 0;
}

std::unique_ptr<Control> HandDrawing::essence_notice(int missing, bool small) {
  constexpr Color FILL{0.08f, 0.03f, 0.03f, 0.92f}, BORDER{1, 0.5f, 0.45f}, TEXT{1, 0.62f, 0.55f};
  constexpr float TOP = 26, SIZE = 14, SMALL_SIZE = 30;
  auto notice = std::make_unique<Panel>(UITheme::flat_box(FILL, BORDER, 1, 6));
  notice->name = "EssenceShort";
  notice->pointer = Pointer::ignore;
  notice->fit(small ? Fit::end : Fit::center, Fit::begin);  // beside a large cost
  notice->display().pixels = {0, TOP};
  notice->set_layer(3);
  auto& text = notice->add<Label>(small ? fill("◆ -%d", {missing}) : tr("essence.missing_short_n", missing));
  text.pointer = Pointer::ignore;
  text.override_font_size("font_size", small ? SMALL_SIZE : SIZE);
  text.override_color("font_color", TEXT);
  return notice;
}

// Identifies everything that a card's widget shows. Definitions are shared, so their address identifies the card.
std::string HandDrawing::_look(CardRef card, int missing) const {
  const ShownStats stats = hand_stats(card);
  // An absent value is written as -1, so that it differs from a real 0. Price, place and
  // playability are left out, since render() sets them anew on kept widgets too.
  return fill("%s %d/%d/%d %s %d %s %d %d%d",
              {std::to_string(reinterpret_cast<uintptr_t>(card)), stats.atk.value_or(-1), stats.hp.value_or(-1),
               stats.shield, std::to_string(reinterpret_cast<uintptr_t>(_battle.own_module(card))), missing,
               CardThumbs::key(card), static_cast<int>(Fx::is_reduced()), static_cast<int>(TouchKit::is_phone()),
               static_cast<int>(TouchKit::is_upright_phone())});
}

std::unique_ptr<CardView> HandDrawing::_make_view(int index, int missing) const {
  const CardRef card = _battle.hand_card(index);
  auto view = std::make_unique<CardView>();
  view->name = "HandCard";
  if (!_battle.hand_is_open()) {
    const std::string back = _battle.session->cosmetic(_battle.local).card_back;
    view->adopt(CardView::back(back, UITheme::PLAYER));
    view->set_mark(FACE_DOWN, back);
    return view;
  }
  view->setup(
      card,
      {.hand_index = index, .board = &_battle.host, .place = CardPlace::hand, .art_face = true, .lazy_detail = true},
      hand_stats(card), _battle.own_module(card));
  if (missing > 0) view->adopt(essence_notice(missing, TouchKit::is_phone()));
  view->set_mark(ESSENCE_SHORT, missing);
  // The index comes with the signal instead of being captured, because a kept widget may later
  // stand at another place.
  view->clicked_card.connect([this](int hand_index) { _battle.aiming().hand_card_pressed(hand_index); });
  return view;
}

void HandDrawing::render() {
  // Must come first: can_afford() and can_play() below read its answers.
  _ask_rules();
  const bool interactive = _battle.may_act();
  std::vector<Built> old = std::exchange(_built, {});
  std::vector<std::unique_ptr<CardView>> fresh;
  std::vector<CardView*> order;
  const auto take = [&old](const std::string& look, size_t first) -> CardView* {  // tries the card's own place first
    // The first round tries the same place, the others the whole old list. After B is played from
    // A, B, C, card A is found at place 0; C, now at 1, meets B there and is found at 2.
    for (size_t i = 0; i <= old.size(); ++i) {
      const size_t at = i == 0 ? first : i - 1;
      if (at >= old.size() || !old[at].view || old[at].look != look) continue;
      CardView* view = old[at].view.get();
      // Struck off once taken, else two copies of a card would share one widget.
      old[at].view = nullptr;
      return view;
    }
    return nullptr;
  };
  for (size_t i = 0; i < _battle.own_hand().size(); ++i) {
    const int index = static_cast<int>(i);
    const CardRef card = _battle.hand_card(index);
    const int missing = missing_essence(card);
    const std::string look = _look(card, missing);
    CardView* view = take(look, i);
    if (!view) {
      // The plain pointer stays good when fresh grows, because just the unique_ptr moves.
      fresh.push_back(_make_view(index, missing));
      view = fresh.back().get();
    }
    // Done for kept and new widgets alike, as these values can change while the look stays equal.
    view->refresh_state(index, interactive && can_afford(index), interactive, interactive && can_play(index),
                        _battle.state()->preview_cost(card, _battle.local));
    order.push_back(view);
    _built.push_back({Ref<CardView>(view), look});
  }
  // order names the whole hand, fresh holds only the widgets built in this redraw.
  _battle.ui.hand_box->set_cards(std::move(fresh), order);
}

}  // namespace qm

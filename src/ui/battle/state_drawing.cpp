#include "ui/battle/state_drawing.h"

#include "core/player/cosmetics.h"
#include "core/texts/text_colors.h"
#include "ui/battle/aiming.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/board_picture.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/feedback.h"
#include "ui/battle/game_over.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/board/battle_board.h"
#include "ui/board/hand_fan.h"
#include "ui/cards/character_avatar.h"
#include "ui/effects/arrow_ribbon.h"
#include "ui/hud/card_pile.h"
#include "ui/hud/life_ring.h"
#include "ui/hud/pending_orders.h"
#include "ui/hud/player_hud.h"

namespace qm {

namespace {

bool is_alive(const Unit& unit) { return unit && !unit->dead && unit->hp > 0; }

bool has_effect(CardRef card, Effect effect) {
  for (AbilityRef ability : card->abilities)
    if (ability->effect == effect) return true;
  return false;
}

}  // namespace

PlayerState StateDrawing::without_secrets(PlayerState player) {
  player.mana = player.known_to_rival().mana;
  for (CardRef& card : player.reprisals) card = no_card();
  for (CardRef& card : player.deck) card = no_card();
  return player;
}

void StateDrawing::refresh() {
  if (!_battle.state() || !_battle.ui.board) return;
  _battle.game_over().capture_own_deck();
  StatusDrawing& status = _battle.status();
  status.refresh_objectives();
  status.render_turn_and_phase();
  if (const Snapshot* held = _battle.picture().held()) {
    _render_numbers(held->players[_battle.local], held->players[1 - _battle.local]);
  } else {
    _render_numbers(_battle.me(), _battle.foe());
    status.refresh_reserve();
    status.refresh_lane_headers();  // a rift may have changed one
    status.refresh_moon();
  }
  status.render_priority();
  _render_board();
  _render_pending();
  _battle.hand().render();
  status.render_lock();
  _battle.extras().essence->sync();
  _battle.flights().follow_decks();
  _battle.attacks().show_cues();
}

// Numbers

void StateDrawing::_render_numbers(const PlayerState& me, const PlayerState& foe) {
  const BattleWidgets& ui = _battle.ui;
  for (const bool own : {true, false}) {
    const PlayerState& player = own ? me : foe;
    const PlayerState::Known known = player.known_to_rival();
    const int seat = _battle.seat_of(own);
    const WornCosmetics worn = _battle.session->cosmetic(seat);
    ui.hud(own)->set_avatar(worn.avatar);
    ui.hud(own)->life_ring->pace = _battle.pace();
    ui.hud(own)->render(own && _battle.hand_is_open() ? player : without_secrets(player), _battle.side_name(seat));
    ui.hud(own)->life_ring->avatar->show_card(_battle.face_of(seat), !own && _battle.are_twins());
    ui.deck(own)->set_back(worn.card_back);
    ui.deck(own)->set_deck(own ? static_cast<int>(player.deck.size()) : known.deck, player.fatigue);
    ui.grave(own)->set_graveyard(player.graveyard);
    ui.board->set_back(own, worn.card_back);
    if (own) continue;
    ui.rival_fan->set_back(worn.card_back);
    ui.rival_fan->set_count(known.hand);
  }
  _render_essence(me, foe);
}

void StateDrawing::_render_essence(const PlayerState& me, const PlayerState& foe) {
  const MatchSession& session = *_battle.session;
  const bool live = &me == &_battle.me();
  const auto show_public = [&](PlayerHud& hud, const PlayerState& player) {
    hud.set_essence(live ? session.public_essence(player.index) : player.essence_public,
                    {player.essence_revealed.begin(), player.essence_revealed.end()});
  };
  show_public(*_battle.ui.rival_hud, foe);
  if (!_battle.hand_is_open()) return show_public(*_battle.ui.you_hud, me);
  EssencePool pool;
  if (live)
    pool = session.essence_pool(_battle.local);
  else
    pool.real = me.essence, pool.credit = me.essence_credit;
  std::vector<EssenceKind> shown = me.essence_mask.list();
  shown.insert(shown.end(), me.essence_revealed.begin(), me.essence_revealed.end());
  for (EssenceKind color : ESSENCE_COLORS)
    if (qm::at(pool.real, color) > 0 || qm::at(pool.credit, color) > 0) shown.push_back(color);
  _battle.ui.you_hud->set_essence(pool.real, shown, pool.credit,
                                  live ? session.unassigned_essence(_battle.local) : me.essence_unassigned);
}

void StateDrawing::show_numbers(const SnapshotRef& snapshot) {
  if (!snapshot) return;
  _battle.picture().move_on(snapshot);
  _render_numbers(snapshot->players[_battle.local], snapshot->players[1 - _battle.local]);
  if (static_cast<int>(_battle.own_hand().size()) != _battle.ui.hand_box->card_count()) _battle.hand().render();
  _battle.flights().follow_decks();
}

// The board at the moment that playback shows

void StateDrawing::apply_snap(const SnapshotRef& snapshot, bool pop) {
  if (!snapshot) return;
  _render_moment(*snapshot, pop);
  show_numbers(snapshot);
}

void StateDrawing::_render_moment(const Snapshot& snapshot, bool pop) {
  BoardPicture& picture = _battle.picture();
  for (int seat = 0; seat < 2; ++seat)
    for (int slot = 0; slot < _battle.slot_count(); ++slot) {
      SlotView* view = _battle.slot_view(seat, slot);
      const Field& field = snapshot.units[seat];
      const Unit unit = slot < static_cast<int>(field.size()) ? field[slot] : Unit();
      if (is_alive(unit)) picture.forget_fallen(seat, slot);  // the unit rose again, or another took its slot
      const BoardPicture::Slot& marks = picture.at(seat, slot);
      if (!view || (marks.ghost && (!unit || marks.vanished))) continue;
      const SlotView::Numbers before = view->shown_stats();
      SlotShow show;
      show.unit = unit;
      if (!unit && marks.pending) {
        show.placed = marks.pending->card;
        show.hidden = !marks.pending->revealed;
      }
      view->render(show);
      if (pop && unit && !before.empty()) _pop_gains(*view, before);
    }
}

void StateDrawing::hide_unseen_orders(const Events& events) {
  const Snapshot* held = _battle.picture().held();
  for (const Event& event : events) {
    if (event.kind != EventKind::order_reveal || !event.card || !_battle.slot_view(event.player, event.slot)) continue;
    BoardPicture::Slot& slot = _battle.picture().at(event.player, event.slot);
    if (slot.pending || (held && held->units[event.player][event.slot])) continue;
    slot.pending = BoardPicture::Pending{event.card, false};
  }
}

void StateDrawing::_pop_gains(SlotView& view, const SlotView::Numbers& before) {
  constexpr float ROW = 30, ABOVE_WORDS = 64;  // a module's text is in the middle of its unit
  const SlotView::Numbers& now = view.shown_stats();
  if (now.name != before.name) return;
  const std::pair<int, std::string_view> gains[] = {
      {now.hp - before.hp, "heal"}, {now.shield - before.shield, "shield"}, {now.atk - before.atk, "attack"}};
  int row = 0;
  for (const auto& [gain, category] : gains)
    if (gain > 0)
      _battle.feedback().float_text(view, fill("+%d %s", {gain, TextColors::symbol(category)}), category, gain,
                                    {0, -ABOVE_WORDS - ROW * static_cast<float>(row++)});
}

// The live board

std::vector<IncomingOrder> StateDrawing::_incoming(int slot, bool own) const {
  const BattleState& match = *_battle.state();
  const int side = _battle.seat_of(own);
  const PlayerState& me = _battle.me();
  if (me.orders.empty()) return {};
  Unit target = match.players[side].field[slot];
  if (!target && own)
    if (const CardRef placed = BoardPicture::placed_card(me, slot); placed && placed->is_unit())
      target = match.preview_unit_of(placed, side, slot, _battle.own_module(placed));
  if (!target) return {};
  std::vector<IncomingOrder> list;
  for (const Order& order : me.orders) {
    const bool same_lane = Battle::aims_at_lane(order.card) && order.slot >= 0 &&
                           _battle.layout->lane(order.slot) == _battle.layout->lane(slot);
    const bool spell = order.kind == OrderKind::spell && !Battle::is_global(order.card) && order.target_side == side &&
                       (order.slot == slot || same_lane);
    const bool module = own && order.kind == OrderKind::module && order.slot == slot;
    if (spell || module) list.push_back({order.card, match.preview_card(order.card, target.get())});
  }
  return list;
}

void StateDrawing::_render_board() {
  if (const Snapshot* held = _battle.picture().held()) return _render_moment(*held, false);
  for (int slot = 0; slot < _battle.slot_count(); ++slot) {
    _render_own(slot);
    _render_rival(slot);
  }
}

void StateDrawing::_render_rival(int slot) {
  const PlayerState& foe = _battle.foe();
  SlotShow show;
  if (const Unit& unit = foe.field[slot]) show.unit = unit->display_copy();
  show.placed = BoardPicture::placed_card(foe, slot);
  show.hidden = true;
  show.incoming = _incoming(slot, false);
  _battle.views_of(false)[slot]->render(show);
}

void StateDrawing::_render_own(int slot) {
  const PlayerState& me = _battle.me();
  SlotView& view = *_battle.views_of(true)[slot];
  SlotShow show;
  if (const Unit& unit = me.field[slot]) show.unit = unit->display_copy();
  show.placed = BoardPicture::placed_card(me, slot);
  const bool places_unit = show.placed && show.placed->is_unit();
  show.hidden = me.locked && places_unit;
  show.incoming = _incoming(slot, true);
  if (places_unit && !show.unit) {
    show.placed_module = _battle.own_module(show.placed);
    show.placed_stats = _battle.state()->preview_unit(show.placed, _battle.local, slot, show.placed_module);
  }
  if (show.hidden && !_battle.busy() && view.shown_placed()->is_unit())
    view.turn_face_down([&view, show] { view.render(show); }, _battle.pace());
  else
    view.render(show);
}

// The column of pending orders, with a ribbon from each card to what it aims at
void StateDrawing::_render_pending() {
  PendingOrders& column = *_battle.ui.pending;
  const Orders& orders = _battle.me().orders;
  if (!column.set_orders(orders)) return;
  for (const std::string& key : _pending_keys) _battle.ui.ribbons->clear_key(key);
  _pending_keys.clear();
  for (int index : column.order_indices()) {
    const Order& order = orders[index];
    Control* target = nullptr;
    if (!Battle::is_global(order.card))
      target = _battle.spell_node(order.card, order.target_side, order.slot);
    else if (has_effect(order.card, Effect::damage_enemy_base))
      target = _battle.ui.rival_hud;
    else if (has_effect(order.card, Effect::heal_base))
      target = _battle.ui.you_hud;
    Control* anchor = column.anchor_for(index);
    if (!target || !anchor) continue;
    const std::string key = "pend_" + std::to_string(order.id);
    _battle.ui.ribbons->cast(key, *anchor, {target}, ArrowRibbon::category_of_card(order.card));
    _pending_keys.push_back(key);
  }
  _battle.ui.board->set_crossed(!_pending_keys.empty());
}

}  // namespace qm

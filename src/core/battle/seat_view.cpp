#include "core/battle/seat_view.h"

#include <algorithm>

#include "core/battle/unit_codec.h"

namespace qm {

namespace {

constexpr int64_t MOST_CARDS = 500;  // of a zone, from a peer
constexpr int64_t MOST = 1'000'000;  // of any number

// Lists

template <class List, class Write>
Json list_of(const List& list, Write&& write) {
  Json record = Json::array();
  for (const auto& entry : list) record.push_back(write(entry));
  return record;
}
Json card_list(const auto& cards) {
  return list_of(cards, [](CardRef card) { return *card->raw; });
}
Json word_list(const auto& words) {
  return list_of(words, [](auto word) { return text_of(word); });
}
Json number_list(const auto& numbers) {
  return list_of(numbers, [](int number) { return number; });
}

int number_in(const Json& record, std::string_view key, int64_t least = -MOST, int64_t most = MOST) {
  return static_cast<int>(std::clamp(get_int(record, key), least, most));
}

Cards cards_in(const Json& list) {
  Cards cards;
  for (const Json& card : list) cards.push_back(intern_card(card));
  return cards;
}
// A zone whose cards are known, or as many empty cards as the record counts.
Cards zone_in(const Json& record, std::string_view cards, std::string_view count) {
  if (find(record, cards)) return cards_in(get_list(record, cards));
  return Cards(static_cast<size_t>(number_in(record, count, 0, MOST_CARDS)), no_card());
}

// The rules and the screens rely on a valid place, side and route.
bool is_sound(const Order& order, const Layout& layout) {
  const bool at_base = order.slot == -1 && order.kind == OrderKind::spell;
  return (at_base || layout.holds(order.slot)) && (order.target_side == 0 || order.target_side == 1) &&
         (order.kind != OrderKind::evolve || order.route);
}

// The player record. In a snapshot it omits the deck and includes promised essence.

bool uses_essence(const PlayerState& player) {
  if (!player.essence_mask.empty() || !player.essence_revealed.empty() || player.essence_unassigned > 0) return true;
  return std::any_of(player.essence.begin(), player.essence.end(), [](int points) { return points > 0; }) ||
         std::any_of(player.orders.begin(), player.orders.end(),
                     [](const Order& order) { return order.has_essence || !order.credit.empty(); });
}

void add_own_essence(Json& record, const PlayerState& player, bool full) {
  if (!uses_essence(player)) return;
  record["essence"] = essence_record(player.essence, ESSENCE_COLORS);
  record["essence_mask"] = word_list(player.essence_mask.list());
  record["essence_revealed"] = word_list(player.essence_revealed);
  if (player.essence_unassigned > 0) record["essence_unassigned"] = player.essence_unassigned;
  if (sum(player.essence_assigned) > 0) record["essence_assigned"] = essence_record(player.essence_assigned);
  if (full) return;
  record["essence_credit"] = essence_record(player.essence_credit, ESSENCE_COLORS);
  record["essence_public"] = essence_record(player.essence_public, player.essence_revealed);
}

void add_own(Json& record, const PlayerState& player, bool full) {
  record["reprisals"] = card_list(player.reprisals);
  if (full) record["deck"] = card_list(SeatView::sort_cards(player.deck));
  add_own_essence(record, player, full);
  record["mana"] = player.mana;
  record["hand"] = card_list(player.hand);
  record["hand_count"] = player.hand.size();
  record["orders"] = list_of(player.orders, [](const Order& order) { return order.record(); });
}

void add_rival(Json& record, const PlayerState& player, const Essence& known) {
  const auto [mana, hand, deck] = player.known_to_rival();
  if (!player.reprisals.empty()) record["reprisal_count"] = player.reprisals.size();
  record["mana"] = mana;
  record["hand_count"] = hand;
  record["deck_count"] = deck;
  if (player.essence_revealed.empty()) return;
  record["essence_revealed"] = word_list(player.essence_revealed);
  record["essence_public"] = essence_record(known, player.essence_revealed);
}

Json player_record(const PlayerState& player, int viewer, const Essence& known, bool full) {
  Json record = {
      {"index", player.index},
      {"display_name", player.display_name},
      {"is_ai", player.is_ai},
      {"life_hp", number_list(player.life_hp)},
      {"life_index", player.life_index},
      {"life_max", number_list(player.life_max)},
      {"character", player.character},
      {"revealed", list_of(player.revealed,
                           [](const Revealed& entry) {
                             return Json{{"life", entry.life}, {"card", *entry.card->raw}, {"turn", entry.turn}};
                           })},
      {"lost", player.lost},
      {"max_mana", player.max_mana},
      {"energy", player.energy},
      {"locked", player.locked},
      {"deck_count", player.deck.size()},
      {"graveyard", card_list(player.graveyard)},
      {"played", list_of(player.played, [](const Played& entry) { return entry.record(); })},
      {"fatigue", player.fatigue}};
  if (player.index == viewer)
    add_own(record, player, full);
  else
    add_rival(record, player, known);
  return record;
}

Json units_row(const Field& field) {
  return list_of(field, [](const Unit& unit) { return unit ? unit_record(*unit) : Json(); });
}

Json flags(const BattleState& match, const BattleState::PerLane<bool>& lanes) {
  Json list = Json::array();
  for (int lane = 0; lane < match.location_count(); ++lane) list.push_back(lanes[lane]);
  return list;
}

}  // namespace

// Writing

Json SeatView::view_for(const BattleState& match, int viewer) {
  Json rifts = Json::array(), units = Json::array(), players = Json::array();
  for (const auto& [lane, turns] : match.rifts) rifts.push_back(lane);
  for (const PlayerState& player : match.players) {
    units.push_back(units_row(player.field));
    players.push_back(player_record(player, viewer, match.public_essence(player.index), true));
  }
  Json view = {{"you", viewer},
               {"board", match.layout->id},
               {"turn", match.turn},
               {"reveal_first", match.reveal_first},
               {"winner", match.winner},
               {"lane_effects", word_list(match.lane_effects)},
               {"rifts", std::move(rifts)},
               {"moon_start", match.moon_start},
               {"reserve", card_list(match.reserve)},
               {"breach_armed", {flags(match, match.breach_armed[0]), flags(match, match.breach_armed[1])}},
               {"units", std::move(units)},
               {"players", std::move(players)}};
  if (const WornEquipment& worn = match.equipment[viewer]; !worn.empty())
    for (const auto& [unit, module] : worn.map()) view["equipment"][unit] = *module->raw;
  if (match.objectives_enabled)
    view["objectives"] = list_of(match.objective_view(), [](const ObjectiveView& entry) { return entry.record(); });
  return view;
}

Json SeatView::event_alone(const Event& event, int viewer) {
  Json record = event.record();
  // The rival's failed card is not named.
  if (event.kind == EventKind::invalid && event.player != viewer)
    record["text"] = tr("battle.card_could_not_be_played");
  return record;
}

Json SeatView::shown_player(const PlayerState& player, int viewer) {
  return player_record(player, viewer, player.essence_public, false);
}

// Played and revealed cards are only ever added, so their number is enough.
bool SeatView::shows_same(const PlayerState& now, const PlayerState& before) {
  return now.mana == before.mana && now.max_mana == before.max_mana && now.energy == before.energy &&
         now.locked == before.locked && now.life_hp == before.life_hp && now.life_max == before.life_max &&
         now.life_index == before.life_index && now.lost == before.lost && now.reprisals == before.reprisals &&
         now.revealed.size() == before.revealed.size() && now.played.size() == before.played.size() &&
         now.deck.size() == before.deck.size() && now.hand == before.hand && now.graveyard == before.graveyard &&
         now.fatigue == before.fatigue && now.essence == before.essence && now.essence_mask == before.essence_mask &&
         now.essence_revealed == before.essence_revealed && now.essence_unassigned == before.essence_unassigned &&
         now.essence_assigned == before.essence_assigned && now.essence_credit == before.essence_credit &&
         now.essence_public == before.essence_public;
}

Json SeatView::event_for(const Event& event, int viewer) {
  Json record = event_alone(event, viewer);
  if (!event.snap) return record;
  const auto& [units, players] = *event.snap;
  Json& snap = record["snap"];
  snap["units"] = {units_row(units[0]), units_row(units[1])};
  snap["players"] = list_of(players, [&](const PlayerState& player) { return shown_player(player, viewer); });
  return record;
}

Cards SeatView::sort_cards(Cards cards) {
  std::stable_sort(cards.begin(), cards.end(),
                   [](CardRef a, CardRef b) { return a->cost != b->cost ? a->cost < b->cost : a->name < b->name; });
  return cards;
}

// Reading

Event SeatView::event_from(const Json& record, LayoutRef layout) {
  const auto number = [&](std::string_view key, int fallback) {
    const Json* value = find(record, key);
    return value ? small_number(*value) : fallback;
  };
  Event event(word_of(get_text(record, "kind"), EventKind::none), get_text(record, "text"), number("player", -1),
              number("slot", -1));
  event.turn = number("turn", 0);
  if (!record.is_object()) return event;
  for (const auto& [name, value] : record.get_ref<const Json::object_t&>()) {
    if (name == "card" && value.is_object())
      event.card = intern_card(value);
    else if (name != "snap")
      event.add(name, value);
  }
  const Json& snap = get_record(record, "snap");
  const Json &units = get_list(snap, "units"), &players = get_list(snap, "players");
  if (units.size() != 2 || players.size() != 2) return event;
  auto picture = std::make_shared<Snapshot>();
  for (int seat = 0; seat < 2; ++seat) {
    picture->units[seat] = units_from(units[seat], seat, layout);
    picture->players[seat] = player_from(players[seat], layout);
  }
  event.snap = std::move(picture);
  return event;
}

PlayerState SeatView::player_from(const Json& record, LayoutRef layout) {
  PlayerState player(number_in(record, "index", 0, 1), {}, get_bool(record, "is_ai"), layout);
  player.display_name = get_text(record, "display_name");
  const auto lives = [&](std::string_view key, SmallVec<int, 6>& into) {
    const Json& list = get_list(record, key);
    if (list.empty() || list.size() > Characters::MAX_LIVES) return;
    into.clear();
    for (const Json& life : list) into.push_back(std::max(0, small_number(life)));
  };
  lives("life_hp", player.life_hp);
  lives("life_max", player.life_max);
  player.life_max.resize(player.life_hp.size(), 0);
  player.life_index = number_in(record, "life_index", 0, player.life_hp.size() - 1);
  player.character = get_text(record, "character");
  for (const Json& entry : get_list(record, "revealed"))
    player.revealed.push_back(
        {number_in(entry, "life"), intern_card(get_record(entry, "card")), number_in(entry, "turn")});
  for (CardRef card : zone_in(record, "reprisals", "reprisal_count")) player.reprisals.push_back(card);
  player.lost = get_bool(record, "lost");
  player.max_mana = number_in(record, "max_mana");
  player.mana = number_in(record, "mana");
  player.energy = number_in(record, "energy");
  player.locked = get_bool(record, "locked");

  player.deck = zone_in(record, "deck", "deck_count");
  player.graveyard = cards_in(get_list(record, "graveyard"));
  for (const Json& entry : get_list(record, "played")) player.played.push_back(Played::from_record(entry));
  player.fatigue = number_in(record, "fatigue");
  player.hand = zone_in(record, "hand", "hand_count");
  if (find(record, "hand"))
    for (const Json& entry : get_list(record, "orders"))
      if (Order order = Order::from_record(entry); is_sound(order, *layout)) player.orders.push_back(std::move(order));
  for (const Order& order : player.orders) player.next_order_id = std::max(player.next_order_id, order.id + 1);

  for (EssenceKind color : gain_colors_from(get_list(record, "essence_mask"))) player.essence_mask.add(color);
  for (EssenceKind color : gain_colors_from(get_list(record, "essence_revealed")))
    if (is_color(color) && !player.essence_revealed.has(color)) player.essence_revealed.push_back(color);
  player.essence_unassigned = number_in(record, "essence_unassigned");
  player.essence_assigned = essence_from(get_record(record, "essence_assigned"));
  player.essence_credit = essence_from(get_record(record, "essence_credit"));
  player.essence_public = essence_from(get_record(record, "essence_public"));
  player.essence = find(record, "essence") ? essence_from(get_record(record, "essence")) : player.essence_public;
  return player;
}

Unit SeatView::unit_from(const Json& record, LayoutRef layout) { return unit_from_record(record, layout); }

// A unit's slot is its place in the row, whatever its record says.
Field SeatView::units_from(const Json& row, int owner, LayoutRef layout) {
  Field field;
  field.resize(layout->size);
  for (int slot = 0; slot < layout->size && row.is_array() && slot < static_cast<int>(row.size()); ++slot) {
    field[slot] = unit_from(row[slot], layout);
    if (!field[slot]) continue;
    field[slot]->owner = owner;
    field[slot]->slot = slot;
  }
  return field;
}

void SeatView::read_course(const Json& view, BattleState& match) {
  match.turn = number_in(view, "turn", 0);
  match.reveal_first = number_in(view, "reveal_first", 0, 1);
  match.winner =
      static_cast<int>(std::clamp<int64_t>(get_int(view, "winner", BattleState::NO_WINNER), BattleState::NO_WINNER, 1));
  match.lane_effects.clear();
  for (const Json& effect : get_list(view, "lane_effects"))
    if (effect.is_string() && static_cast<int>(match.lane_effects.size()) < match.location_count())
      match.lane_effects.push_back(word_of(effect.get_ref<const std::string&>(), LaneEffect::none));
  const Json& armed = get_list(view, "breach_armed");
  for (size_t player = 0; player < 2 && player < armed.size(); ++player)
    for (int lane = 0;
         lane < match.location_count() && armed[player].is_array() && lane < static_cast<int>(armed[player].size());
         ++lane)
      match.breach_armed[player][lane] = armed[player][lane] == true;
}

void SeatView::read_seats(const Json& view, BattleState& match) {
  const Json &players = get_list(view, "players"), &units = get_list(view, "units");
  for (size_t seat = 0; seat < 2 && seat < players.size(); ++seat) {
    match.players[seat] = player_from(players[seat], match.layout);
    match.players[seat].index = static_cast<int>(seat);
    match.players[seat].field =
        units_from(seat < units.size() ? units[seat] : Json(), static_cast<int>(seat), match.layout);
  }
}

}  // namespace qm

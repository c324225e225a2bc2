// Orders and what travels with them: payments, promised essence, and the answer to a request. Orders are programmed in
// secret during the planning phase and carried out when the turn resolves.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/json_fwd.h"
#include "base/small_vec.h"
#include "core/battle/battle_unit.h"
#include "core/catalogue/card_def.h"

namespace qm {

// The answer to every request: accepted, or refused with the key of the reason. It becomes a text only where it is
// shown, so that computer opponents can ask thousands of times.
struct [[nodiscard]] Refusal {
  const char* key = nullptr;
  int number = 0;                                            // for the text's %d
  CardRef named = nullptr;                                   // or a card for its %s
  explicit operator bool() const { return key != nullptr; }  // refused
  std::string text() const;                                  // in the active language; empty when accepted
  bool operator==(const Refusal& other) const;
};
inline constexpr Refusal ACCEPTED{};

// The colors that a player chose to pay a price with. Without a choice the rules pick them.
struct Payment {
  Essence points{};
  bool given = false;
  bool sound = true;  // false: a record from outside with an unknown color or a broken number
  static Payment of(const Essence& points) { return {points, true, true}; }
  static Payment from_record(const Json& record);  // {"red": 2}; an empty record is no choice
};
// The colors chosen for gains of any color, one entry for each point. `none` stands for a word that is no color.
using GainColors = SmallVec<EssenceKind, 4>;
GainColors gain_colors_from(const Json& list);

inline int sum(const Essence& essence) { return essence[0] + essence[1] + essence[2] + essence[3]; }
inline int& at(Essence& essence, EssenceKind color) { return essence[static_cast<size_t>(color)]; }
inline int at(const Essence& essence, EssenceKind color) { return essence[static_cast<size_t>(color)]; }
Json essence_record(const Essence& essence);  // only colors with points: {"red": 2}
Json essence_record(const Essence& essence, std::span<const EssenceKind> colors);  // these colors, also with 0
Essence essence_from(const Json& record);

// An essence gain that an order promises and that later orders of the seat may already spend.
struct Credit {
  EssenceKind color = EssenceKind::none;
  int amount = 0;
  bool any = false;  // free points whose color was chosen at programming
  UseKey source;     // the ability that will give them
  bool operator==(const Credit&) const = default;
};
// A part of a payment that comes from such a promise.
struct CreditUse {
  int order = 0;   // id of the promising order
  int credit = 0;  // index among its credits
  EssenceKind color = EssenceKind::none;
  int amount = 0;
  bool operator==(const CreditUse&) const = default;
};

QM_WORDS(OrderKind, unit, module, spell, evolve)

struct Order {
  int id = 0;  // rises within the match, never used again
  OrderKind kind = OrderKind::unit;
  CardRef card = nullptr;  // of an evolution: the card of the unit
  int slot = 0;            // -1: a base
  int target_side = 0;
  int cost = 0;
  int depends_on = -1;           // id of the unit order that it waits for
  bool foundry = false;          // it took the foundry's discount
  const Route* route = nullptr;  // of an evolution

  // Essence: the whole payment, the part taken from held points at once, and the part from promises of earlier orders
  bool has_essence = false;
  Essence essence{}, essence_real{};
  SmallVec<CreditUse, 1> essence_from;
  SmallVec<Credit, 1> credit;  // what it promises itself

  // A draw spell that drew when it was programmed; it is final then
  bool drawn = false;
  int drawn_n = 0, drawn_landed = 0;  // cards that left the deck; those that reached the hand

  Json record() const;  // as it is sent to its own seat
  static Order from_record(const Json& record);
};
using Orders = std::vector<Order>;

// A card revealed from an order.
struct Played {
  CardRef card = nullptr;
  OrderKind kind = OrderKind::unit;
  int turn = 0, slot = 0, target_side = 0;
  Json record() const;
  static Played from_record(const Json& record);
};

}  // namespace qm

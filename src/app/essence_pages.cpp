// Moments of a match in which essence is spent, as pages for pictures.
#include "app/pages.h"
#include "net/played_match.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/player_actions.h"
#include "ui/extras/essence_controller.h"
#include "ui/extras/essence_modal.h"
#include "ui/hud/essence_picker.h"
#include "ui/toolkit/input_hub.h"

namespace qm {

namespace {

constexpr int CHAMPION = 2, ADEPT = 1, DUELIST = 0;  // slots of units that evolve

// A match some turns in, with units that can evolve and essence for some of it.
std::shared_ptr<LocalSession> match_with_essence() {
  auto session = PlayedMatch{.with_orders = false}.play();
  BattleState& match = *session->state;
  PlayerState& me = match.players[0];
  for (const auto& [slot, name] :
       {std::pair(CHAMPION, "Rootbound Champion"), {ADEPT, "Prism Adept"}, {DUELIST, "Bloodforged Duelist"}})
    me.field[slot] = match.preview_unit_of(CardDB::card_named(name), 0, slot);
  me.essence = {2, 1, 1, 0};
  me.essence_mask = ColorSet::all();
  me.hand.front() = CardDB::card_named("Essence Lance");
  return session;
}

std::unique_ptr<Control> page_of(std::function<void(EssenceController&, Battle&)> show, int unassigned = 0) {
  auto session = match_with_essence();
  session->state->players[0].essence_unassigned = unassigned;
  NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = std::move(session)});
  auto screen = std::make_unique<BattleView>();
  InputHub::force_source(InputHub::Source::pointer);  // no ring around what has the focus
  screen->after(0.3, [view = screen.get(), show = std::move(show)] {
    Battle& battle = view->battle();
    show(static_cast<EssenceController&>(*battle.extras().essence), battle);
  });
  return screen;
}

std::unique_ptr<Control> make_evolve_page() {
  return page_of([](EssenceController& essence, Battle&) { essence.drop(CHAMPION, EssenceKind::red); });
}

std::unique_ptr<Control> make_evolve_paying_page() {
  return page_of([](EssenceController& essence, Battle&) {
    essence.drop(CHAMPION, EssenceKind::red);
    essence.modal->picker->minus_button(EssenceKind::red)->press();
  });
}

std::unique_ptr<Control> make_evolve_board_page() {
  return page_of([](EssenceController& essence, Battle& battle) {
    battle.actions().program_evolution(CHAMPION, "oak");
    essence.toggle(EssenceKind::red);
  });
}

std::unique_ptr<Control> make_pay_card_page() {
  return page_of([](EssenceController&, Battle& battle) {
    for (int slot = 0; slot < battle.slot_count(); ++slot)
      if (battle.actions().can_drop_on_slot(slot, HandCardDrag{0}, false))
        return battle.actions().drop_on_slot(slot, HandCardDrag{0}, false);
  });
}

std::unique_ptr<Control> make_assign_page() {
  return page_of([](EssenceController&, Battle&) {}, 2);
}

const AddPages ESSENCE_PAGES{
    {"evolve", "a unit that can evolve in two ways, paid with essence", make_evolve_page, 2},
    {"evolve-paying", "the same with a point still to be chosen", make_evolve_paying_page, 2},
    {"evolve-board", "a colour of essence is chosen: units that can grow with it are lit", make_evolve_board_page, 2},
    {"evolve-card", "how to pay for a card of the hand", make_pay_card_page, 2},
    {"evolve-colors", "essence that still needs its colours", make_assign_page, 2},
};

}  // namespace
}  // namespace qm

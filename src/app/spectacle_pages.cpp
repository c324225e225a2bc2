// The great moments of a turn: one page that plays each kind at a press, and pages that begin with one of them.
#include "app/pages.h"
#include "base/platform.h"
#include "base/text.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "net/played_match.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/game_over.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/effects/card_moment_fx.h"

namespace qm {

namespace {

// A match some turns in, in which a page plays its events
class Stand {
 public:
  Stand() {
    NextMatch::set({.kind = NextMatch::Kind::sandbox, .session = PlayedMatch{.with_orders = false}.play()});
    _screen = std::make_unique<BattleView>();
  }
  // Plays the events of `what` on a unit of a side, once every face is drawn.
  std::unique_ptr<Control> with(bool own, std::function<Events(const Battle&, int player, int slot)> what) {
    constexpr double FACES = 1.5;
    BattleView& screen = *_screen;
    screen.after(FACES, [&screen, own, what = std::move(what)] {
      const Battle& battle = screen.battle();
      const int player = battle.seat_of(own);
      int slot = battle.slot_count() / 3;  // not at the very edge
      while (!battle.state()->living_at(player, slot)) ++slot;
      screen.start(perform(screen, what(battle, player, slot)));
    });
    return std::move(_screen);
  }
  // Nothing is cleared away at the end.
  static Task<> perform(BattleView& screen, Events events) {
    Battle& battle = screen.battle();
    battle.flow().watch();
    battle.state()->players[battle.local].locked = true;
    battle.drawing().refresh();
    Task<> show = battle.playback().play(std::move(events));
    co_await show;
    battle.screen.playback_ended.emit(battle.state()->turn);
  }

 private:
  std::unique_ptr<BattleView> _screen;
};

CardRef wished_card(const char* fallback) { return CardDB::card_named(option("--card", fallback)); }

// A great card arrives, deployed or revealed, as its moment asks.
std::unique_ptr<Control> arrival_page(const char* card) {
  return Stand().with(true, [card](const Battle&, int player, int slot) {
    const CardRef great = wished_card(card);
    const bool deployed = contains(CardMomentFx::FULL_SCREEN, CardMoments::moment_for(great, "deploy"));
    return Events{Event(deployed ? EventKind::deploy : EventKind::order_reveal, "", player, slot).with_card(great)};
  });
}

std::unique_ptr<Control> make_spell_page() {
  return Stand().with(false, [](const Battle& battle, int player, int slot) {
    return Events{Event(EventKind::spell, "", player, slot)
                      .with_card(wished_card("Trial by Steel"))
                      .with("from_player", battle.local)
                      .to(player, slot),
                  Event(EventKind::spell_hit, "", player, slot).with("amount", 6)};
  });
}

std::unique_ptr<Control> make_install_page() {
  return Stand().with(true, [](const Battle&, int player, int slot) {
    return Events{Event(EventKind::install, "", player, slot)
                      .with_card(wished_card("Iron Plate"))
                      .with("from_player", player)
                      .to(player, slot)};
  });
}

std::unique_ptr<Control> make_order_page() {
  return Stand().with(false, [](const Battle&, int player, int slot) {
    const Event reveal = Event(EventKind::order_reveal, "", player, slot)
                             .with_card(wished_card("Veil Assassin"))
                             .with("equipment", CardDB::load_equipment().front()->name);
    return Events{reveal, reveal};  // the second order waits until the first one was read
  });
}

std::unique_ptr<Control> make_reprisal_page() {
  return Stand().with(false, [](const Battle&, int player, int) {
    return Events{
        Event(EventKind::reprisal, "", player).with_card(Characters::reprisal_cards().front()).with("life", 1)};
  });
}

// A unit breaks the other side's base, and the result follows.
std::unique_ptr<Control> make_last_blow_page() {
  const bool own = !has_option("--lost");
  return Stand().with(own, [own](const Battle& battle, int player, int slot) {
    constexpr int AMOUNT = 9;
    battle.state()->winner = player;
    const auto after = std::make_shared<Snapshot>(*battle.session->snapshot());
    PlayerState& fallen = after->players[1 - player];
    fallen.life_index = static_cast<int>(fallen.life_hp.size()) - 1;
    fallen.life_hp[fallen.life_index] = 0;
    fallen.lost = true;
    battle.screen.playback_ended.connect([&battle](int) { battle.game_over().show(); });
    Event blow(EventKind::base_hit, "", 1 - player), lost(EventKind::life_lost, "", 1 - player);
    blow.snap = lost.snap = after;
    return Events{std::move(blow).from(player, slot).to(1 - player, -1).with("amount", AMOUNT), std::move(lost)};
  });
}

std::unique_ptr<Control> make_takeover_page() { return arrival_page("Leviathan"); }
std::unique_ptr<Control> make_cinematic_page() { return arrival_page("Storm Titan"); }

const AddPages SPECTACLE_PAGES{
    {"spell", "a spell as it strikes; --card NAME, --after SECONDS", make_spell_page, 2.63},
    {"install", "a module on its way to its unit", make_install_page, 2.1},
    {"order", "a revealed order beside the board, as its module flies to it", make_order_page, 2.55},
    {"reprisal", "a player loses a life, and its card answers", make_reprisal_page, 2.1},
    {"last-blow", "a base breaks, and the result follows; --lost: the player's own", make_last_blow_page, 2.6},
    {"takeover", "a great card comes into play", make_takeover_page, 1.82},
    {"cinematic", "the greatest of them take the screen for their own", make_cinematic_page, 2.4},
};

}  // namespace
}  // namespace qm

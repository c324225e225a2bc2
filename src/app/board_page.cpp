// A page for developers: the board of a match with every state that a slot can show, and its effects beside each other.
#include "app/board_page.h"

#include "app/pages.h"
#include "core/catalogue/card_db.h"
#include "ui/board/battle_board.h"
#include "ui/board/side_backdrop.h"
#include "ui/board/turn_timer_bar.h"
#include "ui/effects/damage_number.h"
#include "ui/effects/impact_art.h"
#include "ui/toolkit/panel_art.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

CardRef card(std::string_view name) { return CardDB::card_named(name); }

// Makes a unit from the named card, then lets `change` overwrite its values. Without a function
// the unit stays as made.
Unit unit(std::string_view name, const std::function<void(BattleUnit&)>& change = nullptr) {
  Unit made = BattleUnit::make(card(name), 0, 1, BoardLayout::classic());
  if (change) change(*made);
  return made;
}

// Fills a slot with a unit that stands on the board, along with the orders aimed at it. Its
// counterpart `order` leaves the unit empty and sets only the placed card.
SlotShow shows(Unit unit, std::vector<IncomingOrder> incoming = {}) {
  SlotShow show;
  show.unit = std::move(unit);
  show.incoming = std::move(incoming);
  return show;
}
SlotShow order(std::string_view name, bool hidden = false) {
  SlotShow show;
  show.placed = card(name);
  show.hidden = hidden;
  return show;
}
IncomingOrder incoming(std::string_view name, int atk, int hp, int shield = 0, std::vector<std::string> notes = {}) {
  return {card(name), {atk, hp, shield, std::move(notes)}};
}

// States that a match shows only while something happens
void add_states(Row& row, const BattleHost& host) {
  // Adds one slot with its caption and returns the view, so that a caller can put a passing state
  // on top. The slot is rendered before it is returned, which means highlight, dim and the like
  // come after the plain picture.
  const auto add = [&](const char* title, bool own, const SlotShow& show) -> SlotView& {
    auto& column = row.add<Column>(2.0f);
    auto slot = std::make_unique<SlotView>();
    // Side, index and host are set before the column adopts the slot, so the view never joins the
    // page without them.
    slot->is_own = own, slot->slot_index = 1, slot->board = &host;
    SlotView& view = column.adopt(std::move(slot));
    Label& label = column.add<Label>(title);
    label.set_align(Align::center);
    label.override_color("font_color", UITheme::MUTED);
    label.override_font_size("font_size", 13);
    view.render(show);
    return view;
  };
  add("a place for it", true, {}).highlight(true);
  add("a target", false, shows(unit("Soul Leech"))).highlight(true);
  add("the pointer's", true, shows(unit("Line Captain"))).set_finger_hover(true);
  add("no target", true, shows(unit("Grand Paladin"))).dim(true);
  add("fallen", false, shows(unit("Pale Wisp"))).show_ghost("Pale Wisp", 0.1);
  // Four conditions at once and an order with a note of its own show how a slot copes when its
  // space runs short.
  add("many notes", true,
      shows(unit("Rampart",
                 [](BattleUnit& rampart) {
                   rampart.burn = 2, rampart.stun = 1, rampart.silence = 2, rampart.prey = true;
                 }),
            {incoming("Iron Plate", 1, -2, 2, {"Burn 2"})}));
  add("a module arrives", true, shows(unit("Gate Warden"))).plug_module(card("Iron Plate"));
  add("evolved", true, shows(unit("Pike Sergeant", [](BattleUnit& sergeant) {
        // Takes the first evolution of the first card that has one, whichever card that is, since
        // only the look matters here. The unit keeps a pointer into that card's data and no copy.
        // The return leaves both the loop and the lambda; if no card evolves, the unit stays
        // plain.
        for (CardRef other : CardDB::load_cards())
          if (!other->evolutions.empty()) return void(sergeant.evolution = &other->evolutions.front());
      })));
  SlotView& hit = add("hit for 7", false, shows(unit("Gibbering Mass")));
  // The effects wait a moment because the ring is placed by global_rect(), which needs the layout
  // done. Both captured names refer to controls of the page, not to locals, so they are still
  // valid after this function returns.
  hit.after(0.1, [&hit, &row] {
    hit.flash({1, 0.4f, 0.45f}, 8);
    // The number is hung on an ancestor of the row, so the row must already have a parent.
    DamageNumber::spawn(*row.ancestor<Control>(), hit, "-7", "damage", 7, {}, 2);
    ImpactArt::ring(row, hit.global_rect().center(), {1, 0.95f, 0.8f}, 12, 120, 9, 4);
  });
}

// The pieces of the great moments, and the skins that players lay under their side
void add_art(Row& row) {
  constexpr Vec2 BOX{190, 170};
  constexpr Color GOLD{1, 0.78f, 0.3f}, EMBER{1, 0.42f, 0.3f};
  // Each call adds a new box to the row and returns it for one piece of art.
  const auto frame = [&]() -> Control& {
    auto& box = row.add<ColorBox>(Color(0.04f, 0.035f, 0.08f));
    box.set_minimum(BOX);
    // Cuts off what reaches past the box. The beam below starts at its middle, (95, 85), and is
    // given 260, more than the box is wide.
    box.clip = Clip::rect;
    return box;
  };
  frame().adopt(ImpactArt::rays(BOX, GOLD.with_alpha(0.4f)));
  frame().adopt(ImpactArt::beam(BOX / 2, 260, EMBER));
  frame().adopt(ImpactArt::speed_lines(BOX));
  frame().adopt(ImpactArt::comic_bubble("Slam!", EMBER, BOX.y)).set_position({10, 0});
  for (const char* skin : {"frost_hex", "ember_stripes", "tide_waves", "royal_checker"})
    frame().add<SideBackdrop>().set_skin(skin);
}

}  // namespace

// Gives every slot of a board a fixed content. The board needs nine slots on each side, since
// indexes 0 to 8 are used unchecked. Empty slots are rendered too, so whatever they showed before
// is replaced.
void fill_board(BattleBoard& board) {
  constexpr LaneEffect LANES[] = {LaneEffect::bastion, LaneEffect::regen, LaneEffect::dark_forest};
  // LANES has three entries, so a layout may have at most three locations.
  for (int lane = 0; lane < board.layout->locations; ++lane) board.set_lane(lane, LANES[lane]);
  const auto& foe = board.enemy_slots;
  foe[0]->render(shows(unit("Pale Wisp")));
  foe[1]->render(shows(unit("Vengeful Idol", [](BattleUnit& idol) { idol.counters[Counter::charge] = 1; })));
  // A hidden order: the card is set, but the slot is told to conceal it. The player's own orders
  // further down leave that flag off.
  foe[2]->render(order("Pale Wisp", true));
  foe[3]->render({});
  foe[4]->render(shows(unit("Gibbering Mass"), {incoming("Trial by Steel", 0, -6)}));
  foe[5]->render(shows(unit("Knell Priest", [](BattleUnit& priest) { priest.poison = 1, priest.hp = 1; })));
  foe[6]->render(order("Pale Wisp", true));
  foe[7]->render(shows(unit("Soul Leech")));
  foe[8]->render({});

  const auto& own = board.player_slots;
  own[0]->render(shows(unit("Gate Warden", [](BattleUnit& warden) {
    // The first module of the catalogue is used, whatever it is, so a change in the order of the
    // data changes this picture.
    warden.equipment = CardDB::load_equipment().front();
    warden.hp = 2, warden.barrier = true;
  })));
  own[1]->render({});
  own[2]->render(shows(unit("Line Captain")));
  own[3]->render(shows(unit("Pike Sergeant", [](BattleUnit& sergeant) { sergeant.temp_attack = 1; })));
  own[4]->render(shows(unit("Grand Paladin", [](BattleUnit& paladin) { paladin.stealth = true; })));
  own[5]->render(order("Crimson Duelist"));
  own[6]->render(
      shows(unit("Rampart", [](BattleUnit& rampart) { rampart.shield = 2, rampart.module = card("Iron Plate"); }),
            {incoming("Iron Plate", 0, 3)}));
  own[7]->render(order("Shield Recruit"));
  own[8]->render({});
}

namespace {

std::unique_ptr<Control> make_board_page() {
  // Static, because the slots in the row of states keep a pointer to it and outlive this function.
  static const BattleHost HOST;
  auto page = std::make_unique<ColorBox>(UITheme::BG);
  page->cover();
  PanelArt::dress_backdrop(page.get());
  page->set_theme(UITheme::make());
  auto& margin = page->add<Margin>(Sides(16));
  margin.cover();
  auto& column = margin.add<Column>(12.0f);
  // The two names are the skins of the two sides, chosen to differ.
  auto& board = column.adopt(
      std::make_unique<BattleBoard>(BoardLayout::classic(), HOST, std::array<std::string, 2>{"default", "crimson"}));
  board.set_cell_size(SlotView::SIZE * 1.3f);
  board.expand(true, false);
  auto& row = column.add<Row>(24.0f);
  row.set_align(Align::center);
  add_states(row, HOST);
  // Both fill the page independently: the row of states makes its own slots and never touches
  // those of the board.
  fill_board(board);
  auto& art = column.add<Row>(24.0f);
  art.set_align(Align::center);
  add_art(art);
  // Added to the page and not to the column, so it takes no room among the rows.
  auto& bar = page->add<TurnTimerBar>();
  bar.set_time(58, 90);
  return page;
}

const AddPages BOARD_PAGES{
    {"board", "a board with every state that a slot can show, and its effects", make_board_page, 1},
};

}  // namespace
}  // namespace qm

/*
 * Builds a menu look like a theatre: cards in a fan above, Play with the loadout below them, the
 * other entries in a dock at the foot. The constructor moves the menu's buttons into these groups
 * and links them for focus. ready() darkens the lights if there are flights, and _opens() turns
 * them on and makes the cards bow. _place works upwards from the foot, as each group's place
 * depends on the one below it, and at last tells the lights where everything stands.
 */
#include "ui/menu/menu_stage.h"

#include "core/i18n.h"
#include "scene/tween.h"
#include "ui/cards/card_view.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_hall.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/menu_loadout.h"
#include "ui/menu/stage_lights.h"
#include "ui/scenery/lamp_glow.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_hub.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr float DOCK_WIDTH = 1240, STAGE_SIDES = 48, STAGE_FOOT = 56, HERO_GAP = 28, STAGE_FAN_GAP = 12;
constexpr Vec2 PHONE_ENTRY{189, 66};  // three side by side upright
constexpr float PHONE_FOOT = 24, PHONE_GAP = 18;
constexpr float SHADOW = 56;  // distance below the cards, which float above the boards
constexpr float IN_LIP = 35;  // height of Play above the edge of the stage

}  // namespace

MenuStage::MenuStage(MainMenu& menu) : MenuLook(menu) {
  MenuHall::add_to(menu, "stage", Color::hex("1a0616").with_alpha(0.6f));
  _lights = &add<StageLights>();
  _cards = MenuLayouts::add_fan(menu, *this);
  for (CardView* card : _cards) {
    // The holder's place is read when the pointer enters, not here, so the light finds the card
    // after a new _place too.
    const Control& holder = *card->parent()->as_control();
    card->on_pointer_entered.connect([this, &holder] { _lights->follow(holder.rect().center().x); });
    card->on_pointer_left.connect([this] { _lights->follow(std::nullopt); });
  }
  // _link_focus comes last: it needs the loadout from _add_hero and the list filled by _add_dock.
  _add_hero();
  _add_dock();
  _link_focus();
}

void MenuStage::ready() {
  MenuLook::ready();
  _follow(*_dock);
  _follow(*_hero);
  if (Fx::flights_on()) _lights->turn_off();
}

void MenuStage::_opens() {
  _lights->turn_on();
  _bow();
}

void MenuStage::_add_hero() {
  _hero = &add<Column>(10.0f);
  _hero->name = "MenuHero";
  // _place makes this column as wide as the whole look, so it must not catch the pointer beside
  // its buttons.
  _hero->pointer = Pointer::ignore;
  Button& play = *_menu.play_button;
  MenuLayouts::adopt(play, *_hero);
  MenuLayouts::style_entry(play, PLAY_SIZE, 34, UITheme::BUTTON_PRIMARY);
  light_up(play);
  Label& deck = _hero->adopt(UITheme::text_label(tr("menu.layout_active_deck_s", MenuDeckView::active_deck().name),
                                                 TouchKit::readable(TouchKit::scaled_whole(16)), UITheme::MUTED));
  deck.name = "MenuHeroDeck";
  deck.pointer = Pointer::ignore;
  deck.set_align(Align::center);
  deck.set_mark(TouchHub::FONT_SCALED, true);
  _loadout = &MenuLoadout::add_to(_menu, *_hero, [this] { _menu.open_screen("scenes/deck_editor"); });
}

void MenuStage::_add_dock() {
  _dock = &add<Flow>(12.0f, 10.0f);
  _dock->name = "MenuDock";
  _dock->set_align(Align::center);
  for (Button* entry : _menu.entries()) {
    if (entry == _menu.play_button) continue;
    MenuLayouts::adopt(*entry, *_dock);
    MenuLayouts::style_entry(*entry, TouchKit::is_phone() ? PHONE_ENTRY : ENTRY_SIZE, 21, UITheme::BUTTON_SECONDARY);
    _others.push_back(entry);
  }
}

// Up and down lead from Play to the dock and back, left and right to the loadout.
void MenuStage::_link_focus() {
  Control& play = *_menu.play_button;
  FocusGrid::row(_others);
  // Without other entries the links lead from Play to itself, and front() isn't called on an empty
  // list.
  const Control& first = _others.empty() ? play : *_others.front();
  // The dock counts as one row even if it wraps. Both up and down go from Play to its first entry,
  // and from any of its entries back to Play.
  for (const Edge side : {Edge::top, Edge::bottom}) {
    FocusGrid::link(play, side, first);
    for (Control* other : _others) FocusGrid::link(*other, side, play);
  }
  const FocusGrid::Items loadout = {_loadout->character_button, _loadout->reprisal_button, _loadout->modules_button};
  FocusGrid::row(loadout);
  FocusGrid::link(play, Edge::right, *loadout.front());
  FocusGrid::link(play, Edge::left, *loadout.back());
  for (Control* button : loadout) {
    FocusGrid::link(*button, Edge::top, play);
    FocusGrid::link(*button, Edge::bottom, first);
  }
}

void MenuStage::_place() {
  const Vec2 area = MenuLayouts::apply_zoom(_menu, *this);
  const float dock_width = std::min(area.x - STAGE_SIDES, TouchKit::scaled(DOCK_WIDTH));
  // The dock wraps its entries, so its height is known only once the width is.
  const float dock_height = _dock->minimum_height(dock_width);
  const bool phone = TouchKit::is_phone();
  // An example without scaling, in 1600 x 900: the dock is 1240 wide and starts at x = 180. If it
  // is 58 high, its top is 900 - 58 - 56 = 786. A hero of 160 then begins at 786 - 160 - 28 = 598,
  // and the cards end at 586.
  const float dock_top = area.y - dock_height - (phone ? PHONE_FOOT : TouchKit::scaled(STAGE_FOOT));
  _dock->set_rect({(area.x - dock_width) / 2, dock_top, dock_width, dock_height});
  const float hero_height = _hero->minimum_height(area.x),
              hero_top = dock_top - hero_height - (phone ? PHONE_GAP : TouchKit::scaled(HERO_GAP));
  _hero->set_rect({0, hero_top, area.x, hero_height});
  const float sky = MenuLayouts::title_bottom(_menu, *this), ground = hero_top - STAGE_FAN_GAP;
  const bool tall = area.y > area.x;  // there the boards begin far below the title
  // In a tall window the fan gets the lower half of the free space: between 200 and 800 it begins
  // at 500.
  MenuLayouts::place_fan(_cards, area.x, tall ? (sky + ground) / 2 : sky, ground);
  StageLights::Places places{hero_top + IN_LIP, TouchKit::scaled(PLAY_SIZE.x), {}, 0};
  for (const CardView* card : _cards) {
    const Rect& place = card->parent()->as_control()->rect();
    places.actors.push_back(place.center().x);
    // The floor lies below the lowest card but not below the ground: with ground 586 a card ending
    // at 520 gives 576, one ending at 545 gives 586 instead of 601. This reads the holders, so
    // place_fan must have run. Without cards the floor stays 0.
    places.floor = std::min(ground, std::max(places.floor, place.bottom() + SHADOW));
  }
  _lights->set_places(places);
}

void MenuStage::_bow() {
  constexpr float BOW = 6 * 3.14159265f / 180;
  for (CardView* card : _cards) {
    Control& holder = *card->parent()->as_control();
    // Turning about the middle of the lower edge keeps the card's foot in place. After half a
    // second it is upright again.
    holder.display().pivot = {0.5f, 1};
    tween(holder)
        .to(0.25, turn_of(holder), BOW)
        .curve(Curve::sine_in_out)
        .to(0.25, turn_of(holder), 0.0f)
        .curve(Curve::sine_in_out);
  }
}

}  // namespace qm

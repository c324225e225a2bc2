// Whatever the look of the menu: the same entries lead to the same screens, also by keys and pad, and carry their
// badges.
#include "core/i18n.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "platform/system.h"
#include "platform/update_check.h"
#include "ui/cards/card_holder.h"
#include "ui/cards/card_view.h"
#include "ui/choices/menu_badges.h"
#include "ui/choices/play_modal.h"
#include "ui/menu/coming_soon.h"
#include "ui/menu/display_case.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/member.h"
#include "ui/menu/menu_deck_view.h"
#include "ui/menu/menu_layouts.h"
#include "ui/menu/menu_showcase.h"
#include "ui/menu/tavern_modes.h"
#include "ui/menu/update_banner.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

// Gives every test the same way through the looks: open() forces one and goes to the menu anew.
// Motion is off by default, so that places can be read soon after the opening.
class MenuLooksTest : public PlayTest {
 protected:
  explicit MenuLooksTest(bool motion = false) : PlayTest(motion) {
    ScreenNav::add_screen<MainMenu>();
    ComingSoon::fill_gaps();
  }
  ~MenuLooksTest() override { MenuLayouts::forced_style.clear(); }

  static void sign_in() {
    sign_in_member({{"level", 14}, {"gold", 2450}, {"tutorialDone", true}, {"packs", {{"standard", 2}}}},
                   R"({"missions": [{"state": "COMPLETED"}]})");
  }
  // The deck is made the active one as well, since the looks show the active deck.
  static void use_deck(const Json& cards) {
    DeckStore::import_account({{"active", "The South Gate"}, {"decks", {{"The South Gate", cards}}}});
  }

  // Every look, as each kind of player sees it
  void for_each_look(const std::function<void()>& check) {
    // The order matters, because what one player sets stays for the next: the one with the empty
    // deck is still signed in.
    const std::pair<const char*, void (*)()> PLAYERS[] = {
        {"signed out", [] {}}, {"signed in", sign_in}, {"with an empty deck", [] { use_deck(Json::array()); }}};
    for (const auto& [player, become] : PLAYERS) {
      // Done before the looks are opened, so that each menu is built from this player's data.
      become();
      for (const std::string_view look : MenuLayouts::ALL) {
        SCOPED_TRACE(std::string(look) + ", " + player);
        open(look);
        check();
      }
    }
  }
  void open(std::string_view look) {
    MenuLayouts::forced_style = look;
    ScreenNav::go(MainMenu::SCENE);
    stage.run_for(0.2);
  }
  static MainMenu& menu() { return dynamic_cast<MainMenu&>(*ScreenNav::current()); }
  UpdateBanner& tell_update() {
    // The download is filed under the platform the tests run on, so that the banner has something
    // to offer on any machine. Without a banner the dereference below would fail.
    menu().tell_update({{"downloads", {{UpdateCheck::platform_key(os_name()), "https://example.org/game"}}}});
    stage.settle();
    return *menu().find_as<UpdateBanner>("UpdateBanner");
  }
};

TEST_F(MenuLooksTest, EveryEntryLeadsToItsScreenAndBack) {
  constexpr std::string_view ENTRIES[] = {"ProfileButton",    "DeckEditorButton", "GlossaryButton",
                                          "CollectionButton", "ShopButton",       "MissionsButton"};
  for_each_look([&] {
    for (const std::string_view entry : ENTRIES) {
      // A copy, taken before the click, because the menu and its button may be gone once the next
      // screen is shown.
      const std::string title = menu().entry(entry)->text();
      stage.click(*menu().entry(entry));
      stage.run_for(0.1);
      // A failed ASSERT leaves just this lambda: the remaining entries of the look are skipped,
      // and the next look is still checked.
      ASSERT_EQ(ScreenNav::current()->name, "ComingSoon") << entry;
      const std::vector<Label*> labels = ScreenNav::current()->all<Label>();
      EXPECT_TRUE(std::any_of(labels.begin(), labels.end(),
                              [&](Label* label) { return upper(label->text()) == upper(title); }));
      // Going back has to end at the menu, or the next round of the loop would have no entry to
      // click.
      press(Key::escape);
      stage.run_for(0.1);
      ASSERT_EQ(ScreenNav::current()->name, "MainMenu");
    }
    stage.click(*menu().play_button);
    stage.run_for(0.1);
    // Looks with a list of modes unfold it. The others open the play modal instead.
    EXPECT_TRUE(menu().modes_menu ? menu().modes_menu->visible() : menu().play_modal->is_open());
    EXPECT_TRUE(menu().entry("QuitButton")->shown());
  });
}

TEST_F(MenuLooksTest, KeysAndPadReachEveryButtonFromPlay) {
  // Both devices number the ways alike: 0 left, 1 up, 2 right, 3 down.
  const std::function<void(int)> devices[] = {
      [&](int way) {
        press(std::array{Key::left, Key::up, Key::right, Key::down}[way]);
      },
      [&](int way) {
        push(std::array{PadButton::left, PadButton::up, PadButton::right, PadButton::down}[way]);
      }};
  InputHub::force_source(InputHub::Source::keyboard);
  for_each_look([&] {
    tell_update();
    for (const auto& go : devices) {
      std::vector<Control*> reached = {menu().play_button};
      // A search outwards from Play: `reached` grows while it is walked, and the loop ends when no
      // control leads to a new one. It goes by index because push_back may move the elements,
      // which would break iterators.
      for (size_t i = 0; i < reached.size(); ++i)
        for (int way = 0; way < 4; ++way) {
          // Each way is tried from the same control, so the focus is put back after the step
          // before.
          reached[i]->grab_focus();
          go(way);
          if (Control* next = stage.focused(); next && !contains(reached, next)) reached.push_back(next);
        }
      // The banner was shown before the search, so its controls have to be reachable as well.
      for (const Control* control : stage.focusable()) EXPECT_TRUE(contains(reached, control)) << control->name;
    }
  });
}

TEST_F(MenuLooksTest, ThePurseFillsWhenTheCollectionArrives) {
  for (const std::string_view look : {MenuLayouts::TAVERN, MenuLayouts::HUB, MenuLayouts::TABLE}) {
    // Starts without a collection, so that the gold can only come from the one that arrives after
    // the opening.
    Economy::forget();
    open(look);
    Economy::set_collection({{"gold", 2450}});
    const std::vector<Label*> labels = menu().all<Label>();
    EXPECT_TRUE(std::any_of(labels.begin(), labels.end(), [](Label* label) {
      // Compares only the beginning, as a look may put more on the same label.
      return starts_with(label->text(), tr("collection.gold_n", 2450));
    })) << look;
  }
}

TEST_F(MenuLooksTest, BadgesHangOnTheirButtons) {
  sign_in();
  for (const std::string_view look : MenuLayouts::ALL) {
    open(look);
    // The data from sign_in() gives all three something to tell: the daily challenge is not won,
    // two packs are unopened and a mission is completed.
    for (const char* name : {"PlayButton", "ShopButton", "MissionsButton"}) {
      const Button& button = *menu().entry(name);
      const auto* badge = button.child_as<Control>(MenuBadges::NAME);
      ASSERT_TRUE(badge && badge->shown()) << look << " " << name;
      // The badge may stick out over the edge, but its centre has to lie on the button or within 4
      // of it.
      EXPECT_TRUE(button.global_rect().grown(4).contains(badge->global_rect().center())) << look << " " << name;
    }
  }
}

TEST_F(MenuLooksTest, EveryEntryStaysWithinTheWindowAndBesideTheNewsOfAnUpdate) {
  I18n::use_language("es");
  // Sixty of the widest letter make a deck name that pushes the layout as far as it will go.
  const std::string longest(60, 'W');
  DeckStore::import_account({{"active", longest}, {"decks", {{longest, DeckStore::default_names()}}}});
  for (const Vec2 window : {Vec2(1920, 1080), Vec2(1280, 720), Vec2(1440, 1080), Vec2(1080, 1920), Vec2(2560, 1080)}) {
    stage.set_pixels(window);
    for (const std::string_view look : MenuLayouts::ALL) {
      open(look);
      const UpdateBanner& news = tell_update();
      // Asks what a press in the middle of the banner's button would hit. Any part of the menu
      // lying over it would be found instead.
      EXPECT_EQ(stage.control_at(news.action_button->global_rect().center()), news.action_button) << look;
      const Rect screen = Rect({}, stage.size()).grown(1);
      for (const Button* entry : menu().entries()) {
        const Rect place = entry->global_rect();
        // The rectangle equals its clipped self only if no side sticks out of the window by more
        // than the tolerance of 1.
        EXPECT_EQ(place.clipped(screen), place) << look << " " << entry->name << " " << window.x << "x" << window.y;
        EXPECT_FALSE(place.overlaps(news.global_rect())) << look << " " << entry->name << " " << window.x;
      }
      for (const PictureBox* logo : menu().all<PictureBox>())
        if (ends_with(logo->name, "Logo") && logo->shown()) {
          EXPECT_FALSE(logo->global_rect().overlaps(news.global_rect())) << look << " " << window.x;
        }
      // Only looks that show the deck have this view. Its cards have to fit the window too.
      if (const auto* deck = menu().find_as<MenuDeckView>("DeckView")) {
        const Rect cards = deck->cards_grid->global_rect();
        EXPECT_EQ(cards.clipped(screen), cards) << look << " " << window.x << "x" << window.y;
      }
    }
  }
}

TEST_F(MenuLooksTest, ThePlayCardIsLargerAndStandsOnTheSameArc) {
  open(MenuLayouts::CARDS);
  const Control& hand = *menu().find_as<Control>("MenuHand");
  // The lower edge of a card in the hand. A larger value means lower on the screen.
  const auto foot = [&](size_t i) { return hand.children()[i]->as_control()->rect().bottom(); };
  ASSERT_EQ(hand.children().size(), 8);
  EXPECT_EQ(hand.children()[3].get(), menu().play_button);
  // With eight cards the middle lies between 3 and 4, so these two stand equally high although
  // Play is larger. Card 2 is further out and therefore lower.
  EXPECT_FLOAT_EQ(foot(3), foot(4));
  EXPECT_GT(foot(2), foot(3));
  EXPECT_FLOAT_EQ(menu().play_button->size().x, hand.children()[4]->as_control()->size().x * 1.12f);

  Button& shop = *menu().entry("ShopButton");
  // Measured while another control has the focus, so that it is the height the card must return
  // to.
  const float rest = shop.global_rect().top();
  shop.grab_focus();
  EXPECT_LT(shop.global_rect().top(), rest - 20);
  menu().play_button->grab_focus();
  EXPECT_FLOAT_EQ(shop.global_rect().top(), rest);
}

TEST_F(MenuLooksTest, TheShowcaseChangesOnlyAmongSeveralCardsAndWithMotion) {
  const auto shown = [&]() -> std::string {
    const CardHolder& holder = *menu().find_as<DisplayCase>("LitCase")->holder;
    // Every reading also checks that the card sits in the middle of its holder, since a new card
    // is put in at each change.
    if (holder.card()) {
      EXPECT_LT((holder.card()->global_rect().center() - holder.global_rect().center()).length(), 1);
    }
    return holder.card() ? holder.card()->def->name : "";
  };
  struct Case {
    Json cards;
    bool reduced;
    std::string first, then;
  };
  // Two copies of one card count as one, so nothing changes. With two different cards Grand
  // Paladin comes first although it is listed second, and Mend follows, unless motion is reduced.
  const Case CASES[] = {{Json::array(), false, "", ""},
                        {{"Mend", "Mend"}, false, "Mend", "Mend"},
                        {{"Mend", "Grand Paladin"}, false, "Grand Paladin", "Mend"},
                        {{"Mend", "Grand Paladin"}, true, "Grand Paladin", "Grand Paladin"}};
  for (const auto& [cards, reduced, first, then] : CASES) {
    use_deck(cards);
    // Set before the opening, so that the showcase knows from the start whether it may change.
    Fx::set_reduced(reduced, false);
    open(MenuLayouts::SHOWCASE);
    EXPECT_EQ(shown(), first);
    stage.run_for(MenuShowcase::SHOWCASE_SECONDS);
    EXPECT_EQ(shown(), then) << cards.size() << reduced;
  }
  // The setting is global, so it is put back for the tests that follow.
  Fx::set_reduced(false, false);
}

// The same fixture with motion switched on, for what can be seen only while things move.
class MovingMenuLooksTest : public MenuLooksTest {
 protected:
  MovingMenuLooksTest() : MenuLooksTest(true) {}
};

// Whatever moves at the opening must end in the same place as without motion.
TEST_F(MovingMenuLooksTest, WhatMovesAtTheOpeningComesToItsPlace) {
  constexpr std::pair<std::string_view, const char*> MOVED[] = {
      {MenuLayouts::HUB, "HubCard_0"}, {MenuLayouts::TABLE, "TableShine"}, {MenuLayouts::STAGE, "PlayButton"}};
  for (const auto& [look, name] : MOVED) {
    open(look);
    const auto& part = *menu().find_as<Control>(name);
    // open() has let just 0.2 seconds pass, so the part must still be faint. A part that was there
    // at once would not test the movement.
    EXPECT_LT(part.tint.a, 0.5f) << look;
    stage.run_for(2.5);
    EXPECT_GT(part.tint.a, 0.7f) << look;
    // Compares where the part's origin is drawn with where the layout puts it. An offset left over
    // from the movement would show as a distance between the two.
    const Vec2 shown = part.global_transform() * Vec2(), stands = part.global_layout_transform() * Vec2();
    EXPECT_LT((shown - stands).length(), 1) << look;
  }
}

}  // namespace
}  // namespace qm

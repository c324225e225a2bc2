#include "ui/collection/collection_screen.h"

#include <set>

#include "core/i18n.h"
#include "core/player/card_look.h"
#include "core/player/deck_editor_model.h"
#include "core/player/progression_data.h"
#include "server/rules/game_service_memory.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/card_look_picker.h"
#include "ui/detail/choice_card.h"
#include "ui/detail/collection_parts.h"
#include "ui/detail/face_card.h"
#include "ui/detail/filter_drawer.h"
#include "ui/detail/mastery_views.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

constexpr const char* ME = "Wren";
constexpr const char* CARD = "card:Sentinel Prime";

class CollectionTest : public PlayTest {
 protected:
  CollectionTest() {
    install_collection_parts();
    ScreenNav::add_screen("scenes/main_menu", [] { return std::make_unique<Screen>(); });
  }
  ~CollectionTest() override { CardDetail::collection_part = nullptr; }

  CollectionScreen& open() {
    ScreenNav::show(std::make_unique<CollectionScreen>());
    screen = static_cast<CollectionScreen*>(ScreenNav::current());
    stage.run_for(0.2);
    return *screen;
  }
  GamePlayer& me() { return service.player(ME); }
  void sign_in() {
    service.sign_in(ME);
    me().dust = 5000;
    me().items[CARD].copies = 3;
  }
  // Presses a button that the focus can reach, and gives the answer time to arrive.
  void press_button(Button* button) {
    ASSERT_NE(button, nullptr);
    ASSERT_FALSE(button->disabled()) << button->name;
    button->grab_focus();
    press(Key::enter);
    stage.run_for(0.5);
  }
  // The same with another device: what lies outside of the view is scrolled to first, and nothing may cover it.
  enum class Device { mouse, finger, pad };
  void use(Control& control, Device device) {
    if (auto* list = control.ancestor<Scroll>()) list->bring_into_view(control);
    stage.settle();
    if (device == Device::mouse) {
      stage.click(control);
    } else if (device == Device::finger) {
      tap(control.global_rect().center());
    } else {
      Control* place = &control;  // a card is chosen by the cell around it
      while (place->focus_mode == FocusMode::none) place = place->ancestor<Control>();
      place->grab_focus();
      push(PadButton::a);
    }
    stage.run_for(0.5);
  }
  Button* in_detail(const char* name) { return screen->detail->find_as<Button>(name); }
  CardLookPicker* looks() { return screen->detail->find_as<CardLookPicker>("CardLookPicker"); }

  GameServiceMemory service;
  CollectionScreen* screen = nullptr;
};

TEST_F(CollectionTest, WithoutAnAccountEverythingIsThereToBrowse) {
  open();
  const std::vector<std::string> all = screen->filter.visible_items();
  EXPECT_EQ(all.size(), ProgressionData::published_items().size());
  EXPECT_EQ(screen->status->text(), tr("collection.needs_account"));
  EXPECT_EQ(screen->grid->find("Copies"), nullptr);
  EXPECT_EQ(ProgressionData::kind_of(all.front()), "unit");
  EXPECT_EQ(ProgressionData::kind_of(all.back()), "reprisal");

  const auto found = [&](const char* text) {
    screen->search->set_text(text);
    screen->search->on_changed(text);
    stage.run_for(0.1);
    return screen->filter.visible_items();
  };
  I18n::use_language("es");
  const std::string hermit = I18n::card_name("Avel the Hermit");
  I18n::use_language("en");
  EXPECT_EQ(found(" HERMIT "), std::vector<std::string>{"character:hermit"});
  use(*screen->filters, Device::mouse);
  EXPECT_EQ(focused(), "Search") << "a name can be typed at once";
  screen->drawer->close_view();
  found("no such thing");
  EXPECT_TRUE(screen->nothing->visible());
  screen->drawer->clear_all();
  EXPECT_EQ(screen->filter.visible_items(), all);

  static_cast<Button*>(screen->drawer->find("Filter_kind")->find("module"))->press();
  stage.run_for(0.1);
  for (const std::string& item : screen->filter.visible_items()) {
    EXPECT_EQ(ProgressionData::kind_of(item), "module");
    screen->pick(item);
    stage.settle();
    ASSERT_TRUE(screen->detail->is_open()) << item;
  }
  press(Key::escape);
  EXPECT_FALSE(screen->detail->is_open());
  press(Key::escape);
  stage.run_for(1);
  EXPECT_EQ(dynamic_cast<CollectionScreen*>(ScreenNav::current()), nullptr);
}

TEST_F(CollectionTest, CopiesAreCraftedConvertedAndInvestedByKeys) {
  sign_in();
  open();
  screen->grid->content(CARD)->find_as<Control>(CARD)->grab_focus();
  press(Key::enter);
  stage.run_for(0.5);
  ASSERT_TRUE(screen->detail->is_open());
  const int dust = me().dust;
  press_button(in_detail("Craft"));
  EXPECT_EQ(me().items[CARD].copies, 4);
  EXPECT_LT(me().dust, dust);
  EXPECT_EQ(focused(), "Craft") << "keys go on where they were";
  press_button(in_detail("Convert"));
  press_button(in_detail("Invest"));
  EXPECT_EQ(me().items[CARD].copies, 2);
  EXPECT_EQ(me().items[CARD].invested, 1);
  EXPECT_NE(screen->detail->plain_text().find(tr("collection.copies_invested", 2, 1)), std::string::npos);

  const auto told = [&](const char* problem) {
    const auto* line = screen->detail->find_as<Label>("Problem");
    return line && line->shown() && line->text() == tr(problem);
  };
  me().dust = 0;  // spent on another device
  press_button(in_detail("Craft"));
  EXPECT_TRUE(told("economy.error_not_enough_dust"));
  EXPECT_TRUE(in_detail("Craft")->disabled()) << "the dust that is left shows";
  screen->detail->choose(DetailTab::mastery);
  press_button(in_detail("InvestButton"));
  EXPECT_EQ(me().items[CARD].invested, 2);
  EXPECT_EQ(me().items[CARD].copies, 1);
  EXPECT_TRUE(in_detail("InvestButton")->disabled()) << "its mastery needs no more";
  screen->detail->choose(DetailTab::info);
  EXPECT_TRUE(in_detail("Invest")->disabled());
  me().items[CARD].copies = 0;
  press_button(in_detail("Convert"));
  EXPECT_TRUE(told("economy.error_not_enough_copies"));
  EXPECT_TRUE(in_detail("Convert")->disabled());
  press(Key::escape);
  EXPECT_EQ(focused(), CARD);
  push(PadButton::right_shoulder);
  EXPECT_EQ(focused(), "filter.title") << "out of the long list";
  push(PadButton::left_shoulder);
  EXPECT_EQ(focused(), CARD);
  push(PadButton::a);
  EXPECT_TRUE(screen->detail->is_open());
}

TEST_F(CollectionTest, QuickTapsOnACardOnlyOpenItAndThoseOnAButtonTradeOneCopy) {
  sign_in();
  open();
  screen->pick(CARD);
  stage.run_for(1);
  const auto tap_thrice = [&](Vec2 at, std::string_view meanwhile) {
    for (int i = 0; i < 3; ++i) {
      tap(at);
      stage.run_for(0.15);  // the answer comes between them
      if (i == 0 && !meanwhile.empty()) screen->pick(std::string(meanwhile));
    }
    stage.run_for(1);
  };
  for (const auto& [action, copies] : {std::pair("Craft", 4), std::pair("Convert", 3), std::pair("Invest", 2)}) {
    tap_thrice(in_detail(action)->global_rect().center(), "");
    EXPECT_EQ(me().items[CARD].copies, copies) << action;
  }
  const Vec2 convert = in_detail("Convert")->global_rect().center();
  screen->detail->close_view();
  stage.run_for(1);
  tap_thrice(convert, CARD);
  EXPECT_TRUE(screen->detail->is_open());
  EXPECT_EQ(me().items[CARD].copies, 2);

  for (const int copies : {1, 0}) {  // after the last copy Craft has the focus
    in_detail("Convert")->grab_focus();
    for (int press = 0; press < 3; ++press) push(PadButton::a), stage.run_for(0.15);
    stage.run_for(1);
    EXPECT_EQ(me().items[CARD].copies, copies);
  }
}

TEST_F(CollectionTest, TheLastLevelAsksForCopiesOfWhatCanBeCrafted) {
  const int levels = MasteryProgress::of(CARD).levels;
  const int needed = static_cast<int>(get_int(ProgressionData::config("mastery"), "final_level_copies"));
  for (const auto& [item, asks] :
       {std::pair(CARD, true), {"card:Shield Recruit", false}, {"reprisal:wild_fury", false}}) {
    Economy::set_collection({{"items", {{item, {{"copies", 1}, {"mastery", {{"level", levels - 1}}}}}}}});
    const auto panel = MasteryViews::panel(item);
    const std::vector<Label*> lines = panel->all<Label>();
    const std::string asked = tr("collection.final_level_needs", 0, needed);
    EXPECT_EQ(std::any_of(lines.begin(), lines.end(), [&](Label* line) { return line->text() == asked; }), asks)
        << item;
  }
}

TEST_F(CollectionTest, ACraftedCopyCanJoinTheDeckAtOnce) {
  sign_in();
  me().items[CARD].copies = 0;
  DeckEditorModel deck;
  deck.create_deck();
  auto& detail = stage.root().add<CardDetail>();
  detail.start([]() -> Task<> { co_await Economy::refresh(); });
  stage.run_for(0.1);
  detail.open(deck, {face_card(CARD)});
  const auto button = [&](const char* name) { return detail.find_as<Button>(name); };
  EXPECT_TRUE(button("card_detail.add_deck")->disabled());
  press_button(button("Craft"));
  press_button(button("card_detail.add_deck"));
  EXPECT_EQ(deck.size(), 1);
}

TEST_F(CollectionTest, EveryDeviceDoesEverything) {
  sign_in();
  open();
  for (const Device device : {Device::mouse, Device::finger, Device::pad}) {
    SCOPED_TRACE(static_cast<int>(device));
    me().items[CARD] = {};
    me().items[CARD].copies = 1;
    me().dust = 5000;
    use(*screen->grid->content(CARD)->find_as<Control>(CARD), device);
    ASSERT_TRUE(screen->detail->is_open());
    for (const char* action : {"Craft", "Craft", "Convert", "Invest"}) use(*in_detail(action), device);
    EXPECT_EQ(me().items[CARD].copies, 1);
    EXPECT_EQ(me().items[CARD].invested, 1);
    use(*in_detail("card_detail.tab_look"), device);
    use(looks()->locked_cards.at("foil")->card(), device);
    use(*looks()->unlock_button, device);
    EXPECT_EQ(me().items[CARD].worn, "foil");
    use(looks()->variant_cards.at("default")->card(), device);
    EXPECT_EQ(me().items[CARD].worn, "");
    if (device == Device::pad)
      push(PadButton::b);
    else
      use(*screen->detail->close_button, device);
    EXPECT_FALSE(screen->detail->is_open());
  }
}

TEST_F(CollectionTest, ABoughtLookIsWornThoughItsPickerIsGone) {
  sign_in();
  open();
  const std::string name(ProgressionData::local_id(CARD));
  screen->pick(CARD);
  screen->detail->choose(DetailTab::look);
  stage.settle();
  ASSERT_NE(looks(), nullptr);
  EXPECT_TRUE(looks()->random_button->disabled()) << "there is only one";
  looks()->preview("mastery_gold");
  EXPECT_FALSE(looks()->unlock_button->visible()) << "mastery brings it, dust does not";
  const Ref<CardLookPicker> first = *looks();
  looks()->preview("foil");
  EXPECT_EQ(CardLook::variant_of(name), "default");
  press_button(looks()->unlock_button);
  EXPECT_FALSE(first) << "the detail shows the new collection";
  EXPECT_EQ(CardLook::variant_of(name), "foil");
  EXPECT_EQ(me().items[CARD].worn, "foil");
  EXPECT_TRUE(looks()->variant_cards.at("foil")->chosen());
  EXPECT_EQ(focused(), "Look_foil") << "keys go on from it";

  std::set<std::string> drawn;
  for (int i = 0; i < 30; ++i) {
    const std::string before = CardLook::variant_of(name);
    looks()->randomize();
    EXPECT_NE(CardLook::variant_of(name), before);
    drawn.insert(CardLook::variant_of(name));
  }
  EXPECT_EQ(drawn, (std::set<std::string>{"default", "foil"})) << "never a locked one";

  // The list of cards and the rival show what the server knows.
  looks()->choose("foil");
  stage.run_for(0.1);
  looks()->reset();
  stage.run_for(0.1);
  EXPECT_EQ(me().items[CARD].worn, "");
  looks()->randomize();
  stage.run_for(0.1);
  EXPECT_EQ(me().items[CARD].worn, "foil");
}

TEST_F(CollectionTest, ExtraCopiesBecomeDust) {
  sign_in();
  open();
  screen->find_as<Button>("ConvertExtras")->grab_focus();
  press(Key::enter), press(Key::enter);
  EXPECT_EQ(me().items[CARD].copies, 3) << "a double press only asks";
  screen->ask_convert();
  stage.run_for(0.5);
  const int dust = me().dust;
  press_button(screen->find_as<Button>("ConfirmConvert"));
  EXPECT_EQ(me().items[CARD].copies, 2);
  EXPECT_EQ(screen->status->text(), tr("collection.converted_n_dust", me().dust - dust));
  EXPECT_EQ(screen->find("ConvertConfirm"), nullptr) << "one question was asked, not two";
  screen->ask_convert();
  EXPECT_TRUE(screen->find_as<Button>("ConfirmConvert")->disabled()) << "nothing is left";
}

TEST_F(CollectionTest, NewsAreGoneOnceTheyWereLookedAt) {
  sign_in();
  open();
  EXPECT_EQ(screen->news_only->text(), tr("collection.show_news")) << "the first collection is no news";
  const std::string fresh = "card:Kraken";
  me().items[fresh].copies = 1;
  open();
  EXPECT_EQ(screen->news_only->text(), tr("collection.show_news") + " (1)");
  screen->news_only->press();
  stage.run_for(0.1);
  EXPECT_EQ(screen->filter.visible_items(), std::vector<std::string>{fresh});
  ASSERT_NE(screen->grid->content(fresh)->find("NewBadge"), nullptr);
  screen->pick(fresh);
  EXPECT_EQ(screen->grid->content(fresh)->find("NewBadge"), nullptr);
  EXPECT_EQ(screen->grid->count(), 1) << "it stays until the list is made anew";
  screen->refresh();
  EXPECT_EQ(screen->grid->count(), 0);
}

Task<QKHttpResult> (*answer)(std::string, std::string, Json) = nullptr;
Task<QKHttpResult> answer_late(std::string method, std::string path, Json body) {
  co_await seconds(0.4);
  Task<QKHttpResult> answering = answer(std::move(method), std::move(path), std::move(body));
  QKHttpResult result = co_await answering;
  co_return result;
}

TEST_F(CollectionTest, PressedAgainBeforeTheAnswerItInvestsOneCopy) {
  sign_in();
  answer = Economy::send;
  Economy::send = answer_late;
  open();
  stage.run_for(1);
  screen->pick(CARD);
  screen->detail->choose(DetailTab::mastery);
  stage.run_for(0.2);
  for (int press = 0; press < 2; ++press) {
    if (Button* invest = in_detail("InvestButton"); invest && !invest->disabled()) stage.click(*invest);
    stage.run_for(0.1);
  }
  stage.run_for(3);
  EXPECT_EQ(me().items[CARD].invested, 1);
}

Task<QKHttpResult> lose_purchases(std::string method, std::string path, Json body) {
  const bool lost = ends_with(path, "/invest") || ends_with(path, "/convert");
  Task<QKHttpResult> answering = answer(std::move(method), std::move(path), std::move(body));
  QKHttpResult result = co_await answering;
  co_return lost ? QKHttpResult::transport_failure("lost", "") : result;
}

TEST_F(CollectionTest, APromiseNotToCountTwiceEndsWhenThePurchaseShows) {
  sign_in();
  answer = Economy::send;
  Economy::send = lose_purchases;
  open();
  screen->ask_convert();
  stage.run_for(0.5);
  press_button(screen->find_as<Button>("ConfirmConvert"));
  stage.run_for(8);
  EXPECT_EQ(screen->status->text(), tr("economy.error_lost"));
  screen->pick(CARD);
  const auto told = [&] { return screen->detail->find_as<Label>("Status")->text(); };
  screen->detail->choose(DetailTab::mastery);
  press_button(in_detail("InvestButton"));
  stage.run_for(8);
  EXPECT_EQ(told(), tr("economy.error_lost"));
  screen->detail->choose(DetailTab::info);
  press_button(in_detail("Craft"));
  EXPECT_EQ(Economy::invested(CARD), 1);
  EXPECT_EQ(told() + screen->status->text(), "");

  screen->detail->choose(DetailTab::mastery);
  press_button(in_detail("InvestButton"));
  stage.run_for(8);
  EXPECT_EQ(told(), tr("economy.error_lost"));
  screen->detail->choose(DetailTab::look);
  looks()->reset();
  stage.run_for(0.5);
  EXPECT_EQ(Economy::invested(CARD), 2);
  EXPECT_EQ(told(), "") << "another look also brings the collection";
}

TEST_F(CollectionTest, ARefusalStaysUntilTheNextCollection) {
  sign_in();
  open();
  screen->pick(CARD);
  me().dust = 0;  // spent on another device
  press_button(in_detail("Craft"));
  const Label* problem = screen->detail->find_as<Label>("Problem");
  EXPECT_EQ(problem->text(), tr("economy.error_not_enough_dust"));
  me().dust = 5000;
  TaskScope scope;
  scope.start([]() -> Task<> { co_await Economy::refresh(); });
  EXPECT_EQ(problem->text(), "");
}

}  // namespace
}  // namespace qm

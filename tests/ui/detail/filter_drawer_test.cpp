#include "ui/detail/filter_drawer.h"

#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "ui/detail/item_texts.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class FilterDrawerTest : public PlayTest {
 protected:
  FilterDrawerTest() {
    ScreenNav::show(std::make_unique<Control>());
    ScreenNav::current()->cover();
    drawer = &ScreenNav::current()->add<FilterDrawer>(filters, CardDB::load_cards(), [this] { ++cleared; });
    drawer->changed.connect([this] { ++changes; });
    drawer->open_view();
    stage.settle();
  }
  Button& chip(const std::string& row, const std::string& key) {
    return *drawer->find("Filter_" + row)->find_as<Button>(key);
  }
  CardFilters filters;
  FilterDrawer* drawer;
  int changes = 0, cleared = 0;
};

TEST_F(FilterDrawerTest, ChipsChangeTheFiltersOfTheirHost) {
  chip("attack", "6").press();
  chip("ownership", "owned").press();
  chip("rarity", "epic").press();
  chip("keywords", "barrier").press();
  EXPECT_EQ(filters.attack, CardFilters::STAT_MAX);
  EXPECT_EQ(filters.ownership, CardFilters::Ownership::owned);
  EXPECT_EQ(filters.rarities, CardFilters::Ids{"epic"});
  EXPECT_EQ(filters.keywords, CardFilters::Ids{"barrier"});
  EXPECT_EQ(changes, 4);
  chip("rarity", "epic").press();
  EXPECT_TRUE(filters.rarities.empty());

  drawer->press_chip("ownership", "all");
  EXPECT_TRUE(chip("ownership", "all").pressed());
  EXPECT_FALSE(chip("ownership", "owned").pressed());
  EXPECT_EQ(changes, 5) << "shown, not pressed";
}

TEST_F(FilterDrawerTest, ClearingMakesAllChipsAnew) {
  chip("rarity", "epic").press();
  chip("health", "2").press();
  stage.click(*drawer->clear_button);
  stage.settle();
  EXPECT_EQ(filters.active_count(), 0);
  EXPECT_EQ(cleared, 1);
  EXPECT_TRUE(chip("health", "-1").pressed());
  EXPECT_FALSE(chip("rarity", "epic").pressed());
  chip("rarity", "rare").press();
  EXPECT_EQ(filters.rarities, CardFilters::Ids{"rare"});

  press(Key::escape);
  EXPECT_FALSE(drawer->is_open());
}

class ItemTextsTest : public Fixture {};

TEST_F(ItemTextsTest, NamesAndRefusals) {
  EXPECT_EQ(ItemTexts::message_for("not_enough_dust"), tr("economy.error_not_enough_dust"));
  EXPECT_EQ(ItemTexts::message_for("lost", "the connection was reset"), tr("economy.error_lost"));
  EXPECT_EQ(ItemTexts::message_for("TEAPOT", "I am a teapot"), "I am a teapot");
  EXPECT_EQ(ItemTexts::message_for("", ""), tr("economy.error_generic"));
  EXPECT_EQ(ItemTexts::display_name("character:dark_forest"), "Dark Forest");
  EXPECT_EQ(ItemTexts::classification("card:Sentinel Prime"), "Empire · Sentinel");
  EXPECT_EQ(ItemTexts::classification("card:unknown"), "Neutral");
  EXPECT_EQ(ItemTexts::source_text({RewardSource::level, "", 7}), tr("collection.source_level_n", 7));
}

}  // namespace
}  // namespace qm

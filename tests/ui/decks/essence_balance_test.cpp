#include "ui/decks/essence_balance.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "ui/decks/deck_essence.h"

namespace qm {
namespace {

Json gain(const char* color) {
  return {{"trigger", "on_play"}, {"effect", "gain_essence"}, {"essence", color}, {"amount", 1}};
}
CardRef card(const char* name, Json more) {
  more["name"] = name;
  more["type"] = "unit";
  return intern_card(more);
}
const CardRef RED = card("Giver", {{"abilities", {gain("red"), gain("red")}}});
const CardRef SPENDER = card("Spender", {{"essence_cost", {{"red_or_blue", 1}}}});
const CardRef PLAIN = card("Plain", Json::object());

TEST(EssenceBalance, EachCopyCountsOnceAColour) {
  const EssenceBalance balance = EssenceBalance::of({RED, RED, SPENDER, PLAIN}, {});
  EXPECT_EQ(balance.sources, (Essence{0, 2, 0, 0}));
  EXPECT_EQ(balance.consumers, (Essence{0, 1, 0, 1})) << "a price in two colours counts for both";
  EXPECT_EQ(balance.generator_cards, 2);
  EXPECT_EQ(balance.consumer_cards, 1);
  const EssenceBalance worn = EssenceBalance::of({PLAIN, PLAIN}, {{"Plain", RED}});
  EXPECT_EQ(worn.sources, (Essence{0, 2, 0, 0})) << "a module gives for every copy of its unit";
  EXPECT_TRUE(EssenceBalance::of({PLAIN}, {}).colors.empty());
}

TEST(EssenceBalance, WarnsOfColoursThatAreSpentAndHardlyMade) {
  const CardRef red_price = card("Red price", {{"essence_cost", {{"red", 1}}}});
  const std::string few = tr("deck_editor.warn_few_sources", EffectText::essence_name("red"), 3, 4);
  EXPECT_EQ(EssenceBalance::of({RED, RED, RED, red_price}, {}).warnings(), std::vector<std::string>{few});
  EXPECT_TRUE(EssenceBalance::of({RED, RED, RED, RED, red_price}, {}).warnings().empty());
  EXPECT_TRUE(EssenceBalance::of({RED}, {}).warnings().empty());
  EXPECT_EQ(
      EssenceBalance::of({red_price, RED, RED, RED, RED, red_price, red_price, red_price, red_price}, {}).warnings(),
      std::vector<std::string>{tr("deck_editor.warn_more_consumers", 5, 4)});
}

TEST(EssenceBalance, ASingleCardTellsOnlyWhatItHas) {
  EXPECT_EQ(DeckEssence::card_info(PLAIN), nullptr);
  const auto info = DeckEssence::card_info(SPENDER, RED);
  EXPECT_EQ(info->find("Price")->children().size(), 0u) << "a stone of two colours stands in the tooltip only";
  EXPECT_NE(info->find("Gain"), nullptr);
  EXPECT_EQ(info->find("Evolve"), nullptr);
}

}  // namespace
}  // namespace qm

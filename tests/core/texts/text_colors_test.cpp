#include "core/texts/text_colors.h"

#include <gtest/gtest.h>

#include "base/text.h"
#include "core/catalogue/event_kind.h"

namespace qm {
namespace {

// "<ff7a8a|text>" is short for the text in that color.
std::string short_form(std::string marked) {
  marked = replace_all(replace_all(std::move(marked), "[color=#", "<"), "[/color]", ">");
  return replace_all(std::move(marked), "]", "|");
}

TEST(TextColors, RulesLines) {
  struct {
    const char *category, *line, *marked;
  } const cases[] = {{"damage", "Deal 3 damage", "<ff7a8a|✖ Deal><ededf5| <ff7a8a|3> damage>"},
                     {"heal", "On death: heal 2", "<4ee0b5|✚ On death><ededf5|: heal <4ee0b5|2>>"},
                     {"damage", "3 damage to all", "<ededf5|<ff7a8a|3> damage to all>"},
                     {"damage", "One more word 3", "<ededf5|One more word <ff7a8a|3>>"},
                     {"stun", "No number", "<7fdbff|❄ No number><ededf5|>"},
                     {"buff", "Now +2/3", "<c8f5d0|▲ Now><ededf5| <c8f5d0|+2/3>>"},
                     {"buff", "Now +1/−1", "<c8f5d0|▲ Now><ededf5| <c8f5d0|+1>/<c8f5d0|−1>>"},
                     {"keyword", "Guard", "<f5c759|[b|✦ Guard[/b|>"},
                     {"neutral", "Draw 1: now", "<ededf5|Draw 1: now>"},
                     {"unheard_of", "Draw 1", "<ededf5|Draw 1>"}};
  for (const auto& c : cases) EXPECT_EQ(short_form(TextColors::rules_line(c.category, c.line)), c.marked);
}

TEST(TextColors, Categories) {
  EXPECT_EQ(TextColors::category_of_effect("buff_attack", -1), "debuff");
  EXPECT_EQ(TextColors::category_of_effect("buff_attack", 0), "attack");
  EXPECT_EQ(TextColors::category_of_effect("debuff_attack", 3), "debuff");
  EXPECT_EQ(TextColors::category_of_effect("attack"), "neutral");  // only a part of a name
  EXPECT_EQ(TextColors::category_of_kind("status"), "burn");
  EXPECT_EQ(TextColors::health_tone(3, 5, 4), "damaged");
  EXPECT_EQ(TextColors::health_tone(5, 5, 4), "up");
  EXPECT_EQ(TextColors::health_tone(5, 5, 5), "same");
}

TEST(TextColors, NumbersAndLogLines) {
  EXPECT_EQ(short_form(TextColors::stat_bbcode("4", "same")), "<ededf5|4>");
  EXPECT_EQ(short_form(TextColors::stat_bbcode("4", "up")), "<c8f5d0|4 ▲>");
  EXPECT_EQ(short_form(TextColors::log_line(EventKind::sync, "x")), "<9AA0B0|x>");
  EXPECT_EQ(short_form(TextColors::log_line(EventKind::turn, "x")), "<f5c759|[b|✦ x[/b|>");
  EXPECT_EQ(short_form(TextColors::log_line(EventKind::none, "x")), "<ededf5|x>");
  EXPECT_NEAR(TextColors::contrast(Color(1, 1, 1), Color(0, 0, 0)), 21, 1e-9);
}

}  // namespace
}  // namespace qm

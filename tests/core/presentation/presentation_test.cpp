#include <gtest/gtest.h>

#include "base/log.h"
#include "base/platform.h"
#include "core/presentation/presentation_breakpoints.h"
#include "core/presentation/presentation_events.h"
#include "core/presentation/presentation_file.h"
#include "core/presentation/presentation_layout.h"
#include "core/presentation/presentation_tokens.h"

namespace qm {
namespace {

class Presentation : public testing::Test {
 protected:
  void SetUp() override { reset_process_state(); }
  void TearDown() override { reset_process_state(); }
};
using Strings = std::vector<std::string>;

TEST_F(Presentation, AForeignDocumentIsIgnoredWholeWithOneProblemAndOneWarning) {
  Strings warnings;
  const int receiver = add_log_receiver([&](const LogLine& line) { warnings.push_back(line.text); });
  const struct {
    const char *text, *problem;
  } CASES[] = {
      {R"({"format": "f", "version": 1.0})", ""},
      {R"({"format": "f", "version": "1"})", "a.json: unknown version 1 (this build reads 1)"},
      {R"({"format": "g", "version": 1})", "a.json: format must be \"f\""},
      {R"([])", "a.json: the document must be an object"},
  };
  for (const auto& one : CASES) {
    warnings.clear();
    const auto read = PresentationFile::parse(one.text, "a.json", "f", 1);
    const std::string problem = one.problem;
    EXPECT_EQ(read.problems, problem.empty() ? Strings{} : Strings{problem});
    EXPECT_EQ(warnings, problem.empty() ? Strings{} : Strings{"Presentation file ignored: " + problem});
    EXPECT_EQ(read.data.empty(), !problem.empty());
  }
  EXPECT_EQ(PresentationFile::parse("{\n!", "a.json", "f", 1).problems[0].find("a.json: not valid JSON (line 2: "), 0u);
  remove_log_receiver(receiver);
}

TEST_F(Presentation, SectionsAreConsultedInOrderAndBadEntriesFallThrough) {
  const auto error = [](const std::string&, const Json& value) { return std::string(value.is_number() ? "" : "bad"); };
  const Json raw = parse_json(R"({
    "base": {"a": 1, "b": 1, "c": 1, "x": "no"},
    "boards": {"ring_2": {"a": 4}, "Big-One": {"a": 5}},
    "breakpoints": {"phone-landscape": {"a": 2, "b": 2, "c": "no"}, "phone-portrait": {"a": 3}, "desktop": {"a": 9}},
    "kept": true})");
  EXPECT_EQ(PresentationFile::validate_sections(raw, error),
            (Strings{"base.x: bad", "boards.Big-One: the id of a board has lowercase letters, digits and _",
                     "breakpoints.phone-landscape.c: bad", "breakpoints.desktop: unknown breakpoint"}));
  const Json document = PresentationFile::usable(raw, error);
  EXPECT_TRUE(document["kept"]);
  const struct {
    const char *key, *breakpoint, *board;
    int value;
    const char* source;
  } CASES[] = {
      {"a", "phone-portrait", "ring_2", 4, "board:ring_2"}, {"a", "phone-portrait", "", 3, "phone-portrait"},
      {"b", "phone-portrait", "", 2, "phone-landscape"},    {"a", "phone-landscape", "", 2, "phone-landscape"},
      {"c", "phone-landscape", "", 1, "desktop"},           {"a", "desktop", "Big-One", 1, "desktop"},
      {"x", "phone-portrait", "ring_2", 7, "default"},
  };
  for (const auto& one : CASES) {
    const auto found = PresentationFile::resolve(document, one.key, one.breakpoint, 7, one.board);
    EXPECT_EQ(found.value, one.value) << one.key << one.breakpoint;
    EXPECT_EQ(found.source, one.source);
  }
  EXPECT_EQ(PresentationFile::validate_sections(parse_json(R"({"base": 1, "breakpoints": []})"), error),
            (Strings{"base: must be an object", "breakpoints: must be an object"}));
}

TEST_F(Presentation, WindowsAreSortedByShapeAndDensity) {
  const struct {
    Vec2 size;
    double scale;
    const char* name;
  } CASES[] = {{{1280, 720}, 1, "desktop"},
               {{999, 600}, 1, "phone-landscape"},
               {{1920, 1080}, 2, "phone-landscape"},
               {{1080, 1920}, 3, "phone-portrait"},
               {{1000, 1000}, 1, "desktop"}};
  for (const auto& one : CASES) EXPECT_EQ(PresentationBreakpoints::of(one.size, one.scale), one.name);
  EXPECT_EQ(PresentationBreakpoints::pixels_per_dp(2, 320), 2);
  set_feature("android", true);
  EXPECT_EQ(PresentationBreakpoints::pixels_per_dp(1, 480), 3);
  set_no_display(false);
  EXPECT_EQ(PresentationBreakpoints::current({}, 1), "desktop");
  EXPECT_EQ(PresentationBreakpoints::current(Vec2{600, 900}, 1), "phone-portrait");
}

TEST_F(Presentation, EveryDefaultOfTheCatalogueIsAValidOverride) {
  EXPECT_EQ(PresentationTokens::CATALOG.size(), 104u);
  for (const Token& token : PresentationTokens::CATALOG) {
    const std::string key(token.key);
    Json value = PresentationTokens::resolve({}, key, "desktop").value;
    if (token.type == TokenType::color) value = token.color.to_hex(true);
    EXPECT_EQ(PresentationTokens::value_error(key, value), "") << key;
    EXPECT_NE(PresentationTokens::value_error(key, Json::object()), "") << key;
  }
}

TEST_F(Presentation, TokenOverridesApplyByBreakpointAndBoardAndBadOnesAreTold) {
  PresentationTokens::use(parse_json(R"({
    "base": {"arena.card.scale": 1.2, "hand.hover.push": [80, 30], "color.bg": "102030", "color.text": "red",
             "arena.look.pattern": "zebra", "hud.own.mana": "counter", "font.family": "no/such.ttf", "new": 1,
             "radius.panel": 20},
    "breakpoints": {"phone-landscape": {"radius.panel": 30}},
    "boards": {"ring": {"radius.panel": 40}}})"));
  EXPECT_EQ(
      PresentationTokens::problems(),
      (Strings{"base.arena.card.scale: 1.2 is outside 0.5..1.19", "base.hand.hover.push: must be a list of 3 numbers",
               "base.color.text: must be a colour such as #rrggbb or #rrggbbaa",
               "base.arena.look.pattern: must be one of none, grid, dots, stripes, hex, checker, waves, halftone",
               "base.font.family: must be empty or the path of a font", "base.new: unknown token"}));
  EXPECT_EQ(PresentationTokens::num("arena.card.scale"), 1);
  EXPECT_EQ(PresentationTokens::list("hand.hover.push"), (std::vector<double>{76, 32, 14}));
  EXPECT_EQ(PresentationTokens::color("color.bg"), Color(16 / 255.0f, 32 / 255.0f, 48 / 255.0f));
  EXPECT_EQ(PresentationTokens::text("hud.own.mana"), "counter");
  EXPECT_EQ(PresentationTokens::curve("hand.pop.curve", "out"), "back_out");

  EXPECT_EQ(PresentationTokens::num("radius.panel"), 20);
  PresentationTokens::set_breakpoint("phone-portrait");
  EXPECT_EQ(PresentationTokens::num("radius.panel"), 30);
  PresentationTokens::set_board("ring");
  EXPECT_EQ(PresentationTokens::num("radius.panel"), 40);
  PresentationTokens::set_board("other");
  PresentationTokens::set_breakpoint("watch");
  EXPECT_EQ(PresentationTokens::breakpoint_name(), "desktop");
  EXPECT_EQ(PresentationTokens::num("radius.panel"), 20);
}

TEST_F(Presentation, ZoneRecordsAreCheckedWithinTheReachOfTheirUnit) {
  const struct {
    const char *value, *problem;
  } CASES[] = {
      {R"({"x": 2})", "x and y must be within -1..1"},
      {R"({"x": 2, "unit": "px"})", ""},
      {R"({"unit": "em"})", "unit must be \"rel\" or \"px\""},
      {R"({"y": "1"})", "y must be a number"},
      {R"({"layer": 2.5})", "layer must be a whole number"},
      {R"({"layer": 3.0})", ""},
      {R"({"layer": -21})", "layer -21 is outside -20..20"},
      {R"({"width": 0.2})", "width 0.2 is outside 0.3..2.5"},
      {R"({"scale": 3})", "scale 3 is outside 0.3..2.5"},
      {R"({"offset": 1})", "unknown field \"offset\""},
      {"1", "must be an object"},
  };
  for (const auto& one : CASES)
    EXPECT_EQ(PresentationLayout::value_error("own_hand", parse_json(one.value)), one.problem) << one.value;
  EXPECT_EQ(PresentationLayout::value_error("attic", Json::object()), "unknown zone");

  PresentationLayout::use(parse_json(R"({"base": {"own_hand": {"x": 0.05, "layer": 3.0}},
                                         "boards": {"ring": {"board": {"scale": 2}}}})"));
  PresentationTokens::set_board("ring");
  const ZoneRecord record = PresentationLayout::zone("own_hand");
  EXPECT_EQ(record.layer, 3);
  EXPECT_FLOAT_EQ(PresentationLayout::offset_px(record, {1600, 900}).x, 80);
  EXPECT_TRUE(PresentationLayout::zone("board").neutral());
}

TEST_F(Presentation, EventsFallBackToPlayingNothing) {
  PresentationEvents::use(parse_json(R"({"base": {
    "deploy": {"preset": "flash"}, "hit": {"sound": "boom"}, "heal": {"preset": 3}, "buff": {"vfx": "glitter"},
    "death": {"vfx": "ring"}, "dance": {}}})"));
  EXPECT_EQ(PresentationEvents::problems(),
            (Strings{"base.hit: sound: reserved, this version plays no audio", "base.heal: preset: must be a text",
                     "base.buff: vfx: unknown effect \"glitter\"", "base.dance: unknown event"}));
  EXPECT_EQ(PresentationEvents::record(EventKind::deploy), (EventPresentation{"flash", "", ""}));
  EXPECT_EQ(PresentationEvents::record(EventKind::death), (EventPresentation{"none", "ring", ""}));
  EXPECT_EQ(PresentationEvents::record(EventKind::hit), EventPresentation{});
}

}  // namespace
}  // namespace qm

#include "core/player/progression_link.h"

#include <gtest/gtest.h>

#include "core/i18n.h"
#include "support/fixture.h"
#include "support/small_server.h"

namespace qm {
namespace {

struct ProgressionLinkTest : Fixture {
  ProgressionLinkTest() { I18n::use_language("en"); }
  void run(double seconds) {
    for (double passed = 0; passed < seconds; passed += 0.1) {
      advance(0.1, 0.1);
      server.step();
    }
  }
  SmallServer server;
  ProgressionLink link{" " + server.url() + "// ", std::string(32, 's')};
};

TEST_F(ProgressionLinkTest, LoadoutsComeUnderTheirNumberOrAsAFailure) {
  server.files["/internal/loadout/a%20b"] = R"({"items":{}})";
  server.files["/internal/loadout/list"] = "[]";
  std::map<int64_t, bool> answers;
  link.loadout_ready = [&](int64_t ticket, const Json& loadout, bool ok) {
    EXPECT_EQ(loadout.contains("items"), ok);
    answers[ticket] = ok;
  };
  link.fetch_loadout(1, "a b");
  link.fetch_loadout(2, "list");
  link.fetch_loadout(3, "nobody");
  link.fetch_loadout(4, "a b");
  link.cancel(4);
  run(10);
  EXPECT_EQ(answers, (std::map<int64_t, bool>{{1, true}, {2, false}, {3, false}}));
}

TEST_F(ProgressionLinkTest, ResultsAreSentUntilTheyAreTakenOrRefused) {
  link.report({{"matchId", "m"}});  // 404: it will never be taken
  run(3);
  EXPECT_EQ(link.reports_failed, 1);
  EXPECT_EQ(server.asked.size(), 1u);
  server.files["/internal/match-result"] = "";
  link.report({{"matchId", "m"}});
  run(3);
  EXPECT_EQ(link.reports_sent, 1);

  const std::string there = std::exchange(link.base_url, "http://127.0.0.1:1");
  link.report({{"matchId", "m"}});
  link.report({{"matchId", "long"}, {"deck", std::string(ProgressionLink::MOST_WAITING, 'x')}});
  run(60);
  EXPECT_EQ(link.reports_failed, 2) << "there is no room for the long one";
  link.base_url = there;
  run(ProgressionLink::MOST_RETRY_SECONDS + 3);
  EXPECT_EQ(link.reports_sent, 2);
}

TEST_F(ProgressionLinkTest, ChecksReadWhatIsOwned) {
  const Json loadout = {{"items", {{"card:Ember Adept", 2}, {"module:M", 1}}},
                        {"presets", {{"card:A", "gold"}, {"card:B", "gold"}, {"module:A", "gold"}}},
                        {"mastery", {{"card:A", 5}, {"card:B", 6}, {"card:C", 0}, {"module:D", 2}}}};
  const auto missing = [&](const std::vector<std::string>& deck, const Equipment& worn = {}) {
    const std::string text = ProgressionLink::ownership_problem(loadout, deck, worn, {});
    return text.empty() ? "" : text.substr(47, text.find(" for this") - 47);
  };
  EXPECT_EQ(missing({"Ember Adept", "Ember Adept"}), "");
  EXPECT_EQ(missing({"Ember Adept", "Ember Adept", "Ember Adept"}), "Ember Adept");
  EXPECT_EQ(missing({}, {{"x", "M"}, {"y", "M"}}), "M");
  EXPECT_EQ(ProgressionLink::worn_looks(loadout, {"A"}), (SharedLooks{{"A", {"gold", 0}}}));
  EXPECT_EQ(ProgressionLink::mastery_levels(loadout), (std::map<std::string, int>{{"A", 5}}));
  EXPECT_FALSE(ProgressionLink::is_valid_secret(std::string(31, 's')));
}

}  // namespace
}  // namespace qm

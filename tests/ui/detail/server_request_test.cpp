#include "ui/detail/server_request.h"

#include "core/i18n.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class ServerRequestTest : public PlayTest {};

TEST_F(ServerRequestTest, OneWishAtATimeAndARefusalInThePlayersWords) {
  auto& button = stage.root().add<Button>("Craft");
  std::vector<std::string> told;
  ServerRequest request([&](const std::string& refusal) { told.push_back(refusal); });
  int asked = 0;
  const auto answer = [&](EconomyOutcome outcome) -> Task<EconomyOutcome> {
    ++asked;
    co_await seconds(1);
    co_return outcome;
  };
  const auto wish = [&](EconomyOutcome outcome) {
    stage.root().start([&request, &button, task = answer(std::move(outcome))]() mutable -> Task<> {
      co_await request.ask(std::move(task), &button);
    });
    stage.run_for(0.4);
  };
  for (int presses = 0; presses < 2; ++presses) wish({false, {}, "NOT_ENOUGH_DUST", "the server's own"});
  EXPECT_EQ(asked, 1);
  EXPECT_TRUE(button.disabled());
  stage.run_for(1);
  EXPECT_FALSE(button.disabled());
  EXPECT_EQ(told, (std::vector<std::string>{"", tr("economy.error_not_enough_dust")}));
  wish({true});
  stage.run_for(1);
  EXPECT_EQ(asked, 2);
  EXPECT_EQ(told.back(), "");
}

}  // namespace
}  // namespace qm

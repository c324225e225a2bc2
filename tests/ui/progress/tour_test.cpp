// The newcomer's tour on the real screens.
#include "core/player/economy.h"
#include "ui/coach/coach_layer.h"
#include "ui/coach/tutorial_director.h"
#include "ui/packs/shop_screen.h"
#include "ui/progress/missions_screen.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class TourTest : public PlayTest {
 protected:
  TourTest() {
    Economy::signed_member_answer = [] { return true; };
  }
  ~TourTest() override { TutorialDirector::post_index = -1; }
  TutorialDirector* open(std::unique_ptr<Control> screen, int step) {
    TutorialDirector::post_index = step;
    ScreenNav::show(std::move(screen));
    stage.run_for(0.3);
    return ScreenNav::current()->find_as<TutorialDirector>("Tutorial");
  }
};

TEST_F(TourTest, ShopAndMissionsPointAtTheirSubjects) {
  const TutorialDirector* shop = open(std::make_unique<ShopScreen>(), 0);
  ASSERT_TRUE(shop && shop->layer);
  EXPECT_TRUE(shop->layer->bubble->visible());
  EXPECT_FALSE(shop->layer->next->visible()) << "it waits for the pack";

  const TutorialDirector* missions = open(std::make_unique<MissionsScreen>(), 2);
  ASSERT_TRUE(missions && missions->layer);
  stage.click(*missions->layer->next);
  EXPECT_EQ(TutorialDirector::post_index, -1) << "the last step ends the tour";
}

}  // namespace
}  // namespace qm

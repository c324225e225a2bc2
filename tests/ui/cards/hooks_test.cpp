// Lower rooms ask the rooms above through function pointers. Whoever links the card widgets has these answered; a
// pointer that stays empty makes the lower room fall back in silence, and nobody would notice.
#include "core/player/board_skins.h"
#include "core/player/card_look.h"
#include "core/presentation/card_moments.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_skins.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class HooksTest : public PlayTest {
 protected:
  ~HooksTest() override { CardSkins::skins_root = CardSkins::ROOT; }
};

TEST_F(HooksTest, LowerRoomsAreAnsweredByTheCards) {
  const char* advice = "nobody has set this hook; see the end of ui/cards/card_skins.cpp";
  ASSERT_TRUE(CardLook::authored_variants) << advice;
  ASSERT_TRUE(CardMoments::chosen_variant) << advice;
  ASSERT_TRUE(BoardSkins::decodes) << advice;

  write_user_file("skins/mend/gold/manifest.json", "{}");
  CardSkins::skins_root = user_path("skins");
  EXPECT_TRUE(contains(CardLook::variants_of("Mend"), "gold")) << "a second skin on disk is offered";
  EXPECT_FALSE(BoardSkins::decodes("no picture", "png"));
  EXPECT_EQ(Fx::card_outline({100, 146}), CardFrame::pentagon({100, 146}));
}

}  // namespace
}  // namespace qm

#include "ui/effects/card_moment_fx.h"

#include "core/catalogue/card_db.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class CardMomentTest : public PlayTest {
 protected:
  CardMomentTest() : PlayTest(true) {}
  static CardMoment moment(const char* preset, bool own_sequence) {
    CardMoment made;
    made.preset = preset;
    if (own_sequence) {
      made.sequence.enter = 1;
      made.sequence.tracks = {{"card", "scale", {{0, 2, ""}}}};
    }
    return made;
  }
};

TEST_F(CardMomentTest, APresetAndACardsOwnMotionPlayTogether) {
  const struct {
    const char* preset;
    bool own;
    size_t sequences;
    double length;
  } cases[] = {
      {"", false, 0, 0}, {"slam", false, 0, 0}, {"slam", true, 1, 1}, {"drain", false, 1, 0.56}, {"drain", true, 2, 1}};
  for (const auto& c : cases) {
    const auto sequences = CardMomentFx::sequences_of(moment(c.preset, c.own));
    EXPECT_EQ(sequences.size(), c.sequences) << c.preset;
    EXPECT_DOUBLE_EQ(CardMomentFx::length_of(sequences), c.length) << c.preset;
  }
  const auto both = CardMomentFx::sequences_of(moment("drain", true));
  EXPECT_NEAR(CardMomentFx::pose(both, 0.26).scale.x, 2 * 0.9f, 1e-4f);
  EXPECT_NEAR(CardMomentFx::pose(both, 0.26).opacity, 0.7f, 1e-4f);
}

TEST_F(CardMomentTest, ADelayedMotionRestsUntilItsTime) {
  const auto spin = CardMomentFx::sequences_of(moment("double_spin", false));
  const auto later = CardMomentFx::delayed(spin, CardMomentFx::reveal_land_at("slam"));
  EXPECT_EQ(spin[0].delay, 0);
  EXPECT_EQ(CardMomentFx::delayed(later, -3)[0].delay, 0.69);
  const CardMomentFx::Pose before = CardMomentFx::pose(later, 0.6), after = CardMomentFx::pose(later, 5);
  EXPECT_EQ(before.rotation, 0);
  EXPECT_EQ(before.scale, Vec2(1, 1));
  EXPECT_EQ(after.rotation, 720) << "two whole turns";
  EXPECT_EQ(after.scale, Vec2(1, 1));
}

TEST_F(CardMomentTest, WithoutMotionNoCardHasAMoment) {
  const std::string_view kinds[] = {"deploy", "land", "attack", "order_reveal"};
  const auto count = [&] {
    int moments = 0;
    for (CardRef card : CardDB::load_cards())
      for (std::string_view kind : kinds) moments += !CardMomentFx::value_for(card, kind).empty();
    return moments;
  };
  EXPECT_GT(count(), 0);
  Fx::set_reduced(true, false);
  EXPECT_EQ(count(), 0);
}

}  // namespace
}  // namespace qm

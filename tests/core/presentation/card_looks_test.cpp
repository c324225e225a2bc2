#include <gtest/gtest.h>

#include "base/files.h"
#include "base/json.h"
#include "base/platform.h"
#include "core/presentation/card_moments.h"
#include "core/presentation/keyword_looks.h"

namespace qm {
namespace {

using Strings = std::vector<std::string>;

class CardMomentsTest : public testing::Test {
 protected:
  void SetUp() override { reset_process_state(); }
  void TearDown() override { reset_process_state(); }
  CardRef card = intern_card({{"name", "A"}, {"type", "unit"}});
};

TEST_F(CardMomentsTest, AMomentIsAPresetASequenceOrBoth) {
  CardMoments::use(parse_json(R"({"cards": {
    "A": {"land": "slam", "attack": "spin", "fly": "x", "charge": 1,
          "deploy": {"preset": "", "sequence": {"tracks": []}},
          "evolve": {"sequence": {"enter": 0.5, "exit": -1, "tracks": [
            {"layer": "art", "prop": "scale", "keys": [[0, 1]]},
            {"layer": "card", "prop": "scale", "keys": [[0.5, 1, "out_back"], ["x", 2], [0, 1.2]]}]}}},
    "A::gold": {"land": "", "discharge": {"preset": "flare", "sequence": {}}},
    "B": "slam"}})"));
  EXPECT_EQ(CardMoments::problems(),
            (Strings{"cards.A.attack: must be \"\" or one of heavy, dash", "cards.A.fly: unknown moment",
                     "cards.A.charge: must be a preset name or an object {preset, sequence}",
                     "cards.A.deploy: needs a preset or a sequence with tracks", "cards.B: must be an object"}));
  EXPECT_EQ(CardMoments::moment_for(card, "land"), "slam");
  EXPECT_EQ(CardMoments::moment_for(card, "land", "gold"), "");
  EXPECT_EQ(CardMoments::moment_for(card, "discharge", "gold"), "flare");
  EXPECT_EQ(CardMoments::moment_for(card, "attack"), "");
  EXPECT_EQ(CardMoments::moment_for(card, "evolve"), "sequence");
  const CardMoment evolve = CardMoments::moment_value(card, "evolve", "gold");
  ASSERT_EQ(evolve.sequence.tracks.size(), 1u);
  EXPECT_EQ(evolve.sequence.tracks[0].keys, (std::vector<MotionKey>{{0, 1.2, ""}, {0.5, 1, "out_back"}}));
  EXPECT_EQ(evolve.sequence.length(), 0.5);
  EXPECT_FALSE(CardMoments::has_moment(no_card(), "land"));

  CardMoments::chosen_variant = [](CardRef) { return std::string("gold"); };
  EXPECT_EQ(CardMoments::moment_for(card, "land"), "");
  CardMoments::chosen_variant = nullptr;
}

TEST_F(CardMomentsTest, OlderDocumentsReadTheSameAndNewerOnesAreRefused) {
  const std::string path = user_path("moments_test/card_moments.json");
  const auto load = [&](int version) {
    write_file(path,
               canonical_json(
                   {{"format", CardMoments::FORMAT}, {"version", version}, {"cards", {{"A", {{"land", "float"}}}}}}));
    CardMoments::load_file(path);
  };
  for (int version : {1, 2}) {
    load(version);
    EXPECT_EQ(CardMoments::problems(), Strings{});
    EXPECT_EQ(CardMoments::moment_for(card, "land"), "float");
  }
  load(3);
  EXPECT_EQ(CardMoments::problems(), Strings{"card_moments.json: unknown version 3 (this build reads 2)"});
  EXPECT_EQ(CardMoments::moment_for(card, "land"), "");
  delete_folder(user_path("moments_test"));
}

TEST_F(CardMomentsTest, TheGamesOwnDocumentIsSound) {
  CardMoments::load_file();
  EXPECT_EQ(CardMoments::problems(), Strings{});
  EXPECT_EQ(CardMoments::moment_for(intern_card({{"name", "Mirror Phantom"}}), "land"), "sequence");
}

TEST(KeywordLooksTest, LooksOfAMomentKeepTheirEffectForThatMoment) {
  const auto looks = KeywordLooks::parse(parse_json(R"([
    {"id": "lifesteal"}, 7, {"id": "gain_green", "effect": "leaves"},
    {"id": "gain_red", "layers": [{"type": "a", "when": "spend"}, {"type": "b", "when": "noon", "image": "none.png"}]}])"));
  ASSERT_EQ(looks.size(), 3u);
  EXPECT_EQ(looks[0].effect, "none");
  EXPECT_TRUE(looks[0].layers.empty());
  EXPECT_TRUE(looks[1].moment_only);
  EXPECT_EQ(looks[1].effect, "none");
  ASSERT_EQ(looks[1].layers.size(), 1u);
  EXPECT_EQ(looks[1].layers[0].type + looks[1].layers[0].when, "leavesgain");
  ASSERT_EQ(looks[2].layers.size(), 2u);
  EXPECT_EQ(looks[2].layers[0].when, "spend");
  EXPECT_EQ(looks[2].layers[1].when, "gain");
  EXPECT_EQ(looks[2].layers[1].image, "");
  EXPECT_TRUE(KeywordLooks::on_face(looks, true)[2].layers.empty());
  EXPECT_EQ(KeywordLooks::on_face(looks, false)[2].layers.size(), 2u);
}

struct FakeUnit {
  bool barrier = false, stealth = false, reborn = false, silenced = false;
  std::vector<Keyword> keywords;
  bool has_keyword(Keyword keyword) const { return contains(keywords, keyword); }
  bool active_keyword(Keyword keyword) const { return !silenced && has_keyword(keyword); }
};

TEST(KeywordLooksTest, AUnitShowsItsStatesAndWhatSilenceLeaves) {
  const auto ids = [](const std::vector<KeywordLook>& looks) {
    std::string text;
    for (const auto& look : looks) text += look.id + " ";
    return text;
  };
  FakeUnit unit{.barrier = true, .silenced = true, .keywords = {Keyword::stealth, Keyword::lifesteal, Keyword::taunt}};
  EXPECT_EQ(ids(KeywordLooks::for_unit(unit)), "taunt barrier ");
  unit.silenced = false;
  EXPECT_EQ(ids(KeywordLooks::for_unit(unit)), "taunt barrier lifesteal ");
  EXPECT_EQ(ids(KeywordLooks::for_keywords({Keyword::lifesteal, Keyword::quick_attack})), "quick_attack lifesteal ");
}

}  // namespace
}  // namespace qm

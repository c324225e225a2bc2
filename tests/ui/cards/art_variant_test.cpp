/*
 * Checks which art variant is in force and which picture file a card gets under it. The fixture
 * writes a small game folder with two JSON maps and a few dummy pictures, makes it the data root
 * and hands over the legal map directly. The tests then go from the choice of variant to paths,
 * layers, fetching through the art store and the names of thumbnails. Variant, arguments and
 * features are shared state, so tests set what they depend on.
 */
#include "ui/cards/art_variant.h"

#include "core/i18n.h"
#include "core/settings.h"
#include "ui/cards/art_store.h"
#include "ui/cards/card_thumbs.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class ArtVariantTest : public PlayTest {
 protected:
  ArtVariantTest() {
    // "Bad" leads out of the folder and must be refused. Fox's layers below name old.webp as their
    // source, while its picture here is fox.webp.
    write_user_file("game/data/art_ia.json", R"({"Owl":"art/ia/owl.webp","Fox":"art/ia/fox.webp","Bad":"../x.webp"})");
    write_user_file("game/data/art_ia_parts.json", R"({"parts":{
        "Owl":{"source":"art/ia/owl.webp","background":"art/ia/parts/owl_b.webp","character":"art/ia/parts/owl_c.webp"},
        "Fox":{"source":"art/ia/old.webp","background":"art/ia/parts/fox_b.webp","character":"art/ia/parts/fox_c.webp"}}})");
    for (const char* file : {"owl", "fox", "parts/owl_b", "parts/owl_c"})
      write_user_file("game/art/ia/" + std::string(file) + ".webp", "x");
    set_data_roots({user_path("game")});
    ArtVariant::use_legal_map({{"Owl", "art/legal/owl.webp"}});
  }
  ~ArtVariantTest() override { ArtStore::reset(); }
  // Fields in `more` replace those of the same name. The "art" path is what the "fan" variant
  // shows.
  static CardRef card(const char* name, const Json& more = Json::object()) {
    Json record = {{"name", name}, {"type", "unit"}, {"art", "art/fan.webp"}};
    record.update(more);
    return intern_card(record);
  }
};

TEST_F(ArtVariantTest, WhoDecidesOnTheVariant) {
  const std::vector<std::string> usual = arguments();
  // Argument, environment and saved setting are asked in this order, and "ia" is the default. An
  // unknown word in the environment is passed over, so "oil" with "none" saved gives "none". An
  // unknown argument gives "ia" at once, although both others say "none". A shipped game shows
  // "ia" whatever they say.
  struct {
    std::vector<std::string> arguments;
    const char *environment, *saved;
    bool shipped;
    const char* variant;
  } const cases[] = {{{"--art=legal"}, "fan", "none", false, "legal"},
                     {{"--art=legal"}, "none", "none", true, "ia"},
                     {{"--art", "oil"}, "none", "none", false, "ia"},
                     {{}, " none ", "fan", false, "none"},
                     {{}, "oil", "none", false, "none"},
                     {{}, "", "fan", true, "ia"},
                     {{}, "", "", false, "ia"}};
  for (const auto& c : cases) {
    // Forgets the variant of the row before, so that the sources are asked again.
    ArtVariant::reset();
    set_arguments(c.arguments);
    set_environment(std::string(ArtVariant::ENV_VAR), c.environment);
    set_feature("production", c.shipped);
    Settings::save("variant", c.saved);
    EXPECT_EQ(ArtVariant::current(), c.variant) << c.environment << " " << c.saved;
  }
  set_feature("production", true);
  // In a shipped game "legal" is neither taken nor saved, and cycle() only goes between "none" and
  // "ia".
  ArtVariant::set_variant("legal");
  EXPECT_EQ(ArtVariant::current(), "ia");
  EXPECT_NE(Settings::text("variant"), "legal");
  for (const char* next : {"none", "ia"}) EXPECT_EQ(ArtVariant::cycle(), next);
  set_arguments(usual);
}

TEST_F(ArtVariantTest, WhatEachVariantShows) {
  const CardRef twin = card("Twin", {{"stand_in", "Owl"}}), goal = card("Goal", {{"objective", true}});
  struct {
    const char* variant;
    std::string_view owl, twin, goal, bad;
  } const cases[] = {{"fan", "art/fan.webp", "art/fan.webp", "art/fan.webp", "art/fan.webp"},
                     {"legal", "art/legal/owl.webp", "art/legal/owl.webp", "", ""},
                     {"ia", "art/ia/owl.webp", "art/ia/owl.webp", "art/fan.webp", ""},
                     {"none", "", "", "art/fan.webp", ""}};
  for (const auto& c : cases) {
    ArtVariant::set_variant(c.variant);
    EXPECT_EQ(ArtVariant::path_for(card("Owl")), c.owl) << c.variant;
    EXPECT_EQ(ArtVariant::path_for(twin), c.twin) << c.variant;
    EXPECT_EQ(ArtVariant::path_for(goal), c.goal) << c.variant;
    EXPECT_EQ(ArtVariant::path_for(card("Bad")), c.bad) << c.variant;
  }
}

TEST_F(ArtVariantTest, LayersOfAnotherPictureAreNotUsed) {
  EXPECT_EQ(ArtVariant::part_path(card("Owl"), "background"), "art/ia/parts/owl_b.webp");
  EXPECT_EQ(ArtVariant::part_path(card("Owl"), "character"), "art/ia/parts/owl_c.webp");
  // The layers belong to another picture, so the whole picture serves as background and the
  // character stays empty. Drawn together they still show the right art once.
  EXPECT_EQ(ArtVariant::part_path(card("Fox"), "background"), "art/ia/fox.webp");
  EXPECT_EQ(ArtVariant::part_path(card("Fox"), "character"), "");
}

TEST_F(ArtVariantTest, MissingPicturesAreFetched) {
  // From here on owl.webp counts as missing, although the fixture wrote it.
  ArtVariant::nothing_packed = true;
  EXPECT_EQ(ArtVariant::art_path(card("Owl")), "");
  EXPECT_FALSE(ArtVariant::art_pending(card("Owl"))) << "there is no art server";
  ArtStore::reset("art_cache", "http://127.0.0.1:9");
  stage.settle();
  const auto ready = [](const std::string&) {};
  EXPECT_FALSE(ArtVariant::when_ready(card("Owl"), stage.root(), ready)) << "nobody has asked for it yet";
  // This call looks like a plain query, but it also starts the fetch. That is why when_ready()
  // refuses before it and accepts after it, with no frame drawn in between.
  EXPECT_EQ(ArtVariant::art_path(card("Owl")), "");
  EXPECT_TRUE(ArtVariant::when_ready(card("Owl"), stage.root(), ready));
}

TEST_F(ArtVariantTest, ThumbnailsAreNamedAfterAllThatTheyShow) {
  const std::string key = CardThumbs::key(card("Owl"));
  EXPECT_EQ(key.size(), CardThumbs::PREFIX.size() + 32);
  EXPECT_EQ(CardThumbs::key(card("Owl")), key);
  ArtVariant::set_variant("none");
  EXPECT_NE(CardThumbs::key(card("Owl")), key);
  // Back to the first variant, so that the language alone can make the next key differ.
  ArtVariant::set_variant("ia");
  I18n::use_language("es");
  EXPECT_NE(CardThumbs::key(card("Owl")), key);
  EXPECT_EQ(CardThumbs::picture_size(), Vec2(379, 558));
}

}  // namespace
}  // namespace qm

/*
 * Checks how a card's record becomes the values that its face shows, and which skin, finish and
 * outline the card wears. The fixture builds cards from small JSON texts; content_for() turns them
 * into a flat record, and values() writes chosen keys of it as one line to compare. The skin tests
 * write manifests into the user folder and point the shared skins root there, and the fixture's
 * destructor sets the root back. The language is shared too, so each test starts in English. The
 * last test puts all cards through setup() in both languages and both layouts.
 */
#include "ui/cards/card_skins.h"

#include "cardkit/kit_card.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/i18n.h"
#include "core/player/economy.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_shape.h"
#include "ui/cards/card_view.h"
#include "ui/cards/mastery_emblem.h"
#include "ui/toolkit/play.h"

namespace qm {
namespace {

class CardSkinsTest : public PlayTest {
 protected:
  CardSkinsTest() { I18n::use_language("en"); }
  ~CardSkinsTest() override { CardSkins::skins_root = CardSkins::ROOT; }

  // Starts from a unit of the empire with cost 3, attack 2 and health 4, and lets the given JSON
  // replace whole keys. Expected numbers below that are not in a card's text come from here.
  static CardRef card(const char* more) {
    Json record = {{"name", "Tester"}, {"type", "unit"}, {"faction", "empire"},
                   {"cost", 3},        {"attack", 2},    {"health", 4}};
    record.update(parse_json(more));
    return intern_card(record);
  }
  // A cost of -1 means that no other cost is given, so the card's own is shown.
  static Json content(const char* more, const ShownStats& stats = {}, int cost = -1, bool show_cost = true) {
    return CardSkins::content_for({.card = card(more), .stats = stats, .cost = cost, .show_cost = show_cost});
  }
  // Strings are written as JSON and keep their quotes, so an empty text shows as a pair of quotes,
  // while a missing key shows as a dash.
  static std::string values(const Json& record, const std::vector<const char*>& keys) {
    std::string all;
    for (const char* key : keys)
      all += (all.empty() ? "" : " ") + (record.contains(key) ? write_json(record[key]) : "-");
    return all;
  }
  // The path is the card's folder and the variant. After the first call only skins written by the
  // test are found, as the root no longer leads to the usual ones.
  void skin(const std::string& path, const std::string& manifest) {
    write_user_file("skins/" + path + "/manifest.json", manifest);
    CardSkins::skins_root = user_path("skins");
  }
};

TEST_F(CardSkinsTest, TheCostOnAFace) {
  // The tone compares the shown cost with the card's own 3: 2 is a buff and 4 a nerf. A hidden
  // cost takes the prices with it. The last three kinds of card show no cost even when asked to,
  // and even when one is given.
  struct {
    const char* card;
    int cost;
    bool shown;
    const char* expected;  // cost, its tone, number of prices
  } const cases[] = {
      {R"({"essence_cost": {"red": 2}})", -1, true, R"(3 "Normal" 1)"},
      {R"({"essence_cost": {"red": 2}})", 2, true, R"(2 "Buff" 1)"},
      {R"({})", 4, true, R"(4 "Nerf" 0)"},
      {R"({"essence_cost": {"red": 2}})", 2, false, R"("" "Normal" 0)"},
      {R"({"permanent": true, "type": "tactical_module"})", 1, true, R"("" "Normal" 0)"},
      {R"({"objective": true})", -1, true, R"("" "Normal" 0)"},
      {R"({"type": "reprisal"})", -1, true, R"("" "Normal" 0)"},
  };
  for (const auto& one : cases)
    EXPECT_EQ(values(content(one.card, {}, one.cost, one.shown), {"cost", "cost_mod", "requirements_count"}),
              one.expected)
        << one.card;
}

TEST_F(CardSkinsTest, TheNumbersOfAUnit) {
  const std::vector<const char*> keys = {"attack", "attack_mod", "health", "health_mod", "shield"};
  EXPECT_EQ(values(content("{}"), keys), R"(2 "Normal" 4 "Normal" 0)");
  // A structure has no attack and a spell neither number. Their places are filled with empty text
  // and not with zero.
  EXPECT_EQ(values(content(R"({"structure": true})"), keys), R"("" "Normal" 4 "Normal" 0)");
  EXPECT_EQ(values(content(R"({"type": "spell"})"), keys), R"("" "Normal" "" "Normal" 0)");
  ShownStats stats;
  // Attack 3 is above the card's 2, hence the buff, but the text 5 is what is shown. Health equals
  // the card's 4 and turns into a nerf only through its colour. A negative shield counts as 0.
  stats.atk = 3, stats.hp = 4, stats.shield = -2, stats.atk_text = "5", stats.hp_text = "4→2";
  stats.hp_color = CardFaceLab::NUMBER_NERF;
  EXPECT_EQ(values(content("{}", stats), keys), R"(5 "Buff" "4→2" "Nerf" 0)");
  // A given colour wins over the comparison, so white makes the raised attack normal again.
  stats.atk_color = Color(1, 1, 1), stats.shield = 2;
  EXPECT_EQ(values(content("{}", stats), keys), R"(5 "Normal" "4→2" "Nerf" 2)");
  EXPECT_EQ(values(CardSkins::content_for({.card = Characters::card("lantern_widow")}), {"type", "lives", "attack"}),
            R"("Spell" "8,7,6,6" "")");
}

TEST_F(CardSkinsTest, PricesNameTheMostACardMayAsk) {
  // For each colour the highest amount counts, not the sum. Green is 1 on the card, 2 on route a
  // and 1 on route b, so 2 is named; red comes from route b alone, and any from the card.
  const char* routes = R"({"essence_cost": {"any": 1, "green": 1}, "evolutions": [
      {"id": "a", "cost": {"green": 2}, "effects": []}, {"id": "b", "cost": {"green": 1, "red": 1}, "effects": []}]})";
  const Json all = content(routes);
  EXPECT_EQ(values(all, {"requirements_count", "requirements_1_amount", "requirements_1_color", "requirements_2_name",
                         "requirements_3_any", "requirements_3_color"}),
            R"(3 2 "7cc47c" "Red" true "")");
  EXPECT_EQ(all["requirements_text"], "2 Green Essence and 1 Red Essence and 1 any Essence");
  // Before a route is chosen the total is 2 green and 1 red, the most that the routes ask of each
  // colour. With route b it is that route's own 1 + 1 = 2.
  EXPECT_EQ(values(all, {"counter_evolution", "counter_evolution_max", "counter_evolution_level_1_total"}), "0 1 3");
  ShownStats evolved;
  evolved.evolution = card(routes)->route("b");
  EXPECT_EQ(values(content(routes, evolved),
                   {"counter_evolution", "counter_evolution_level_1_1_amount", "counter_evolution_level_1_total"}),
            "1 1 2");
  I18n::use_language("es");
  EXPECT_EQ(content(R"({"essence_cost": {"any": 1, "red": 2}})")["requirements_text"],
            "2 de Esencia Roja y 1 de cualquier Esencia");
  // A price in either of two colours keeps its key as its name.
  EXPECT_EQ(content(R"({"essence_cost": {"red_or_blue": 1}})")["requirements_1_name"], "red_or_blue");
}

TEST_F(CardSkinsTest, CountersShowTheirStepsAndMarks) {
  const char* charged = R"({"counters": {"charge": 3}, "abilities": [{"trigger": "on_counter_threshold", "threshold": 3,
      "effect": "discharge", "counter": "charge", "effects": [{"effect": "heal", "amount": 1}]}]})";
  // The card alone gives an empty counter up to its threshold of 3, marked with the icon of what
  // the discharge does.
  EXPECT_EQ(values(content(charged),
                   {"counter_charge", "counter_charge_max", "counter_charge_thresholds",
                    "counter_charge_threshold_1_icon", "counter_charge_level_count", "counter_charge_color"}),
            R"(0 3 "3" "Heart" 3 "4cf3f1")");
  ShownStats live;
  ChargeBar bar;
  // A live bar replaces the card's own steps: the highest threshold, 5, becomes the maximum. No
  // ability of the card belongs to 5, so that mark is a plain circle.
  bar.counter = Counter::charge, bar.value = 2, bar.thresholds = {2, 5};
  live.charge_bars = {bar};
  EXPECT_EQ(values(content(charged, live), {"counter_charge", "counter_charge_max", "counter_charge_threshold_2_icon"}),
            R"(2 5 "Circle")");
}

TEST_F(CardSkinsTest, TheLineUnderTheName) {
  // The family takes the place of the faction, and a neutral card has neither, so the dot goes as
  // well.
  EXPECT_EQ(CardSkins::tag_for(card(R"({"family": "knight"})")), "UNIT  ·  KNIGHT");
  EXPECT_EQ(CardSkins::tag_for(card(R"({"structure": true})")), "STRUCTURE  ·  EMPIRE");
  EXPECT_EQ(CardSkins::tag_for(card(R"({"type": "spell", "faction": "neutral"})")), "SPELL");
  EXPECT_EQ(CardSkins::tag_for(card(R"({"objective": true, "faction": "neutral"})")), "OBJECTIVE");
}

TEST_F(CardSkinsTest, WhoseMasteryShows) {
  const CardRef knight = CardDB::card_named("Grand Paladin");
  EXPECT_EQ(CardSkins::mastery_of(knight), 0);
  // The collection is the last resort for a card without a look. A look is believed even when it
  // says less, and a level in the card's own record counts as well.
  Economy::set_collection({{"items", {{"card:Grand Paladin", {{"mastery", {{"level", 3}}}}}}}});
  EXPECT_EQ(CardSkins::mastery_of(knight), 3);
  EXPECT_EQ(CardSkins::mastery_of(knight, Look{"default", 2}), 2);
  EXPECT_EQ(CardSkins::mastery_of(knight, Look{}), 0) << "a card that carries a look never shows the local collection";
  EXPECT_EQ(CardSkins::mastery_of(card(R"({"mastery_level": 4})")), 4);
  EXPECT_EQ(CardSkins::content_for({.card = knight, .look = Look{"default", 2}})["mastery"], "") << "crests reveal it";
  EXPECT_FALSE(MasteryEmblem::shows(0));
}

TEST_F(CardSkinsTest, FinishesDressAManifest) {
  const Json plain = parse_json(R"({"frame": {"effect": "none", "glow": 1}, "layers": [{"art": "@card_art_background"},
      {"art": "@card_art_character", "depth": 0.5, "material": {"relief": "Own", "shade": 1}}, {"art": "frame.png"}]})");
  const Json ember = CardSkins::with_finish(plain, "ember");
  // Ember puts its layer between the character and the frame, 0.2 deeper than the character's 0.5.
  // It replaces the frame's effect and keeps the other frame values.
  ASSERT_EQ(ember["layers"].size(), 4u);
  EXPECT_EQ(ember["layers"][2]["name"], "Finish");
  EXPECT_NEAR(ember["layers"][2]["depth"].get<double>(), 0.7, 1e-9);
  EXPECT_EQ(ember["frame"]["effect"], "Fire");
  EXPECT_EQ(ember["frame"]["glow"], 1);
  const Json gold = CardSkins::with_finish(plain, "golden_relief");
  EXPECT_EQ(gold["layers"].size(), 3u);
  // The relief finish adds no layer. It changes one value in the character's material and leaves
  // the rest, and layers without a material get none.
  EXPECT_EQ(gold["layers"][1]["material"]["relief"], "Art");
  EXPECT_EQ(gold["layers"][1]["material"]["shade"], 1);
  EXPECT_FALSE(gold["layers"][2].contains("material"));
  // An unknown finish gives the manifest back unchanged.
  EXPECT_EQ(CardSkins::with_finish(plain, "rust"), plain);
}

TEST_F(CardSkinsTest, WhichSkinACardWears) {
  KitCard kit;
  const CardRef tester = card("{}"), other = card(R"({"name": "Somebody"})");
  skin("tester/default", R"({"layers": [], "rarity": "Rare", "frame_style": {"shape": "hex", "own": 1},
      "layout_styles": {"Detail": {"frame_style": {"trim": true}}}})");
  // With neither a folder of its own nor a template, a card has no skin, and the caller learns it
  // from the result.
  EXPECT_FALSE(CardSkins::load_skin(kit, other)) << "there is no template here";
  skin("_template/default",
       R"({"layers": [{"art": "@card_art"}], "frame_style": {"shape": "hex", "from": "template"}})");
  skin("tester/foil", R"({"layers": [], "authored": true})");

  // The order of choice: a folder for the variant, then the card's default, then the template.
  // Holo has no folder for either card, so it is laid as a finish over the template here and over
  // the default below.
  EXPECT_TRUE(CardSkins::load_skin(kit, other, "holo"));
  EXPECT_EQ(kit.manifest()["frame"]["effect"], "Holo");
  EXPECT_TRUE(CardSkins::load_skin(kit, tester, "holo"));
  EXPECT_EQ(kit.manifest()["frame_style"]["own"], 1);
  EXPECT_TRUE(CardSkins::load_skin(kit, tester, "foil"));
  EXPECT_TRUE(kit.manifest().contains("authored"));
  // A variant with a folder of its own is taken as it stands, without a finish on top.
  EXPECT_FALSE(kit.manifest().contains("frame"));
  EXPECT_TRUE(CardSkins::load_skin(kit, tester, "unheard_of"));
  EXPECT_EQ(kit.manifest()["frame_style"]["own"], 1);
  EXPECT_EQ(CardSkins::variants_of(tester), (std::vector<std::string>{"default", "foil"}));
  // There is no gold folder, so the rarity is read from the default.
  EXPECT_EQ(CardSkins::rarity_of(tester, "gold"), "Rare");

  // Outlines follow the same folders.
  EXPECT_EQ(CardShape::style_of_card(tester)["trim"], true);
  EXPECT_EQ(CardShape::style_of_card(other)["from"], "template");
  CardShape::set_deck(1, {tester});
  CardShape::set_deck(2, {tester});
  EXPECT_EQ(CardShape::style(1)["own"], 1);
  // Sides without a deck, and numbers that are no side, get a style without the card's values.
  EXPECT_FALSE(CardShape::style(0).contains("own"));
  EXPECT_FALSE(CardShape::style(5).contains("own"));
  // Copies side 1 to side 0. Emptying side 1 afterwards must not reach the copy.
  CardShape::copy_side(0, 1);
  CardShape::set_deck(1, {});
  EXPECT_TRUE(CardShape::style(0).contains("own"));
  EXPECT_FALSE(CardShape::style(1).contains("own"));
}

TEST_F(CardSkinsTest, CharactersAreAllPictureOnTheFullArt) {
  KitCard kit;
  // On the full art a character leaves no zone for effects. The same kit gets its zone back when
  // the layout changes, without another setup.
  ASSERT_TRUE(CardSkins::setup(kit, {.card = Characters::card("default")}, CardSkins::LAYOUT_FULL_ART));
  EXPECT_TRUE(kit.effect_zones().empty());
  kit.set_layout(CardSkins::LAYOUT_DETAIL);
  EXPECT_EQ(kit.effect_zones().size(), 1u);
}

// No card may have a text that leaves its box, or a character that no font has.
TEST_F(CardSkinsTest, EveryCardFitsInBothLanguages) {
  // Modules are shown as cards too, but have to be converted first. Reprisals and characters are
  // not part of the card list and are added here.
  std::vector<CardRef> cards = CardDB::load_cards();
  for (CardRef module : CardDB::load_equipment()) cards.push_back(CardView::equipment_card(module));
  for (CardRef reprisal : Characters::reprisal_cards()) cards.push_back(reprisal);
  for (const Character& character : Characters::characters()) cards.push_back(character.card);
  for (const char* language : {"en", "es"}) {
    // The language has to be set before setup(), which fills in the texts.
    I18n::use_language(language);
    for (CardRef one : cards)
      for (std::string_view layout : {CardSkins::LAYOUT_DETAIL, CardSkins::LAYOUT_FULL_ART}) {
        KitCard kit;
        ASSERT_TRUE(CardSkins::setup(kit, {.card = one}, layout));
        // Comparing with an empty list and not just asking for emptiness prints the problems when
        // it fails.
        EXPECT_EQ(kit.problems(), std::vector<std::string>{});
      }
  }
}

}  // namespace
}  // namespace qm

// The game's own data.
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "core/catalogue/objectives.h"
#include "core/catalogue/support.h"

namespace qm {
namespace {

using Texts = std::vector<std::string>;

TEST_F(CatalogueTest, TheShippedDataHasNoProblem) {
  EXPECT_EQ(CardDB::file_problems(data_path("data/cards.json")), Texts());
  EXPECT_EQ(CardDB::equipment_problems(load_json(data_path("data/modules.json"))), Texts());
  const Json objectives = load_json(data_path("data/objectives.json"));
  EXPECT_EQ(Objectives::catalog_problems(objectives), Texts());
  // A reprisal may give the game's own cards and the prize cards of the objectives, so the prizes
  // are added before the characters are checked.
  Json givable = load_json(data_path("data/cards.json"));
  for (const Json& prize : objectives["reward_cards"]) givable.push_back(prize);
  EXPECT_EQ(Characters::catalog_problems(load_json(data_path("data/characters.json")), givable), Texts());
}

// Follows nested effects down, so that a mutate inside a composed ability is found too; an ability
// without effects ends the descent. The card is passed along for the message only.
void expect_known_forms(CardRef card, const std::vector<AbilityRef>& abilities) {
  for (AbilityRef ability : abilities) {
    if (ability->effect == Effect::mutate) {
      const CardRef form = CardDB::card_named(ability->card);
      EXPECT_TRUE(form->is_unit() && !form->is_titan()) << card->name << " becomes " << ability->card;
    }
    expect_known_forms(card, ability->effects);
  }
}

TEST_F(CatalogueTest, CardsThatMutateNameAForm) {
  for (CardRef card : CardDB::load_cards()) {
    expect_known_forms(card, card->abilities);
    // The effects of an evolution are held apart from the card's abilities, so they need a walk of
    // their own.
    for (const Route& route : card->evolutions) expect_known_forms(card, route.effects);
  }
}

}  // namespace
}  // namespace qm

// What a deck brings beside its cards: small cards of its character and reprisals, and three lines about them, beside
// or below the cards.
#pragma once

#include <string>
#include <vector>

#include "core/catalogue/characters.h"
#include "scene/widgets.h"
#include "ui/cards/card_holder.h"

namespace qm {

class LoadoutSummary : public Box {
 public:
  static constexpr float SIZE = 52;  // the usual size
  explicit LoadoutSummary(bool stacked = false, float size = SIZE);
  LoadoutSummary& show_loadout(const Loadout& loadout);  // rebuilds only the cards that have changed

  // The lines, also for labels elsewhere
  static std::string lives_line(const std::vector<int>& lives);
  static std::string reprisal_line(const std::vector<std::string>& reprisals);

  Label *name_label, *lives_label, *reprisal_label;
  // Phones show pictures in place of both.
  CardView* character_card() const { return _character->card(); }  // null without a character
  const std::vector<CardView*>& reprisal_cards() const { return _reprisal_cards; }

 private:
  void _show_character(const std::string& id);
  void _show_reprisals(const std::vector<std::string>& ids);
  const float _scale;
  CardHolder* _character;
  Flow* _reprisals;
  std::vector<CardView*> _reprisal_cards;
  std::string _shown_character;
  std::vector<std::string> _shown_reprisals;
};

}  // namespace qm

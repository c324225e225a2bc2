// Chooses the look of one card: the looks that the player has, and the locked ones with the way to get each. Its lists
// never change; after a purchase the host makes a new picker.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/random.h"
#include "core/catalogue/card_def.h"
#include "core/player/economy.h"
#include "ui/detail/server_request.h"

namespace qm {

class ChoiceCard;

class CardLookPicker : public Column {
 public:
  using Looks = std::vector<std::string>;
  explicit CardLookPicker(CardRef card, std::string item = "");  // empty: the card's own

  void choose(const std::string& look);
  void randomize();
  void reset();
  void preview(const std::string& look);  // shows a locked look
  void unlock();                          // buys the previewed look
  Signal<> changed;                       // the card wears another look
  Signal<std::string> previewed;          // to be shown, not worn
  Signal<> unlocked;

  // The looks of a card
  static Looks allowed_variants(const std::string& card_name, const Looks& own, const std::string& item);
  static Looks locked_variants(const std::string& item, const Looks& own, const Looks& allowed);
  static std::string variant_label(const std::string& look);

  // Its parts
  const Looks variants;
  std::map<std::string, ChoiceCard*> variant_cards, locked_cards;
  Button *random_button, *reset_button, *unlock_button = nullptr;
  Label *unlock_hint = nullptr, *status;

 private:
  CardLookPicker(CardRef card, std::string item, const Looks& own);
  ChoiceCard& _add_look(Flow& row, const std::string& look);
  void _add_locked(const Looks& locked);
  void _show_worn();
  Task<> _buy(std::string look);

  const CardRef _card;
  const std::string _item;
  ServerRequest _request{[this](const std::string& refusal) {
    status->set_text(refusal);
    status->set_visible(!refusal.empty());
  }};
  std::string _previewing;
  Rng _rng = Rng::random();
};

}  // namespace qm

// One deck in the list: its featured card before the card's country, what the deck brings, and the actions on it.
#pragma once

#include "core/player/deck_store.h"
#include "scene/widgets.h"

namespace qm {

class Country;

class DeckTile : public Panel {
 public:
  static constexpr Vec2 LEAST{600, 330}, TOUCH_LEAST{700, 380};
  static constexpr float GAP = 18;  // to the next one

  // `confirming`: its delete button has been pressed once.
  DeckTile(const DeckData& data, const Deck& deck, Vec2 size, bool confirming);

  Signal<> opened;
  Button *open, *use, *duplicate;
  Button *feature = nullptr, *remove = nullptr;  // null on presets
  void draw(Canvas& canvas) override;

 private:
  struct Facts {
    bool active, preset, draft;
    std::string lacking;  // the first card that the player does not own
  };
  void _add_card(Row& in, CardRef card, size_t cards, float scale);
  void _add_texts(Column& in, const DeckData& data, const Deck& deck);
  void _add_buttons(Column& in, const DeckData& data, const Deck& deck, bool confirming);
  void _wake(bool on);

  const Facts _facts;
  const float _print;  // scale of its texts: larger where one tile fills the width of an upright window
  Country* _country;
};

}  // namespace qm

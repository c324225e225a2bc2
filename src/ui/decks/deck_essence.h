// The deck editor's view of the essence that a deck gives and spends: a narrow panel for the whole deck, and a small
// line for single cards.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "scene/widgets.h"
#include "ui/decks/essence_balance.h"

namespace qm {

class DeckEssence : public Scroll {
 public:
  static constexpr float WIDTH = 300;
  static constexpr float LINE = 20;  // height of a single card's line

  DeckEssence();
  void show_balance(const EssenceBalance& balance);  // hidden while there is nothing to show

  // Price, gains and evolutions of a card with its module; null when it has none of them. Either may be null.
  static std::unique_ptr<Control> card_info(CardRef card, CardRef module = nullptr);
  static Column& add_line(Column& in, CardRef card, CardRef module);  // the same on a line that every cell has

 private:
  void _add_colors(const EssenceBalance& balance);
  void _add_bars(const EssenceBalance& balance);
  Label& _wrapped(std::string text, Color color);
  Column* _lines;
};

}  // namespace qm

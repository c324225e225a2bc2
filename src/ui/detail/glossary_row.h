// One term of the glossary: its symbol on a coin, its meaning, and at the right end the eyes of a card that has it.
#pragma once

#include "core/catalogue/card_def.h"
#include "core/texts/glossary.h"
#include "scene/widgets.h"

namespace qm {

class CardEyes;

class GlossaryRow : public Panel {
 public:
  static constexpr float HEIGHT = 98;
  explicit GlossaryRow(const Glossary::Entry& entry);

  // Loads the picture once the row is on the screen. True: it was loaded now, which takes a moment.
  bool load_picture();

  static CardRef witness(const Glossary::Entry& entry);  // the first card with that term, if possible a unit; or null

 private:
  CardEyes* _eyes = nullptr;  // null for a term that no card has
};

}  // namespace qm

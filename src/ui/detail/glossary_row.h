// One word of the glossary: its sign struck on a coin, what it means, and at the right end the eyes of a card that has
// it.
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

  // The picture is loaded once the row is on the screen: true when that happened just now, which takes a moment.
  bool load_picture();

  static CardRef witness(const Glossary::Entry& entry);  // the first card with that word, a unit if one has it; or null

 private:
  CardEyes* _eyes = nullptr;  // null for a word that no card shows
};

}  // namespace qm

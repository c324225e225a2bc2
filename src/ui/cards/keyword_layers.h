// Makes the layer that shows keywords and states over a card, and fits it to the card below it.
#pragma once

#include <memory>
#include <vector>

#include "cardkit/keyword_layer.h"
#include "core/catalogue/card_def.h"
#include "core/player/card_look.h"
#include "core/presentation/keyword_looks.h"

namespace qm {

class CardFaceLab;

class KeywordLayers {
 public:
  static std::unique_ptr<KeywordLayer> make();  // moves only when motion is on
  static void fit(KeywordLayer& layer, CardRef card, const CardFaceLab* face = nullptr,
                  const std::optional<Look>& look = std::nullopt);
  static KeywordEffect effect_of(const KeywordLook& look);  // as the layer takes it
  static std::vector<KeywordEffect> effects_of(const std::vector<KeywordLook>& looks);
  static std::vector<KeywordEffect> of_card(CardRef card, bool text_face);  // with the mark of cards that read the moon
};

}  // namespace qm

// Whether a deck makes the essence that it spends: how many of its cards give each color, how many need it, and what
// its units charge.
#pragma once

#include <string>
#include <vector>

#include "core/catalogue/card_db.h"

namespace qm {

struct EssenceBalance {
  static constexpr int MIN_SOURCES = 4;  // cards that give a color the deck spends; with fewer the player is warned

  ColorSet colors;                 // that the deck touches in any way
  Essence sources{}, consumers{};  // cards by color, each copy once
  int generator_cards = 0, consumer_cards = 0;
  struct Bar {
    Counter counter;
    int cards = 0, sources = 0, discharges = 0;
    std::vector<int> thresholds;  // ascending
  };
  std::vector<Bar> bars;  // in order of first use

  static EssenceBalance of(const Cards& deck, const EquipmentMap& modules);  // one card for each copy
  std::vector<std::string> warnings() const;

  // The abilities of one card that give essence, including those that it passes on or summons
  static std::vector<AbilityRef> generators(CardRef card);
};

}  // namespace qm

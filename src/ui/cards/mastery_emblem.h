// The emblem of a card's mastery level, and the two rules of the rank table: from which level on it shows, and whether
// faces always carry it or a crest shows it when the card is revealed.
#pragma once

#include <string>
#include <string_view>

#include "scene/control.h"

namespace qm {

class RankElement;

class MasteryEmblem : public Control {
 public:
  static constexpr std::string_view RANKS_PATH = "data/ranks.json", RANK_ID = "mastery";
  static constexpr Vec2 DESIGN{500, 400};
  static constexpr std::string_view SHOW_ALWAYS = "always", SHOW_REVEAL = "reveal";

  static void ranks_loaded();  // hands the table to the card kit, once
  static bool shows(int level);
  static std::string_view show_mode();
  static void reset();  // the next call reads the table again

  MasteryEmblem(int level, Vec2 box);
  const int level;
  RankElement& element() const { return *_element; }  // to move its parts

 private:
  RankElement* _element;
};

}  // namespace qm

// A small bar chart: how many cards of a deck there are at each cost.
#pragma once

#include <array>
#include <string>

#include "core/catalogue/card_db.h"
#include "scene/control.h"

namespace qm {

class DeckCurve : public Control {
 public:
  static constexpr float TEXT = 15;   // size of its numbers, larger on phones
  static constexpr int COST_MAX = 6;  // this bar counts its cost and all above
  using Counts = std::array<int, COST_MAX + 1>;
  static int bucket_of(int cost);
  static std::string bucket_label(int bucket);  // "6+" for the last one
  static Counts count_by_cost(const Cards& cards);

  explicit DeckCurve(float text_size = TEXT);
  void set_cards(const Cards& cards);  // with an entry for each copy
  const Counts& counts() const { return _counts; }
  int tallest() const;
  void draw(Canvas& canvas) override;

 private:
  const float _text_size;
  Counts _counts{};
};

}  // namespace qm

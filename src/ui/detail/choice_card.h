// One of several cards to choose from, on a faint rail. Only the chosen one has a frame, with its country in it.
#pragma once

#include <optional>

#include "core/player/card_look.h"
#include "scene/containers.h"
#include "ui/cards/card_cell.h"

namespace qm {

class ChoiceCard : public Panel {
 public:
  ChoiceCard(CardRef card, float scale, float width, const std::optional<Look>& look = std::nullopt);
  CardCell& card() const { return *_cell; }
  Column& lines() const { return *_lines; }  // below the card
  void set_chosen(bool on);
  bool chosen() const { return _chosen; }
  void draw(Canvas& canvas) override;

 private:
  const CardRef _card;
  Control* _country;
  Column* _lines;
  CardCell* _cell;
  bool _chosen = false;
};

}  // namespace qm

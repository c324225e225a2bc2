// The background of the online screen: the player's character in its country, and opposite a rival in ink until one is
// found. Both end at a rail with the engraved ledge below it. In a tall window they stand above the panel.
#pragma once

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class CardFigure;

class RivalScene : public Control {
 public:
  static constexpr float LEDGE = 107;  // height of the ledge in a wide window

  explicit RivalScene(CardRef own);
  void search(bool on);  // the rival comes out of the dark and changes shape every few seconds

  void resized() override { _place(); }
  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  struct Half {
    CardFigure *country = nullptr, *figure = nullptr;
  };
  void _change_rival();
  void _show_rival(CardRef character);
  Half _add(CardRef character, bool own);
  void _place();
  void _place_half(const Half& half, bool own) const;
  bool _tall() const { return size().y > size().x; }

  Control *_view, *_shade;
  Half _own, _rival;
  CardRef _own_card, _rival_card = no_card();
  bool _searching = false;
  double _since_change = 0;
};

}  // namespace qm

// The back of a card, in the card back that a player wears. A back without a folder of its own shows as a plain shape.
#pragma once

#include <optional>
#include <string>

#include "cardkit/card_geometry.h"
#include "core/player/cosmetics.h"
#include "scene/control.h"

namespace qm {

class KitCard;
class KitCardView;

class CardBackView : public Control {
 public:
  static constexpr float LAB_RESOLUTION = 2;
  static constexpr int LAB_REDRAWS = 3;  // frames in which the Viewport around it is asked to draw again

  CardBackView();
  CardBackView& setup(const Json& id, bool framed = true, Color back_tint = {0, 0, 0, 0},
                      std::optional<bool> pentagon = std::nullopt);
  bool is_lab() const;
  KitCard* lab_card() const;
  KitCardView* lab_view() const { return _view.get(); }
  BackColors spec() const { return Cosmetics::back_spec(back_id); }

  std::string back_id = "default";
  bool framed = true;
  Color back_tint{0, 0, 0, 0};  // kept for the owner, like `framed`
  bool pentagon = true;         // the card's silhouette, else a rectangle

  void entered() override;
  void update(double dt) override;
  void resized() override;
  void draw(Canvas& canvas) override;

 private:
  void _sync();
  void _fit();
  Ref<KitCardView> _view;
  std::string _loaded;
  int _redraws = 0;
};

}  // namespace qm

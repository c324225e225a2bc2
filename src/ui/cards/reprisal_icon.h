// The gem that stands for one reprisal on a life ring: hidden, ready or used.
#pragma once

#include <memory>

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class ReprisalIcon : public Control {
 public:
  static constexpr Vec2 SIZE{17, 23};
  ReprisalIcon();
  void show_state(int life, CardRef card, bool used, Color accent);  // the empty card: hidden
  std::string tip() const;
  void press();
  Signal<CardRef> pressed;  // only when its card is known

  void draw(Canvas& canvas) override;
  void input(InputEvent& event) override;
  std::unique_ptr<Control> make_tooltip(const std::string& text) override;

  int life = 0;
  CardRef card = no_card();
  bool used = false;

 private:
  bool _hidden() const { return card->empty(); }
  Color _accent;
  Label* _glyph;
};

}  // namespace qm

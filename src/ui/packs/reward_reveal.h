// One reward takes the whole screen for a moment: it stands on a dais in turning rays until the player goes on.
//
//   RewardReveal::open(RewardReveal::host_of(*this), {.subtitle = tr("rewards.cards_unlocked_n", 3), .card = first});
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

class LeaningFigure;
class LightRays;

class RewardReveal : public Control {
 public:
  static constexpr std::string_view NAME = "RewardReveal";
  static constexpr int LAYER = 106;  // above dialogs, results and effects
  static constexpr float CARD_SCALE = 1.65f;

  struct Reward {
    std::string title;     // empty: "You got…"
    std::string subtitle;  // may be empty
    std::optional<Color> color;
    // The first of these that is set is shown.
    CardRef card = no_card();
    std::string pack;  // its kind
    TextureRef picture;
    std::string text = "★";
    std::optional<float> progress;  // 0 to 1, on a bar below the item
    std::string progress_text;
    std::string button;  // empty: "Continue"
    std::function<void()> on_continue;
  };

  static RewardReveal* open(Control* host, Reward reward);  // null when the host is not shown
  explicit RewardReveal(Reward reward);
  void finish();  // as the button does
  Signal<> finished;

  void resized() override { _lay_out(); }

 private:
  class Dais;
  class TitleLines;
  void _build();
  std::unique_ptr<Control> _made_item();
  void _build_texts();
  void _fill_window();
  void _lay_out();
  void _animate();

  const Reward _reward;
  const Color _color;
  bool _done = false;
  float _item_scale = 1;
  ColorBox* _shade = nullptr;
  LightRays* _rays = nullptr;
  Dais* _dais = nullptr;
  Control *_dark = nullptr, *_item = nullptr, *_lines = nullptr, *_progress = nullptr;
  LeaningFigure* _figure = nullptr;  // of a card that has one
  Label *_title = nullptr, *_subtitle = nullptr, *_progress_text = nullptr;
  Button* _continue = nullptr;
};

}  // namespace qm

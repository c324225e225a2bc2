// A player's essence: one chip for each color with its count, a paler number for what pending orders promise, and for
// the local player a button with the points that have no color yet. Every display of essence takes shapes and colors
// from here.
#pragma once

#include <any>
#include <array>
#include <functional>
#include <string>
#include <vector>

#include "core/battle/order.h"
#include "scene/widgets.h"

namespace qm {

class EssenceRow : public Flow {
 public:
  struct Gemstone {
    std::string_view id, shape;
    Color color;
    std::string_view name_key;
  };
  static constexpr std::array<Gemstone, 4> COLORS = {{{"green", "diamond", {0.35f, 0.85f, 0.45f}, "essence.green"},
                                                      {"red", "triangle", {0.96f, 0.38f, 0.32f}, "essence.red"},
                                                      {"yellow", "star", {0.98f, 0.82f, 0.25f}, "essence.yellow"},
                                                      {"blue", "hexagon", {0.36f, 0.68f, 0.98f}, "essence.blue"}}};
  static constexpr Gemstone ANY = {"any", "hexagon", {0.82f, 0.86f, 0.95f}, ""};
  static const Gemstone& look_of(EssenceKind color) { return is_color(color) ? COLORS[static_cast<int>(color)] : ANY; }
  static constexpr float ICON = 20, FONT_SIZE = 17, PIP = 15;
  static constexpr std::string_view STYLE_COUNTER = "counter", STYLE_CRYSTALS = "crystals";
  static constexpr int MAX_PIPS = 8;

  // A cut stone, drawn to fill its box
  class Gem : public Control {
   public:
    explicit Gem(std::string_view shape = "diamond", Color color = {1, 1, 1});
    std::string shape;
    Color color;
    void draw(Canvas& canvas) override;
  };

  EssenceRow();
  void set_essence(const Essence& counts, const std::vector<EssenceKind>& shown, const Essence& credit = {},
                   int unassigned = 0);
  void set_style(std::string_view style);
  void set_large(bool on);  // for phones

  // Taps and drags, on the player's side. `make_drag` returns the drag data of a color, or nothing.
  void make_interactive(std::function<std::any(EssenceKind color)> make_drag);
  void set_selected(EssenceKind color);  // none: nothing is selected
  Signal<EssenceKind> chip_pressed;      // a color or `any`
  Signal<> unassigned_pressed;

  Control* chip(EssenceKind color) const;
  std::vector<EssenceKind> shown_colors() const { return _shown; }
  int count_of(EssenceKind color) const { return at(_counts, color); }
  int credit_of(EssenceKind color) const { return at(_credit, color); }
  int unassigned() const { return _unassigned; }
  Button* unassigned_button = nullptr;
  Label* count_label(EssenceKind color) const;
  int pip_count(EssenceKind color) const;

 private:
  struct Chip {
    Row* box = nullptr;
    Gem* gem = nullptr;
    Row* pips = nullptr;
    Label *count = nullptr, *credit = nullptr;
  };
  void _draw_amount(EssenceKind color);
  void _wire(Control& chip, EssenceKind color);
  std::array<Chip, 4> _chips;
  Control* _any = nullptr;
  Essence _counts{}, _credit{};
  std::vector<EssenceKind> _shown;
  int _unassigned = 0;
  std::string _style{STYLE_COUNTER};
  std::function<std::any(EssenceKind)> _make_drag;
  bool _interactive = false;
  Vec2 _press_at;
};

}  // namespace qm

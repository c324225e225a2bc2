// Glyph, color and medallion of a module. A unit can wear two: a permanent one, a hexagon, and a tactical one, an
// octagon.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/battle/battle_unit.h"
#include "scene/control.h"

namespace qm {

class ModuleChip;

class ModuleBadge {
 public:
  static constexpr std::string_view COLOR_ATTACK = "f5a623", COLOR_DEFENCE = "4ade80", COLOR_RITUAL = "c084fc",
                                    COLOR_DAMAGE = "f2643d", COLOR_POISON = "7ee06a", COLOR_UTILITY = "22d3ee",
                                    COLOR_FROST = "7dd3fc";
  struct Style {
    std::string_view glyph;
    Color color;
  };
  static Style style_of(CardRef module);
  static TextureRef glyph_texture(std::string_view glyph, int pixels);  // white; kept for the whole run
  static Polygon polygon(const Polygon& shape, Vec2 center, float width, float scale = 1);  // of a shape on 100 x 100
  static void draw(Canvas& canvas, CardRef module, bool permanent, Vec2 center, float width,
                   ModuleState state = ModuleState::active);
};

// Covers a medallion invisibly; its tooltip tells all about the module.
class ModuleHit : public Control {
 public:
  ModuleHit();
  ~ModuleHit() override;
  void show_module(CardRef module, std::string_view slot_kind, ModuleState state = ModuleState::active);
  std::string details_bbcode() const;
  std::unique_ptr<Control> make_tooltip(const std::string& text) override;

  CardRef module = nullptr;
  std::unique_ptr<ModuleChip> chip;  // holds the texts; never shown itself
};

}  // namespace qm

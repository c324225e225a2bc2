// The internals of SlotView, for its own source files only.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "cardkit/keyword_layer.h"
#include "scene/tween.h"
#include "ui/board/slot_marker.h"
#include "ui/board/slot_view.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/module_badge.h"
#include "ui/cards/module_chip.h"
#include "ui/effects/pentagon_glow.h"

namespace qm {

inline Vec2 middle_of(const Polygon& polygon) {
  Vec2 sum;
  for (Vec2 point : polygon) sum += point;
  return sum / static_cast<float>(std::max<size_t>(polygon.size(), 1));
}

enum class SlotState { empty, hidden_order, placed, unit, ghost };

// All that the slot shows, computed before any widget changes.
struct SlotView::Content {
  SlotState state = SlotState::empty;
  Face face;  // card, opacity and numbers
  CardRef permanent = nullptr, tactical = nullptr;
  ModuleState permanent_state = ModuleState::active, tactical_state = ModuleState::active;

  struct Badge {  // over a stat gem of the face
    bool shown = false;
    std::string text;
    std::string_view tone = "same";
  };
  Badge atk, hp, shield;
  Numbers numbers;
  std::string name, hint, tooltip;
  std::string_view marker;
  std::vector<std::string> notes, tips;  // BBCode
  Terms terms;

  static Content of(const SlotFaceArgs& args);
  static Content ghost(const std::string& unit_name);

 private:
  void _fill_unit(const BattleUnit& unit, const std::vector<IncomingOrder>& incoming);
  void _fill_placed(const SlotFaceArgs& args);
  void _fill_empty(const SlotFaceArgs& args);
  void _add_badges(int atk_, int hp_, int max_hp, int shield_, const std::vector<IncomingOrder>& incoming);
};

// Drawn under the card, or in place of a missing one (slot_ground.cpp)
class SlotView::Ground : public Control {
 public:
  static constexpr float RING = 5, LIT_RING = 8;  // line widths; the card covers the inner half
  explicit Ground(SlotView& slot);
  void draw(Canvas& canvas) override;

 private:
  void _draw_shadow(Canvas& canvas, const Polygon& card) const;
  void _draw_empty(Canvas& canvas, const Polygon& card) const;
  void _draw_quiet(Canvas& canvas, const Polygon& card, Color side) const;
  static void _draw_rose(Canvas& canvas, Vec2 middle, float r, Color side);
  void _draw_ghost(Canvas& canvas, const Polygon& card) const;
  SlotView& _slot;
};

struct SlotView::Parts {
  Content content;
  std::string key;  // identifies what the content was built from; empty for a ghost

  // Bottom to top
  Control* ground = nullptr;     // shadow, base and ring
  CardBackView* back = nullptr;  // made when first needed
  PentagonGlow* glow = nullptr;  // null without shaders
  Control* face_holder = nullptr;
  Ref<CardFaceLab> face;
  KeywordLayer* keywords = nullptr;
  Control* overlay = nullptr;  // holds the outline of an empty slot and the widgets below
  Panel* notes_box = nullptr;
  RichText* notes = nullptr;
  SlotMarker* marker = nullptr;
  Label *name = nullptr, *hint = nullptr;  // of a ghost
  ModuleChip* chip = nullptr;              // of a module that is being plugged in; made when first needed
  Column* live = nullptr;                  // evolution and counters
  std::string charges, evolved;            // their texts
  std::array<ModuleHit*, 2> modules{};     // permanent, tactical
  Control *atk = nullptr, *hp = nullptr, *shield = nullptr;  // invisible, over the stat gems of the face

  // Motions that can be cancelled
  TweenRef reveal, turn, fading, moment, pulse;
  bool turning_render = false;  // `turn` is rendering the back, which must not cancel it
  struct Pose {                 // to restore after a card moment
    Vec2 scale, share;
    float rotation = 0, alpha = 1;
    bool fades = false;
  };
  std::optional<Pose> moment_rest;

  // Keywords
  std::map<std::string, KeywordEffect, std::less<>> gained;  // of gained keywords, kept while the same card is shown
  NameId keywords_of = 0;                                    // the card that the shown effects belong to; 0: none

  // Pointer
  std::pair<Color, float> glow_key{{1, 1, 1}, 0};
  Vec2 press_at;
  bool order_dragging = false, attack_dragging = false;
};

}  // namespace qm

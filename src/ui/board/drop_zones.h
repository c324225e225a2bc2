// Drop targets other than cells: the whole board for spells without a target, the hand for orders that are taken back.
#pragma once

#include "scene/widgets.h"
#include "ui/hud/battle_host.h"

namespace qm {

class DropZone : public Panel {
 public:
  explicit DropZone(const BattleHost& board);
  void show_for_drag(bool ok, const Rect& on_stage = {});  // an empty rectangle keeps the last place
  void hide_after_drag();
  bool is_highlighted() const { return shown() && _ok; }
  bool accepts_drop(Vec2 at, const std::any& data) override;
  void dropped(Vec2 at, const std::any& data) override;

 private:
  const BattleHost& _board;
  bool _ok = false;
};

class HandDrop : public Panel {
 public:
  explicit HandDrop(const BattleHost& board);
  void show_for_drag();
  void hide_after_drag();
  bool is_highlighted() const { return _lit; }
  bool mirrored = false;  // the 3D table glows in place of this frame
  bool accepts_drop(Vec2 at, const std::any& data) override;
  void dropped(Vec2 at, const std::any& data) override;

 private:
  const BattleHost& _board;
  bool _lit = false;
};

}  // namespace qm

// Where things are dropped that go on no cell: spells without a target on the whole board, orders taken back on the
// hand.
#pragma once

#include "scene/widgets.h"
#include "ui/hud/battle_host.h"

namespace qm {

class DropZone : public Panel {
 public:
  explicit DropZone(const BattleHost& board);
  void show_for_drag(bool ok, const Rect& on_stage = {});  // an empty rectangle: where it was last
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
  bool mirrored = false;  // the table shines in place of its frame
  bool accepts_drop(Vec2 at, const std::any& data) override;
  void dropped(Vec2 at, const std::any& data) override;

 private:
  const BattleHost& _board;
  bool _lit = false;
};

}  // namespace qm

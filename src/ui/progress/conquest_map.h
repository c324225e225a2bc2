// The valley of the conquest path: ink where nobody has won yet, colour around every beaten rival, and the road through
// it. It holds the buttons of its nodes.
#pragma once

#include "ui/progress/conquest_layout.h"
#include "ui/progress/conquest_node.h"

namespace qm {

class ConquestMap : public Control {
 public:
  explicit ConquestMap(const WonMap& won);
  void fit_to(Vec2 map, bool tall);
  ConquestNodeButton* node(std::string_view challenge) const;  // null when there is none
  const std::vector<ConquestNodeButton*>& nodes() const { return _nodes; }
  void enter();  // nodes come in one after the other, and colour opens around those that are won

  void draw(Canvas& canvas) override;

 private:
  class Star;
  struct Land {
    TextureRef ink, colored;
    Vec2 size;
  };
  const Land& _land() const;
  Vec2 _on_picture(Vec2 point) const;  // as a share of it
  void _draw_ink(Canvas& canvas) const;
  void _draw_color(Canvas& canvas, Vec2 center, float radius) const;
  void _draw_region_color(Canvas& canvas, const Rect& region) const;
  void _draw_folds(Canvas& canvas) const;
  void _draw_road(Canvas& canvas) const;
  void _draw_region_names(Canvas& canvas) const;

  const WonMap _won;
  const std::string _next;
  Land _wide, _high;
  ConquestPoints _points;
  std::vector<ConquestNodeButton*> _nodes;
  Star* _star;
  float _opened = 1;  // how much of that has happened
  bool _tall = false;
};

}  // namespace qm

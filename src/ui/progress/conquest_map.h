// The valley of the conquest path: color around every beaten rival, ink everywhere else, and the road through it. It
// holds the buttons of its nodes.
#pragma once

#include "ui/progress/conquest_layout.h"
#include "ui/progress/conquest_node.h"

namespace qm {

class ConquestMap : public Control {
 public:
  explicit ConquestMap(const WonMap& won);
  void fit_to(Vec2 map, bool tall);
  // On the wide map up and down move the focus within a region, and from its ends to these two.
  void link_regions(const Control& above, const Control& below);
  ConquestNodeButton* node(std::string_view challenge) const;  // null when there is none
  const std::vector<ConquestNodeButton*>& nodes() const { return _nodes; }
  // Nodes appear one after the other, and color spreads around beaten ones. `beaten`: a rival beaten since the last
  // visit, or empty. The road to that rival turns to gold, and the star moves on to the next one.
  void enter(std::string_view beaten = "");

  void draw(Canvas& canvas) override;

 private:
  class Star;
  struct Land {
    TextureRef ink, colored;
    Vec2 size;
  };
  const Land& _land() const;
  Vec2 _on_picture(Vec2 point) const;  // in shares of the picture's size
  void _draw_ink(Canvas& canvas) const;
  void _draw_color(Canvas& canvas, Vec2 center, float radius) const;
  void _draw_region_color(Canvas& canvas, const Rect& region, float alpha) const;
  void _draw_folds(Canvas& canvas) const;
  void _draw_road(Canvas& canvas) const;
  void _draw_metal(Canvas& canvas, const Polygon& road, Color metal) const;
  void _place_star();
  Task<> _celebrate(ConquestNodeButton& beaten);
  float _opened_at(const ConquestNodeButton& node) const;  // share of the color around it that is open
  float _opened(int place) const;                          // the same, by index on the path
  void _draw_region_names(Canvas& canvas) const;

  const WonMap _won;
  const std::string _next;
  Land _wide, _high;
  ConquestPoints _points;
  std::vector<ConquestNodeButton*> _nodes;
  Star* _star;
  double _since = 1e6;  // seconds since the land began to open
  struct {
    const ConquestNodeButton* node = nullptr;  // whose defeat is being celebrated
    float gold = 0, color = 0;  // progress of the gold on the road to that rival, and of the color around
    float next = 0;             // the light on the next rival
  } _win;
  bool _tall = false;
};

}  // namespace qm

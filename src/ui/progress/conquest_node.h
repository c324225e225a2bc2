// A rival on the conquest map: a coin with his portrait, his name on a plate and the stars won below it. Locked rivals
// are iron and ink.
#pragma once

#include "core/player/conquest_path.h"
#include "scene/widgets.h"

namespace qm {

// A rival's coin: rim and portrait.
void draw_rival_coin(Canvas& canvas, const ConquestNode& node, std::string_view state, const TextureRef& portrait,
                     Vec2 center, float radius);

class ConquestNodeButton : public Button {
 public:
  static constexpr float NODE_SIZE = 104, BOSS_SIZE = 132;  // diameter, before the coin is scaled to the map
  static constexpr float CAPTION = 58;                      // below it

  ConquestNodeButton(const ConquestNode& node, const WonMap& won);
  void set_selected(bool on);
  void show_stars(int count) { _stars_shown = count, redraw(); }  // fewer than are won, while they drop in
  void place_at(Vec2 center, float scale, float map_width);       // the name stays on the map
  void draw(Canvas& canvas) override;

  const ConquestNode node;
  const std::string_view state;  // of ConquestPath
  const int stars;

 private:
  void _load();
  void _draw_mark(Canvas& canvas, Vec2 center, float radius) const;
  void _draw_caption(Canvas& canvas, Vec2 top) const;

  TextureRef _portrait;
  float _caption_shift = 0;
  bool _selected = false;
  int _stars_shown;
};

}  // namespace qm

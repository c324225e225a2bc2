// Drawn pieces for big moments: rays, beams, bursts, speed lines and comic bubbles. The caller adds, places and frees
// them.
#pragma once

#include <memory>
#include <string>

#include "scene/particles.h"

namespace qm {

class ImpactArt {
 public:
  static constexpr int RAY_SPOKES = 14, SPEED_LINES = 26;
  static std::unique_ptr<Control> rays(Vec2 view, Color color, int count = RAY_SPOKES);
  static std::unique_ptr<Control> beam(Vec2 center, float length, Color color, float degrees = -24,
                                       float thickness = 26);
  static std::unique_ptr<Particles> burst(Vec2 at, Color color, int count = 24);
  static std::unique_ptr<Control> speed_lines(Vec2 view, Color color = {1, 1, 1});
  static std::unique_ptr<Control> comic_bubble(const std::string& text, Color color, float size = 320);
  // Light that fades toward the edge of its box. Its opacity sets its strength.
  static std::unique_ptr<Control> radial_glow(Color color, Vec2 size);

  // The next three add themselves to the host, at points of the stage, and free themselves. Reduced effects don't stop
  // them; a caller that wants them only with full effects has to check.

  // Shards of light that fly apart and fall
  static void splinters(Control& host, Vec2 at, Color color, int count, float reach, double seconds);
  // A streak of light that shoots from one point of the stage to another and fades behind its head
  static void streak(Control& host, Vec2 from, Vec2 to, Color color, float width, double seconds);
  // A ring that grows (or shrinks) and fades
  static void ring(Control& host, Vec2 at, Color color, float from, float to, float width, double seconds,
                   bool filled = false);
};

}  // namespace qm

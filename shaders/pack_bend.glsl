// Included by the shaders of a pack: behind the pen, the torn strip bends up and back, most at its loose end. A corner's
// weight says how far it follows the strip.
#include space
#define MOVES
uniform float tear;  // how far the pen has come, in widths of the pack
uniform float dir;   // = 1  from the left; -1: from the right
const float HALF = 0.5632, HINGE = 0.7;

// How far x is behind the pen, as a share of the torn length; 0 ahead of the pen.
float behind_pen(float x) {
  float pen = tear * 2.0 * HALF;
  return clamp((pen - (HALF + x * sign(dir))) / max(pen, 0.001), 0.0, 1.0);
}

#ifdef VERTEX
void move(inout vec3 at, inout vec3 facing) {
  float lift = pow(behind_pen(at.x), 1.15) * min(tear * 2.4, 1.0) * in_weight;
  if (lift <= 0.0) return;
  float c = cos(0.5 * lift), s = sin(0.5 * lift);
  vec2 from = at.yz - vec2(HINGE, 0);
  at.yz = vec2(HINGE + 0.155 * lift, 0) + vec2(from.x * c + from.y * s, from.y * c - from.x * s);
  facing.yz = vec2(facing.y * c + facing.z * s, facing.z * c - facing.y * s);
}
#endif

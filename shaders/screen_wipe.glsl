// Cut stones close over the screen from its left edge, their rims lit while they grow.
uniform vec3 color_dark, color_accent;
uniform float progress;  // = 0
vec4 shade(vec2 uv, vec4 tint) {
  const float CELL = 110.0, SPREAD = 0.45;  // how far the front reaches, in shares of the width
  vec2 p = uv * pixels, turned = vec2(p.x + p.y, p.x - p.y) / CELL;
  vec2 cell = floor(turned), at = abs(fract(turned) - 0.5) * 2.0;
  vec2 middle = (cell + 0.5) * CELL;
  float along = clamp((middle.x + middle.y) * 0.5 / pixels.x, 0.0, 1.0);
  float grown = clamp((progress * (1.0 + SPREAD) - along) / SPREAD, 0.0, 1.0) * 1.03;
  float inside = grown - max(at.x, at.y), px = 2.0 / CELL;
  float cover = grown > 0.0 ? clamp(inside / px + 0.5, 0.0, 1.0) : 0.0;
  float rim = exp(-max(inside, 0.0) * 14.0) * (1.0 - smoothstep(0.55, 1.0, grown));
  float facet = at.x > at.y ? 0.05 : 0.0;
  return vec4(color_dark + facet * (1.0 - grown) + color_accent * rim, cover) * tint;
}

// A soft light around a shape that lies on the table, or its shadow.
uniform vec2 quad_size;    // = 2, 2
uniform vec2 inner_half;   // = 0.5, 0.684
uniform vec4 hue;          // = 1, 1, 1, 1
uniform float strength;    // = 1
uniform float fill;
uniform float radius;      // = 0.2
uniform int shape;         // 1: a card, with its pointed ends
uniform float pent_scale;  // = 0.79
uniform bool shadow;
vec4 shade(vec2 uv, vec4 tint) {
  vec2 from = abs(uv - 0.5) * quad_size;
  float d = box_distance(from + inner_half, inner_half * 2.0, radius);
  if (shape == 1) d = max(from.x - inner_half.x, (from.y - inner_half.y + from.x * (1.0 - pent_scale)) * 0.97);
  float room = max(min(quad_size.x * 0.5 - inner_half.x, quad_size.y * 0.5 - inner_half.y), 0.001);
  float light = d > 0.0 ? sq(max(1.0 - d / room, 0.0)) : max(exp(d / (room * 0.18)), fill);
  return vec4(shadow ? vec3(0) : hue.rgb, clamp(hue.a * strength * light, 0.0, 1.0)) * tint;
}

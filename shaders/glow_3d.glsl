// A soft light around the outline of a card that lies on the table.
uniform vec2 quad_size;    // = 1.6, 2
uniform vec2 inner_half;   // = 0.426, 0.642
uniform vec4 hue;          // = 1, 1, 1, 1
uniform float strength;    // = 1
uniform float pent_scale;  // = 0.74; where its pointed ends begin
vec4 shade(vec2 uv, vec4 tint) {
  vec2 from = abs(uv - 0.5) * quad_size;
  float slope = (1.0 - pent_scale) * inner_half.y / inner_half.x;
  float d = max(from.x - inner_half.x, (from.y - inner_half.y + slope * from.x) * inversesqrt(1.0 + slope * slope));
  vec2 room = quad_size * 0.5 - inner_half;
  float light = sq(clamp(1.0 - d / min(room.x, room.y), 0.0, 1.0)) * smoothstep(-0.06, 0.0, d);
  return vec4(hue.rgb, clamp(hue.a * strength * light, 0.0, 1.0)) * tint;
}

// The plate of a lane, sunk into the table, with polished stone showing through it and a glow of the lane's color on its
// band. It grows by whole slots: the middle one repeats, and the shortest plates are both ends of the picture.
uniform vec2 quad_size;    // = 3.64, 4.177
uniform vec2 inner_half;   // = 1.8, 2.07
uniform float radius;      // = 0.25
uniform float rim;         // = 0.1
uniform vec4 tint;         // = 0.25, 0.45, 0.75, 1
uniform sampler2D ground;  // polished stone

const vec2 PLATE = vec2(3.64, 4.177);
const float SLOT = 1.09, TILE = 4.444;
const float SHORT = 2.0, DIAMOND = 0.04;  // a band for one slot has its texts where others have a diamond at each end

float along(float x) {
  float ends = (PLATE.x - SLOT) * 0.5, middle = quad_size.x - 2.0 * ends, from_right = quad_size.x - x;
  if (x < min(ends, quad_size.x * 0.5)) return x;
  if (from_right < min(ends, quad_size.x * 0.5)) return PLATE.x - from_right;
  float slot = middle / max(1.0, floor(middle / SLOT + 0.5));
  return ends + mod(x - ends, slot) * SLOT / slot;
}

float across(float y) {
  float from_middle = y - PLATE.y * 0.5;
  if (quad_size.x > SHORT || abs(from_middle) > DIAMOND) return y;
  return PLATE.y * 0.5 + (from_middle < 0.0 ? -DIAMOND : DIAMOND);
}

vec4 shade(vec2 uv, vec4 drawn) {
  vec2 at = uv * quad_size, dx = dFdx(at), dy = dFdy(at);
  vec4 plate = textureGrad(picture, vec2(along(at.x), across(at.y)) / PLATE, dx / PLATE, dy / PLATE);  // premultiplied
  vec2 from_edge = inner_half - abs(at - quad_size * 0.5);
  float depth = min(min(from_edge.x, from_edge.y), (from_edge.x + from_edge.y - radius) * 0.7071) - rim;
  float below = clamp(depth / max(length(dx), 0.0001), 0.0, 1.0);
  vec3 stone = textureGrad(ground, fract(at / TILE), dx / TILE, dy / TILE).rgb;
  vec2 from_middle = (uv - 0.5) * vec2(2.1, 2.0 * quad_size.y / 0.9);
  float lit = 1.0 - smoothstep(0.0, 1.0, length(from_middle));
  float a = mix(below, 1.0, plate.a);
  vec3 rgb = plate.rgb + stone * below * (1.0 - plate.a) + tint.rgb * 0.13 * lit * plate.a;
  return vec4(rgb / max(a, 0.001), a) * drawn;
}

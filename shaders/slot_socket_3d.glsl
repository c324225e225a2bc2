// The seat of a card, cut into the plate of its lane.
uniform vec2 quad_size;   // = 1.5, 1.868
uniform vec2 inner_half;  // = 0.5, 0.684
vec4 shade(vec2 uv, vec4 tint) {
  vec2 seat = vec2(1.1, 1.56) * inner_half / vec2(0.5, 0.684);
  return picture_at((uv - 0.5) * quad_size / seat + 0.5) * tint;
}

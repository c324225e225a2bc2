// What a finish lays over a card's art: fire, frost or a night full of stars. Drawn once, into the card's picture.
#define ADDS
uniform int kind;            // 1 fire, 2 frost, 3 cosmos
uniform float strength;      // = 1
uniform float scale;         // = 1
uniform float saturation;    // = 1
uniform float vignette;      // 1: only toward the edges
uniform float softness;      // = 0.5
float cloud(vec2 at) { return noise(at) * 0.5 + noise(at * 2.1 + 3.7) * 0.3 + noise(at * 4.3 + 9.1) * 0.2; }
float star(vec2 at, float size) {
  vec2 cell = floor(at), inside = fract(at) - 0.5 - 0.5 * (vec2(hash(cell), hash(cell + 4.0)) - 0.5);
  float there = step(0.72, hash(cell + 9.0)), cross_ = exp(-abs(inside.x) * 60.0 - abs(inside.y) * 8.0) + exp(-abs(inside.y) * 60.0 - abs(inside.x) * 8.0);
  return there * (exp(-dot(inside, inside) * size) + 0.5 * cross_);
}
// Ice in flat crystals: how bright the one here is, and how near its edge.
vec2 crystal(vec2 at) {
  vec2 cell = floor(at);
  float nearest = 9.0, next = 9.0, face = 0.0;
  for (int y = -1; y <= 1; ++y) for (int x = -1; x <= 1; ++x) {
    vec2 there = cell + vec2(x, y), off = there + vec2(hash(there), hash(there + 17.0)) - at;
    float far = abs(off.x) * 1.2 + abs(off.y) * 0.8 + 0.35 * abs(off.x - off.y);
    if (far < nearest) { next = nearest; nearest = far; face = hash(there + 5.0) - 0.35 * (off.x + off.y); }
    else next = min(next, far);
  }
  return vec2(clamp(face, 0.0, 1.0), smoothstep(0.16, 0.0, next - nearest));
}
vec4 shade(vec2 uv, vec4 tint) {
  vec2 at = uv * vec2(1.0, 1.464) / scale;
  vec3 c = vec3(0);
  if (kind == 1) {
    float tongue = cloud(vec2(at.x * 8.0, at.y * 2.6 + cloud(at * vec2(9.0, 4.0)) * 1.5)), side = abs(uv.x - 0.5) * 2.0;
    float reach = uv.y * 0.55 + pow(side, 3.0) * 0.62, heat = clamp((tongue + reach - 0.74) * 2.8, 0.0, 1.0);
    c = vec3(1.0, 0.36, 0.06) * heat + vec3(0.8, 0.62, 0.25) * pow(heat, 2.5) + vec3(1.0, 0.7, 0.3) * star(at * 13.0, 260.0) * 0.8;
  } else if (kind == 2) {
    vec2 large = crystal(at * 6.0 + cloud(at * 5.0) * 0.5), small = crystal(at * 15.0);
    float side = max(abs(uv.x - 0.5) * 2.0, uv.y * 0.96), grown = smoothstep(0.45, 0.95, side + 0.5 * cloud(at * 4.0) - 0.25);
    c = vec3(0.3, 0.62, 1.0) * 0.28 + vec3(0.42, 0.74, 1.0) * large.x * large.x * (0.35 + grown) + vec3(0.85, 0.97, 1.0) * grown * (0.9 * large.y + 0.3 * small.y);
    c += vec3(0.9, 0.97, 1.0) * star(at * 11.0, 300.0) * 0.7;
  } else if (kind == 3) {
    float haze = pow(cloud(at * 3.0), 2.0);
    c = mix(vec3(0.28, 0.12, 0.6), vec3(0.1, 0.4, 0.75), cloud(at * 2.0 + 5.0)) * haze * 0.9 + vec3(0.9, 0.88, 1.0) * (star(at * 9.0, 420.0) + 0.6 * star(at * 17.0 + 3.0, 420.0)) * 0.8;
  }
  c = mix(vec3(dot(c, vec3(0.3, 0.59, 0.11))), c, saturation);
  vec2 from = abs(uv - 0.5) * 2.0;
  float edge = smoothstep(1.0 - softness * 1.3, 1.05, max(from.x, from.y * 0.95));
  return vec4(c * strength * 0.55 * mix(1.0, edge, vignette), 1.0) * tint;
}

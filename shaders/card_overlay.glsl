// What a finish lays over a card's art: fire or a night full of stars. Drawn once, into the card's picture.
#define ADDS
uniform int kind;            // 1 fire, 2 cosmos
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
vec4 shade(vec2 uv, vec4 tint) {
  vec2 at = uv * vec2(1.0, 1.464) / scale;
  vec3 c = vec3(0);
  if (kind == 1) {
    float tongue = cloud(vec2(at.x * 8.0, at.y * 2.6 + cloud(at * vec2(9.0, 4.0)) * 1.5)), side = abs(uv.x - 0.5) * 2.0;
    float reach = uv.y * 0.55 + pow(side, 3.0) * 0.62, heat = clamp((tongue + reach - 0.74) * 2.8, 0.0, 1.0);
    c = vec3(1.0, 0.36, 0.06) * heat + vec3(0.8, 0.62, 0.25) * pow(heat, 2.5) + vec3(1.0, 0.7, 0.3) * star(at * 13.0, 260.0) * 0.8;
  } else if (kind == 2) {
    float haze = pow(cloud(at * 3.0), 2.0);
    c = mix(vec3(0.28, 0.12, 0.6), vec3(0.1, 0.4, 0.75), cloud(at * 2.0 + 5.0)) * haze * 0.9 + vec3(0.9, 0.88, 1.0) * (star(at * 9.0, 420.0) + 0.6 * star(at * 17.0 + 3.0, 420.0)) * 0.8;
  }
  c = mix(vec3(dot(c, vec3(0.3, 0.59, 0.11))), c, saturation);
  vec2 from = abs(uv - 0.5) * 2.0;
  float edge = smoothstep(1.0 - softness * 1.3, 1.05, max(from.x, from.y * 0.95));
  return vec4(c * strength * 0.55 * mix(1.0, edge, vignette), 1.0) * tint;
}

// Hoarfrost over a card's art: a cold light lies on all of it, and ferns of ice grow inward from the frame. Drawn once,
// into the card's picture.
uniform float strength;      // = 1
uniform float scale;         // = 1
uniform float softness;      // = 0.5
// Closeness to the needles of a six-armed star of ice; `at` in shares of its radius.
float needles(vec2 at, float thin) {
  float sector = PI / 3.0, angle = abs(mod(atan(at.y, at.x) + sector / 2.0, sector) - sector / 2.0);
  vec2 arm = length(at) * vec2(cos(angle), sin(angle)), way = vec2(0.5, 0.866);
  float near = length(arm - vec2(clamp(arm.x, 0.0, 1.0), 0.0));
  for (int i = 0; i < 3; ++i) {
    vec2 from = arm - vec2(0.3 + 0.24 * float(i), 0.0);
    near = min(near, length(from - way * clamp(dot(from, way), 0.0, 0.44 - 0.11 * float(i))));
  }
  return smoothstep(thin, thin * 0.35, near);
}
// How far inside the frame, which has a gable above and below
float inside(vec2 at) {
  vec2 off = abs(at - vec2(0.5, 0.732));
  return min(0.47 - off.x, 0.7 - 0.22 * off.x - off.y);
}
float ferns(vec2 at, float size, float reach) {
  vec2 cell = floor(at / size);
  float ice = 0.0;
  for (int y = -1; y <= 1; ++y) for (int x = -1; x <= 1; ++x) {
    vec2 there = cell + vec2(x, y), middle = (there + 0.2 + 0.6 * vec2(hash(there), hash(there + 17.0))) * size;
    if (inside(middle) > reach) continue;
    float turned = 6.0 * hash(there + 5.0), far = size * (0.45 + 0.3 * hash(there + 9.0));
    vec2 off = (at - middle) / far;
    ice = max(ice, needles(mat2(cos(turned), -sin(turned), sin(turned), cos(turned)) * off, max(0.008, fwidth(at.x)) / far));
  }
  return ice;
}
vec4 shade(vec2 uv, vec4 tint) {
  vec2 at = uv * vec2(1.0, 1.464);
  float rim = smoothstep(0.22 * softness, 0.0, inside(at) + 0.07 * noise(at * 11.0) - 0.02);
  float ice = max(ferns(at, 0.29 * scale, 0.06), 0.9 * ferns(at, 0.17 * scale, 0.1));
  vec3 c = mix(mix(vec3(0.03, 0.15, 0.48), vec3(0.62, 0.86, 1.0), rim), vec3(0.96, 0.99, 1.0), ice);
  return vec4(c, clamp(max(mix(0.36, 0.72, rim), ice) * min(strength, 1.0), 0.0, 1.0)) * tint;
}

// Hoarfrost over a card's art: the cold lies on all of it, and ice in flat crystals grows inward from the frame. Drawn
// once, into the card's picture.
uniform float strength;      // = 1
uniform float scale;         // = 1
uniform float softness;      // = 0.5
// How bright the crystal here is, and how near its edge
vec2 crystal(vec2 at) {
  vec2 cell = floor(at);
  float nearest = 9.0, next = 9.0, face = 0.0;
  for (int y = -1; y <= 1; ++y) for (int x = -1; x <= 1; ++x) {
    vec2 there = cell + vec2(x, y), off = there + vec2(hash(there), hash(there + 17.0)) - at;
    float far = abs(off.x) * 1.2 + abs(off.y) * 0.8 + 0.35 * abs(off.x - off.y);
    if (far < nearest) { next = nearest; nearest = far; face = hash(there + 5.0) - 0.35 * (off.x + off.y); }
    else next = min(next, far);
  }
  return vec2(clamp(face, 0.0, 1.0), smoothstep(0.17, 0.0, next - nearest));
}
vec4 shade(vec2 uv, vec4 tint) {
  vec2 at = uv * vec2(1.0, 1.464) / scale;
  vec2 large = crystal(at * 6.5 + noise(at * 5.0) * 0.5), small = crystal(at * 17.0);
  float side = max(abs(uv.x - 0.5) * 2.0, abs(uv.y - 0.42) * 1.9);
  float grown = smoothstep(0.95 - softness, 0.9, side + 0.5 * noise(at * 7.0) - 0.2);
  float ice = clamp(grown * (0.5 + 0.45 * large.x), 0.0, 0.9), edges = grown * max(large.y, 0.45 * small.y);
  vec3 c = mix(vec3(0.13, 0.4, 0.8), vec3(0.84, 0.95, 1.0), large.x * grown + 0.15 * grown);
  c = mix(c, vec3(1), edges);
  return vec4(c, clamp(max(ice, max(edges, 0.2)) * min(strength, 1.0), 0.0, 1.0)) * tint;
}

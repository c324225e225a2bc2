// The printed foil of a pack: its folds reflect the lamps, and a passing light shows only on its metal.
#include pack_bend
uniform sampler2D albedo_tex;
uniform vec3 glow_color;       // = 0.66, 0.36, 1
uniform float glow_energy;     // = 0.24
uniform float holo_strength;   // = 0.17
uniform float holo_speed;      // = 0.34
uniform float brightness;      // = 1
uniform float open_glow;       // = 0

#ifndef VERTEX
float band(float at, float wide) { return smoothstep(wide, wide * 0.35, abs(at)); }

vec4 shade(vec2 uv, vec4 tint) {
  vec3 base = texture(albedo_tex, uv).rgb;
  vec3 light = lit(base, 1.0, 0.25);
  // Two slanted bands of the picture's own light. They pass now and then, and lean with the foil.
  float pass = fract(time * holo_speed * 0.72) * 5.2 - 0.6 + 0.9 * facing().x;
  float at = uv.x + 0.34 * uv.y - pass;
  float metal = max(max(base.r, base.g), base.b);
  light += base * (holo_strength / 0.17) * (0.35 + 0.65 * metal) * (0.5 * band(at, 0.13) + 0.35 * band(at + 0.19, 0.04));
  // Light along the edges, and light from the open mouth
  float edge = 1.0 - max(dot(facing(), to_eye()), 0.0);
  light += glow_color * (glow_energy * edge * edge * edge);
  float below = max(uv.y - 0.105, 0.0), near = exp(-below * 17.0) * smoothstep(0.0, 0.3, behind_pen(place.x));
  light += (base + 0.12) * vec3(1.0, 0.72, 0.36) * (near * min(open_glow * 7.0, 2.4));
  return vec4(finished(light * brightness), tint.a);
}
#endif

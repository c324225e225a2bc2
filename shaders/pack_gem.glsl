// The stone at a pack's seal: cut glass with a light in it that breathes.
#include space
uniform vec3 base_color;    // = 0.4, 0.2, 0.6
uniform vec3 glow_color;    // = 0.7, 0.44, 1
uniform float glow_energy;  // = 1
uniform float pulse;        // = 0

#ifndef VERTEX
vec4 shade(vec2 uv, vec4 tint) {
  vec3 n = facing(), e = to_eye();
  float through = max(dot(refract(-e, n, 0.6), normalize(vec3(0.5, -0.55, -0.6))), 0.0);
  vec3 inner = mix(base_color, glow_color, 0.25 + 0.75 * through * through);
  vec3 light = lit(inner * 0.8, 0.6, 0.05) + glow_color * glow_energy * (0.02 + 0.3 * pulse) * (0.2 + 0.8 * through);
  light += 0.5 * lobe(max(dot(reflect(-e, n), normalize(vec3(-0.35, 0.6, 0.7))), 0.0), 18.0);  // a glint on one facet
  return vec4(finished(light * tint.rgb), tint.a);
}
#endif

// Rings, ticks and runes on the ground below packs. They fade towards the viewer, where words stand.
#include space
#define ADDS
uniform vec3 color;     // = 0.66, 0.36, 1
uniform float energy;   // = 1
uniform float spin;     // = 0.1
uniform float flare;    // = 0

#ifndef VERTEX
float line(float at, float where, float wide) { return smoothstep(wide, wide * 0.3, abs(at - where)); }

vec4 shade(vec2 uv, vec4 tint) {
  vec2 at = (uv - 0.5) * 2.0;
  float far = length(at), angle = atan(at.y, at.x) + time * spin;
  float light = 0.5 * line(far, 0.56, 0.006) + 0.8 * line(far, 0.5, 0.004) + 0.35 * line(far, 0.32, 0.004);
  float tick = abs(fract(angle * 36.0 / 6.2831853) - 0.5) / 36.0 * 6.2831853 * far;
  light += 0.5 * smoothstep(0.004, 0.001, tick) * step(0.52, far) * step(far, 0.55);
  // Nibs between both rings
  float part = (fract(angle * 8.0 / 6.2831853) - 0.5) / 8.0 * 6.2831853 * far, out_by = (far - 0.41) / 0.055;
  light += 0.85 * step(abs(part) * 60.0, 1.0 - abs(out_by)) * step(0.12, abs(part) * 60.0 + max(out_by, 0.0));
  light += 0.14 * exp(-far * far * 9.0);
  float fades = mix(1.0, 0.12, smoothstep(-0.1, 0.5, at.y)) * smoothstep(0.62, 0.57, far);
  return vec4(color * light * energy * (0.7 + 2.2 * flare) * fades, tint.a);
}
#endif

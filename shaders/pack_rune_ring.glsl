// Rings, ticks and runes on the ground below packs. They fade towards the viewer, where words stand.
#include space
#define ADDS
uniform vec3 color;     // = 0.66, 0.36, 1
uniform float energy;   // = 1
uniform float spin;     // = 0.1
uniform float flare;    // = 0
uniform float nibs;     // = 1  between two of its rings
uniform float ground;   // = 0.14  how much of the color lies on the ground

#ifndef VERTEX
float line(float at, float where, float wide) { return smoothstep(wide, wide * 0.3, abs(at - where)); }

vec4 shade(vec2 uv, vec4 tint) {
  vec2 at = (uv - 0.5) * 1.3;
  float far = length(at), angle = atan(at.y, at.x) + time * spin;
  float light = 0.55 * line(far, 0.645, 0.005) + 0.8 * line(far, 0.57, 0.004) + 0.35 * line(far, 0.36, 0.004);
  // 72 cut lines, long and short, and nibs between two rings
  float turn = angle / 6.2831853, tick = abs(fract(turn * 72.0) - 0.5) / 72.0 * 6.2831853 * far;
  float inner = mod(floor(turn * 72.0), 6.0) < 0.5 ? 0.47 : 0.535;
  light += 0.5 * smoothstep(0.0032, 0.001, tick) * step(inner, far) * step(far, 0.565);
  float part = (fract(turn * 8.0) - 0.5) / 8.0 * 6.2831853 * far, out_by = (far - 0.42) / 0.05;
  light += 0.8 * nibs * step(abs(part) * 60.0, 1.0 - abs(out_by)) * step(0.12, abs(part) * 60.0 + max(out_by, 0.0));
  light += ground * exp(-far * far * 5.0);
  float fades = mix(1.0, 0.15, smoothstep(0.0, 0.6, at.y)) * smoothstep(0.66, 0.645, far);
  return vec4(color * light * energy * (0.7 + 2.2 * flare) * fades, tint.a);
}
#endif

// One stroke of a blade: its point runs ahead, the cut behind it is widest in the middle, glows and closes.
#define PREMULTIPLIED
uniform float angle_deg;
uniform float thickness;    // = 0.1
uniform float length_frac;  // = 0.6
uniform float glow_energy;  // = 1.4
uniform vec3 glow_color;    // = 1, 0.4, 0.4
uniform vec2 rect_size;     // = 150, 150
uniform float progress;
vec4 shade(vec2 uv, vec4 tint) {
  float angle = radians(angle_deg), side = min(rect_size.x, rect_size.y);
  vec2 p = (uv - 0.5) * rect_size / side;
  vec2 q = vec2(dot(p, vec2(cos(angle), sin(angle))), dot(p, vec2(-sin(angle), cos(angle))));
  q.y += q.x * q.x * 0.16;                                          // a stroke is never quite straight
  float x = q.x / (length_frac * 1.25) + 0.5;                                // 0 to 1 along it
  float head = smoothstep(0.0, 0.42, progress), tail = smoothstep(0.45, 1.0, progress);
  float shown = smoothstep(0.0, 0.04, head - x) * smoothstep(-0.02, 0.16, x - tail * 0.9) * step(0.0, x);
  float width = thickness * 0.5 * sqrt(max(4.0 * x * (1.0 - x), 0.0)) * (1.0 - 0.75 * tail);
  float d = abs(q.y);
  float core = smoothstep(width * 0.55 + 0.006, width * 0.12, d) * shown;
  float halo = exp(-d / (width * 0.6 + 0.008)) * shown;
  vec2 ahead = vec2(x - head, q.y * 4.0);
  float point = exp(-dot(ahead, ahead) * 260.0) * (1.0 - smoothstep(0.3, 0.5, progress));
  float fade = 1.0 - smoothstep(0.7, 1.0, progress);
  vec3 light = vec3(1) * (core + point) + glow_color * halo * glow_energy * 0.6;
  return vec4(light, clamp(core * 0.9 + halo * 0.25, 0.0, 1.0)) * fade * tint.a * mask(uv);
}

// The seam of a pack: a line that lights up ahead of the pen, and behind it the light between the two torn edges. uv.y
// runs from the strip (up to 0.25) over the open mouth to the body (from 0.75 on).
#include pack_bend
#define PREMULTIPLIED
uniform vec3 accent;      // = 0.66, 0.36, 1
uniform vec3 glow_color;  // = 0.7, 0.6, 1
uniform float progress;   // = 0  like `tear`, where only the glow is used
uniform float pulse;      // = 0
uniform float flare;      // = 0

#ifndef VERTEX
vec4 shade(vec2 uv, vec4 tint) {
  const vec3 DEEP = vec3(0.91, 0.54, 0.14), GOLD = vec3(1, 0.776, 0.37), PALE = vec3(1, 0.94, 0.77);
  float along = dir > 0.0 ? uv.x : 1.0 - uv.x, ahead = along - progress;
  float torn = smoothstep(0.0, -0.012, ahead), v = uv.y;
  vec3 light = vec3(0);
  float cover = 0.0;
  if (v > 0.25 && v < 0.75) {  // the mouth
    float at = (v - 0.25) * 2.0 + 0.05 * sin(along * 47.0 + time * 5.0) + 0.03 * sin(along * 91.0 - time * 3.0);
    light = mix(mix(DEEP, GOLD, smoothstep(0.05, 0.4, at)), mix(PALE, vec3(1), smoothstep(0.7, 0.92, at)),
                smoothstep(0.4, 0.75, at));
    cover = torn, light *= torn;
  } else {
    float far = v >= 0.75 ? (v - 0.75) * 4.0 * 14.0 : (0.25 - v) * 4.0 * 8.0;  // pixels of the picture, from the edge
    float line = v >= 0.75 ? smoothstep(2.6, 1.2, far) : 0.75 * smoothstep(2.0, 0.8, far);
    float soft = v >= 0.75 ? 0.55 * exp(-far * 0.28) * smoothstep(14.0, 9.0, far) : 0.0;
    light = torn * (mix(GOLD, vec3(1), v >= 0.75 ? 1.0 : 0.1) * line + GOLD * soft);
    cover = torn * line;
    // Ahead of the pen the line lights up.
    float wakes = (1.0 - torn) * progress * (0.75 + 0.25 * pulse) * exp(-max(ahead, 0.0) * 9.0);
    light += mix(accent, glow_color, 0.6) * wakes * (exp(-far * far * 0.12) * 1.3 + 0.3 * exp(-far * 0.3));
  }
  light *= 1.0 + flare;
  return vec4(light * tint.a, cover * tint.a);
}
#endif

// Plain foil: a pack's back, its fin, and the inside of the strip. Waves are engraved in it, and ribs pressed into its ends.
#include pack_bend
uniform bool engraved;

#ifndef VERTEX
vec4 shade(vec2 uv, vec4 tint) {
  vec3 base = item_color.rgb * tint.rgb;
  if (engraved) {
    vec2 at = vec2(uv.x > 1.5 ? uv.x - 2.0 : uv.x, uv.y) * vec2(512, 800);
    if (uv.x > 1.5) {
      base *= 0.72 + 0.28 * step(0.42, fract(at.y / 9.0));
    } else if (at.y < 36.0 || at.y > 756.0) {
      float rib = fract(at.x / 16.0);
      base *= rib < 0.38 ? 1.25 : rib < 0.62 ? 0.8 : 0.42;
    } else {
      float row = (at.y + 5.5 * sin(0.03 * at.x + 0.04 * at.y) * cos(0.008 * at.x + 0.015 * at.y)) / 13.0;
      base = mix(base, base * 1.9 + 0.05, 0.55 * smoothstep(0.09, 0.04, abs(fract(row) - 0.5)));
    }
  }
  return vec4(finished(lit(base, item_metal.x, item_metal.y) + item_glow), tint.a);
}
#endif

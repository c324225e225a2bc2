// A flame that licks upward: its picture sways more toward the top.
// slow 15
// moves by speed
uniform float phase;
uniform float intensity;  // = 1
uniform float speed;      // = 1
vec4 shade(vec2 uv, vec4 tint) {
  float t = time * speed + phase, up = 1.0 - uv.y;
  float tall = 0.93 + 0.06 * sin(9.0 * t) + 0.03 * sin(17.0 * t + 1.7 * phase);
  vec2 at = vec2(uv.x, 1.0 - up / tall);
  at.x += up * up * (0.09 * sin(7.0 * t + up * 5.0) + 0.05 * sin(13.0 * t - up * 9.0));
  vec4 c = picture_at(at);
  return vec4(c.rgb * mix(0.92, 1.08, up) * intensity, c.a) * tint;
}

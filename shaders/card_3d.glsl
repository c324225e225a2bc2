// A picture on a card of the table, in the same light, flash and fire as the card below it.
#define PREMULTIPLIED
uniform vec4 uv_rect;      // = 0, 0, 1, 1
uniform float sheen;
uniform vec2 sheen_pos;    // = 0.5, 0.5
uniform float flash;
uniform vec4 flash_color;  // = 1, 1, 1, 1
uniform float dissolve;
uniform vec4 burn_color;   // = 1, 0.45, 0.12, 1
uniform float seed;
vec4 shade(vec2 uv, vec4 tint) {
  vec4 p = texture(picture, uv_rect.xy + uv * uv_rect.zw);
  vec3 rgb = p.rgb * tint.rgb;
  float a = p.a;
  vec2 from = (uv - sheen_pos) * vec2(1.0, 1.4);
  rgb += sheen * 0.22 * exp(-dot(from, from) * 6.0) * a;
  rgb = mix(rgb, flash_color.rgb * a, flash);
  if (dissolve > 0.0) {
    vec2 at = uv + seed * 0.37;
    float grain = noise(at * vec2(9.0, 13.0)) * 0.7 + noise(at * vec2(31.0, 45.0)) * 0.3;
    float left = grain - dissolve * 1.08 + 0.04;
    float keep = smoothstep(0.0, 0.03, left), ember = (1.0 - smoothstep(0.0, 0.09, left)) * keep;
    rgb = mix(rgb, burn_color.rgb * 1.3 * a, ember) * keep, a *= keep;
  }
  return vec4(rgb, a) * tint.a;
}

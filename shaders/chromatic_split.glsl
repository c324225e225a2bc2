// Shifts red and blue apart, more so far from the center.
uniform float strength;
uniform vec2 center;  // = 0.5, 0.5
vec4 shade(vec2 uv, vec4 tint) {
  vec2 at = screen_uv(), by = (at - center) * strength * 2.0;
  vec3 c = vec3(screen_at(at + by).r, screen_at(at).g, screen_at(at - by).b);
  return vec4(c, strength > 0.0 ? tint.a : 0.0);
}

// Flashes the picture in one color.
uniform vec3 flash_color;  // = 1, 1, 1
uniform float flash;
vec4 shade(vec2 uv, vec4 tint) {
  vec4 c = picture_at(uv) * tint;
  return vec4(mix(c.rgb, flash_color, clamp(flash, 0.0, 1.0)) + flash_color * flash * 0.15, c.a);
}

// A picture whose colours are premultiplied already, as every small stage gives them.
#define PREMULTIPLIED
vec4 shade(vec2 uv, vec4 tint) {
  vec4 p = texture(picture, uv);
  return vec4(p.rgb * tint.rgb, p.a) * tint.a;
}

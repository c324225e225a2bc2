// A picture whose colors are already premultiplied, such as a Viewport's.
#define PREMULTIPLIED
vec4 shade(vec2 uv, vec4 tint) {
  vec4 p = texture(picture, uv);
  return vec4(p.rgb * tint.rgb, p.a) * tint.a;
}

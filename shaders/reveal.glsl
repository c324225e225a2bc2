// The picture down to an edge, with a pale band of light riding on it.
#define PREMULTIPLIED
uniform float edge;     // = 1
uniform float feather;  // = 0.02
uniform float shine;    // = 0
vec4 shade(vec2 uv, vec4 tint) {
  vec4 p = texture(picture, uv);
  float a = tint.a * (1.0 - smoothstep(edge - feather, edge, uv.y));
  float d = (uv.y - (edge - feather / 2.0)) / (feather * 0.9);
  float band = exp(-d * d) * shine * p.a * tint.a;
  return vec4(p.rgb * tint.rgb * a + vec3(0.78, 0.92, 1.0) * band, max(p.a * a, band * 0.6));
}

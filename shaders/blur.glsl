// Blurs and darkens a picture, as a background for what is in front of it.
uniform float dim;     // = 0.38
uniform float spread;  // = 0.014
vec4 shade(vec2 uv, vec4 tint) {
  vec3 sum = vec3(0);
  for (int y = -1; y <= 1; ++y)
    for (int x = -1; x <= 1; ++x) sum += texture(picture, uv + vec2(x, y) * spread).rgb;
  float light = mix(1.0, 0.3, smoothstep(0.15, 0.8, length(uv - 0.5)));
  return vec4(sum / 9.0 * dim * light, 1.0) * tint;
}

// The picture burns away from below: it chars, the edge glows, sparks stay behind it for a moment.
uniform vec3 burn_color;    // = 1, 0.45, 0.1
uniform vec3 ember_color;   // = 1, 0.9, 0.5
uniform float glow_energy;  // = 1.7
uniform float seed;
uniform float progress;
vec4 shade(vec2 uv, vec4 tint) {
  vec4 c = picture_at(uv) * tint;
  vec2 p = uv * vec2(1.0, mask_px.y / mask_px.x) + vec2(seed, seed * 1.7);
  float grain = noise(p * 9.0) * 0.6 + noise(p * 23.0) * 0.28 + noise(p * 51.0) * 0.12;
  float left = mix(grain, 1.0 - uv.y, 0.42) - mix(-0.12, 1.06, progress);  // above 0 it is still there
  float glow = exp(-max(left, 0.0) * 26.0), hot = exp(-max(left, 0.0) * 75.0);
  c.rgb = mix(c.rgb * mix(1.0, 0.12, smoothstep(0.16, 0.0, left)), vec3(0), 0.0);
  c.rgb += (burn_color * glow + ember_color * hot) * glow_energy * 0.8 * smoothstep(0.0, 0.06, progress);
  float spark = step(0.83, hash(floor(p * 70.0))) * smoothstep(-0.13, -0.01, left) * step(left, 0.0);
  c.rgb = left < 0.0 ? ember_color : c.rgb;
  c.a *= (left < 0.0 ? spark * 0.9 : 1.0) * (1.0 - smoothstep(0.94, 1.0, progress));
  return vec4(c.rgb, c.a * mask(uv));
}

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
  float left = mix(grain, 1.0 - uv.y, 0.45) - mix(0.06, 0.92, progress);  // above 0 it is still there
  float soft = max(fwidth(left), 1e-4), there = clamp(left / soft + 0.5, 0.0, 1.0);
  float glow = exp(-max(left, 0.0) * 26.0), hot = exp(-max(left, 0.0) * 80.0), begun = smoothstep(0.0, 0.06, progress);
  c.rgb *= mix(1.0, mix(0.12, 1.0, smoothstep(0.0, 0.16, left)), begun);
  c.rgb += (burn_color * glow + ember_color * hot) * glow_energy * 0.8 * begun;
  vec2 at = p * 64.0;
  float spark = step(0.86, hash(floor(at))) * smoothstep(0.45, 0.1, length(fract(at) - 0.5));
  spark *= smoothstep(-0.16, -0.01, left) * (1.0 - there);
  c.rgb = mix(ember_color, c.rgb, there);
  c.a *= max(there, spark) * (1.0 - smoothstep(0.95, 1.0, progress));
  return vec4(c.rgb, c.a * mask(uv));
}

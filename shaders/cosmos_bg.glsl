// A night sky behind the table: slow clouds of violet and blue, two layers of stars.
// slow 10
// moves by speed
uniform float speed;
float stars(vec2 p, float rate) {
  vec2 cell = floor(p), at = fract(p) - 0.5;
  float chance = hash(cell);
  vec2 off = (vec2(fract(chance * 57.0), fract(chance * 131.0)) - 0.5) * 0.7;
  float size = mix(0.02, 0.07, fract(chance * 311.0));
  return step(rate, chance) * smoothstep(size, 0.0, length(at - off)) * (0.5 + 0.5 * fract(chance * 17.0));
}
vec4 shade(vec2 uv, vec4 tint) {
  vec2 p = uv * vec2(pixels.x / pixels.y, 1.0);
  float drift = time * speed;
  vec2 q = p * 4.2 + vec2(drift, drift * 0.4);  // folded over itself a few times, as smoke is
  for (float i = 1.0; i < 5.0; ++i) q += vec2(sin(q.y * 1.3 + i * 1.9 + drift), cos(q.x * 1.1 + i * 2.7 - drift)) * 0.8;
  float cloud = 0.5 + 0.5 * sin(q.x * 1.3 + q.y * 0.9), warp = 0.5 + 0.5 * sin(q.y * 0.9 - q.x * 0.4 + 1.0);
  vec3 c = mix(vec3(0.024, 0.02, 0.06), vec3(0.055, 0.07, 0.17), smoothstep(0.2, 0.9, cloud));
  c += vec3(0.13, 0.05, 0.2) * sq(smoothstep(0.35, 1.0, cloud)) * (0.25 + warp);
  c += vec3(0.01, 0.05, 0.08) * sq(smoothstep(0.4, 1.0, warp)) * (1.0 - 0.6 * cloud);
  c += vec3(0.85, 0.9, 1.0) * stars(p * 26.0 + drift * 1.5, 0.72) * 0.55;
  c += vec3(1.0, 0.93, 0.8) * stars(p * 11.0 + drift * 3.0, 0.85);
  return vec4(c * (1.0 - 0.45 * dot(uv - 0.5, uv - 0.5)), 1.0) * tint;
}

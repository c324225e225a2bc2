// A band of light crosses the picture from its upper left; behind it nothing is left but a last shimmer.
uniform float progress;
vec4 shade(vec2 uv, vec4 tint) {
  vec4 c = picture_at(uv) * tint;
  float along = (uv.x + uv.y * 1.3) / 2.3 + (noise(uv * 14.0) - 0.5) * 0.07;
  float front = mix(-0.3, 1.3, progress), behind = front - along;  // above 0 the light has passed
  float light = exp(-sq(behind / 0.075));
  c.rgb = mix(c.rgb, vec3(0.86, 0.95, 1.0), clamp(light * 0.95, 0.0, 1.0));
  c.a *= 1.0 - smoothstep(0.0, 0.26, behind);
  return vec4(c.rgb, c.a * mask(uv));
}

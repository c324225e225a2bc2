// A line of light around a box, with a soft halo on both sides and a gleam that runs along it.
#define PREMULTIPLIED
// moves by pulse_amount shimmer
uniform float corner_px;     // = 10
uniform float inset_px;
uniform float width_px;      // = 10
uniform float intensity;     // = 1
uniform float pulse_amount;
uniform float shimmer;
uniform vec2 rect_size;      // = 100, 100
uniform vec3 glow_color;     // = 1, 1, 1
vec4 shade(vec2 uv, vec4 tint) {
  // The light keeps clear of the control's own edge, where it would be cut off.
  float inset = inset_px + width_px * 0.3;
  vec2 p = uv * rect_size;
  float d = box_distance(p - inset, rect_size - 2.0 * inset, max(corner_px - inset * 0.3, 2.0));
  float level = intensity * (1.0 - pulse_amount * (0.5 + 0.5 * sin(time * 4.2)));
  float core = clamp(1.7 - abs(d), 0.0, 1.0);
  float halo = exp(-abs(d) * 3.2 / width_px) * (d > 0.0 ? smoothstep(inset + 1.0, 0.0, d) : 1.0);
  vec2 from = p - rect_size * 0.5;
  float gleam = pow(0.5 + 0.5 * cos(atan(from.y, from.x) * 2.0 - time * 2.4), 10.0) * shimmer;
  float light = (core * 0.85 + halo * 0.55) * level * (1.0 + gleam);
  vec3 c = mix(glow_color, vec3(1), clamp(core * 0.35 + gleam * core * 0.6, 0.0, 1.0));
  return vec4(c * light, clamp(light * 0.45, 0.0, 1.0)) * tint.a;
}

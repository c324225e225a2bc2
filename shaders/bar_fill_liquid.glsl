// A bar of liquid in a dark trough: a moving surface, the trail of what was lost, marks between equal parts.
// moves by wave_amp pulse_amount
uniform float segments;
uniform float wave_amp;
uniform float pulse_amount;
uniform vec2 rect_size;      // = 120, 18
uniform float corner_px;     // = 8
uniform vec3 fill_color;     // = 0.3, 0.9, 0.6
uniform vec3 fill_color_hi;  // = 0.7, 1, 0.8
uniform vec3 trail_color;    // = 1, 0.45, 0.4
uniform vec3 flash_color;    // = 1, 1, 1
uniform float flash;
uniform float value;
uniform float trail;
vec4 shade(vec2 uv, vec4 tint) {
  const vec3 INK = vec3(0.027, 0.016, 0.059);
  const float RIM = 1.5;
  vec2 p = uv * rect_size;
  float d = box_distance(p, rect_size, corner_px);
  vec2 inner = vec2(RIM + 1.0), room = rect_size - 2.0 * inner;
  float x = (p.x - inner.x) / room.x, y = clamp((p.y - inner.y) / room.y, 0.0, 1.0);
  float wave = wave_amp * sin(y * 5.0 + time * 3.1) * smoothstep(0.0, 0.03, value) * smoothstep(1.0, 0.97, value);
  float filled = clamp((value + wave - x) * room.x + 0.5, 0.0, 1.0) * step(0.0005, value);
  float lost = clamp((trail - x) * room.x + 0.5, 0.0, 1.0) * step(0.0005, trail);

  float glow = pulse_amount * (0.5 + 0.5 * sin(time * 2.6 - x * 7.0));
  vec3 liquid = mix(fill_color, fill_color_hi, clamp(glow + exp(-abs(value - x) * room.x * 0.14) * 0.6, 0.0, 1.0));
  vec3 c = mix(vec3(0.055, 0.05, 0.11) * (0.6 + 0.7 * y), trail_color * 0.9, lost);
  c = mix(c, liquid, filled);
  float lit = max(filled, lost);
  c += lit * 0.4 * (1.0 - smoothstep(0.0, 0.45, y)) * (1.0 - c);
  c *= 1.0 - lit * 0.3 * smoothstep(0.6, 1.0, y);
  if (segments > 1.5) {
    float mark = abs(fract(x * segments + 0.5) - 0.5) / segments * room.x;
    c *= 1.0 - 0.65 * clamp(1.2 - mark, 0.0, 1.0) * step(0.5 / segments, x) * step(x, 1.0 - 0.5 / segments);
  }
  c = mix(c, flash_color, flash * 0.75 * lit);
  c = mix(c, INK, clamp(d + RIM + 1.5, 0.0, 1.0));              // the cut edge
  c = mix(c, vec3(1), 0.16 * clamp(1.0 - abs(d + 0.5), 0.0, 1.0));  // and the light on it
  return vec4(c, inside_of(d)) * tint;
}

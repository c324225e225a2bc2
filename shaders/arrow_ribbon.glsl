// The body of an effect's ribbon: u runs from its source to its head, v across. Marks flow along it: chevrons for what
// hurts (0), drops of light for what helps (1), crossed threads for what hinders (2).
#define PREMULTIPLIED
// moves by flow_speed pulse_speed
uniform vec3 ribbon_color;   // = 1, 0.4, 0.4
uniform float pattern;
uniform float flow_speed;    // = 1.2
uniform float pulse_speed;   // = 1
uniform float pulse_phase;
uniform float reveal;        // = 1
vec4 shade(vec2 uv, vec4 tint) {
  const float MARKS = 9.0, CORE = 0.86;                            // around it there is only a glow
  float across = (uv.y * 2.0 - 1.0) / CORE, side = abs(across);
  float px = max(fwidth(uv.y) * 2.0 / CORE, 1e-4);                 // one pixel, in `across`
  float edge = clamp((1.0 - side) / px, 0.0, 1.0);
  float rim = clamp(1.6 - (1.0 - side) / px, 0.0, 1.0);
  float pulse = 0.85 + 0.15 * sin(time * pulse_speed * 3.0 + pulse_phase * 6.283);
  float body = mix(0.12, 0.62, smoothstep(0.0, 1.0, uv.x)) * pulse;

  float run = uv.x * MARKS - time * flow_speed, mark = 0.0;
  if (pattern < 0.5) {
    float v = fract(run + side * 0.34);
    mark = smoothstep(0.0, 0.05, v) * smoothstep(0.16, 0.1, v) * step(side, 0.78);
  } else if (pattern < 1.5) {
    vec2 drop = vec2((fract(run * 0.8) - 0.5) * 2.0, across * 1.5);
    mark = exp(-dot(drop, drop) * 5.0) + 0.3 * exp(-sq(across * 6.0));
  } else {
    float thread = min(abs(sin(run * 2.2) * 0.62 - across), abs(sin(run * 2.2 + PI) * 0.62 - across));
    mark = smoothstep(0.17, 0.06, thread) * 0.8;
  }
  float fade = smoothstep(0.02, 0.25, uv.x);
  vec3 light = mix(ribbon_color, vec3(1), 0.5);
  vec3 c = ribbon_color * body;
  c += light * rim * 0.8 * fade + mix(ribbon_color, vec3(1), 0.8) * mark * 0.85 * fade;
  float a = clamp(body + rim * 0.6 * fade + mark * 0.6 * fade, 0.0, 1.0);
  float around = clamp((1.0 / CORE - side) / (1.0 / CORE - 1.0), 0.0, 1.0);
  vec3 glow = ribbon_color * sq(around) * 0.35 * fade * pulse * (1.0 - edge);
  float front = reveal >= 1.0 ? 1.0 : smoothstep(0.0, 0.03, reveal - uv.x);
  c += ribbon_color * exp(-max(reveal - uv.x, 0.0) * 22.0) * (reveal < 1.0 ? 0.8 : 0.0);
  return (vec4(c, a) * edge + vec4(glow, 0.0)) * front * tint.a;
}

// The table of the board: night blue under one lamp, a pool of light in each lane's color, engraved waves that drift.
// slow 12
// moves by speed
// solid 16
uniform float corner_px;
uniform float speed;
uniform vec2 rect_size;      // = 1600, 640
uniform vec2 lane_edges;     // = 2, 2
uniform vec4 lane_tint_0, lane_tint_1, lane_tint_2;
uniform float lane_strength;

// Above 1 on a table much taller than its cells, so that the light stays near the cells in the middle.
float tallness() { return max(1.0, rect_size.y / (0.62 * rect_size.x)); }

// Light of a lane between two edges.
vec3 lane(vec2 uv, float from, float to, vec4 tint) {
  if (to <= from) return vec3(0);
  vec2 p = vec2((uv.x - (from + to) * 0.5) / ((to - from) * 0.62), (uv.y - 0.5) * 1.5 * tallness());
  return tint.rgb * sq(max(0.0, 1.0 - dot(p, p)));
}
vec4 shade(vec2 uv, vec4 tint) {
  vec2 p = uv * rect_size, middle = (uv - 0.5) / vec2(0.62, 0.8 / tallness());
  float d = dot(middle, middle);
  vec3 c = mix(vec3(0.106, 0.137, 0.275), vec3(0.063, 0.078, 0.173), smoothstep(0.0, 0.55, d));
  c = mix(c, vec3(0.035, 0.043, 0.102), smoothstep(0.4, 1.1, d));
  float first = min(lane_edges.x, 1.0), second = min(lane_edges.y, 1.0);
  vec3 light = lane(uv, 0.0, first, lane_tint_0) + lane(uv, first, second, lane_tint_1);
  light += lane(uv, second, 1.0, lane_tint_2);
  c += light * lane_strength * 1.25;

  float drift = time * speed;
  float wave = p.y + 9.0 * sin(p.x * 0.011 + drift * 2.0) * cos(p.x * 0.0031 - drift);
  wave += 5.0 * sin(p.y * 0.013 + p.x * 0.005);
  const float STEP = 15.0;
  float line = clamp(1.2 - abs(fract(wave / STEP) - 0.5) * STEP, 0.0, 1.0);
  c += vec3(0.62, 0.7, 1.0) * line * (0.07 + 0.05 * sin(p.x * 0.004 + drift * 3.0));

  float edge = box_distance(p, rect_size, corner_px);
  c = mix(c, vec3(0.02, 0.024, 0.059), 0.8 * sq(clamp(1.0 + edge / 90.0, 0.0, 1.0)));
  return vec4(c, inside_of(edge)) * tint;
}

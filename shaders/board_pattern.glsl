// A repeating pattern in colour_a on colour_b: 1 grid, 2 dots, 3 stripes, 4 hexagons, 5 checker, 6 waves, 7 halftone.
uniform int pattern;  // fixed
uniform vec4 colour_a, colour_b;
uniform float opacity;    // = 1
uniform float cell_px;    // = 40
uniform float corner_px;
uniform vec2 rect_size;   // = 100, 100
const float LINE = 1.25;  // pixels

float line_at(float distance_px) { return clamp(LINE * 0.5 + 0.5 - abs(distance_px), 0.0, 1.0); }
float to_line(float x) { return (fract(x / cell_px + 0.5) - 0.5) * cell_px; }  // distance to the nearest multiple
float hexagons(vec2 p) {
  const vec2 STEP = vec2(1.0, 1.7320508);
  vec2 q = p / cell_px, a = mod(q, STEP) - STEP * 0.5, b = mod(q + STEP * 0.5, STEP) - STEP * 0.5;
  vec2 near = abs(dot(a, a) < dot(b, b) ? a : b);
  return line_at((0.5 - max(near.x, dot(near, STEP * 0.5))) * cell_px);
}
float figure(vec2 p) {
  if (pattern == 1) return max(line_at(to_line(p.x)), line_at(to_line(p.y)));
  if (pattern == 2) return inside_of(length(vec2(to_line(p.x), to_line(p.y))) - cell_px * 0.09);
  if (pattern == 3) return inside_of(abs(to_line((p.x + p.y) * 0.70711)) - cell_px * 0.045);
  if (pattern == 4) return hexagons(p);
  if (pattern == 5) {
    vec2 edge = clamp(vec2(to_line(p.x), to_line(p.y)) + 0.5, 0.0, 1.0), cell = mod(floor(p / cell_px + 0.5), 2.0);
    return abs(abs(edge.x - cell.x) - abs(edge.y - cell.y));
  }
  if (pattern == 6) return line_at(to_line(p.y + sin(p.x / cell_px * 2.6) * cell_px * 0.22) * 0.9);
  if (pattern == 7) {
    vec2 turned = vec2(p.x + p.y, p.x - p.y) * 0.70711;
    float size = cell_px * mix(0.06, 0.34, clamp(p.y / rect_size.y, 0.0, 1.0));
    return inside_of(length(vec2(to_line(turned.x), to_line(turned.y))) - size);
  }
  return 0.0;
}
vec4 shade(vec2 uv, vec4 tint) {
  vec2 p = uv * rect_size;
  float drawn = figure(p) * colour_a.a;
  vec4 c = mix(colour_b, vec4(colour_a.rgb, max(colour_a.a, colour_b.a)), drawn);
  c = colour_b.a > 0.0 ? c : vec4(colour_a.rgb, drawn);
  return vec4(c.rgb, c.a * opacity * inside_of(box_distance(p, rect_size, corner_px))) * tint;
}

// The code in front of every shader of this folder. A shader is one function,
//
//   vec4 shade(vec2 uv, vec4 tint)
//
// that returns the color (straight alpha) at a point of the control's drawing: uv runs from 0 to 1 over a rectangle or
// picture, tint is the color it was drawn in times the tints of all ancestors. It may use everything below; `time` and
// `screen`, the picture drawn so far, cost something only where they are used.
// Parameters are uniforms with their default in a comment:  uniform float strength;  // = 0.5
// "uniform int kind;  // fixed" compiles a program for each value, without the code of the other values.
// "#define PREMULTIPLIED" says that the result is premultiplied, "#define ADDS" that it is light and covers nothing.
// "// slow 12" says that 12 pictures a second are enough where software draws, "// moves by speed" that the picture
// stands still while the parameter `speed` is 0, "// solid 16" that it hides all below, except for an edge of that
// width.
in vec2 uv;
in vec4 paint;
uniform sampler2D picture;
uniform sampler2D screen;
uniform float time;
uniform vec2 pixels;  // size of the target
out vec4 result;

const float PI = 3.14159265;

float sq(float x) { return x * x; }
float hash(vec2 p) {
  p = fract(p * vec2(0.1031, 0.1030));
  p += dot(p, p.yx + 33.33);
  return fract((p.x + p.y) * p.x);
}
float noise(vec2 p) {
  vec2 cell = floor(p), at = fract(p);
  at = at * at * (3.0 - 2.0 * at);
  float above = mix(hash(cell), hash(cell + vec2(1, 0)), at.x);
  return mix(above, mix(hash(cell + vec2(0, 1)), hash(cell + vec2(1, 1)), at.x), at.y);
}

// The picture's color with straight alpha; transparent outside of it.
vec4 straight(vec4 c) { return c.a > 0.0 ? vec4(c.rgb / c.a, c.a) : vec4(0); }
vec4 picture_at(vec2 at) {
  vec2 inside = step(vec2(0), at) * step(at, vec2(1));
  return straight(texture(picture, at)) * vec4(1, 1, 1, inside.x * inside.y);
}
vec4 screen_at(vec2 at) { return texelFetch(screen, ivec2(clamp(at, 0.0, 0.9999) * pixels), 0); }
vec2 screen_uv() { return gl_FragCoord.xy / pixels; }

// Distance in pixels to the edge of a box with round corners, less than 0 inside.
float box_distance(vec2 at, vec2 size, float corner) {
  corner = min(corner, min(size.x, size.y) * 0.5);
  vec2 out_by = abs(at - size * 0.5) - size * 0.5 + corner;
  return length(max(out_by, 0.0)) + min(max(out_by.x, out_by.y), 0.0) - corner;
}
float inside_of(float distance_px) { return clamp(0.5 - distance_px, 0.0, 1.0); }

// A polygon that clips the effect: `poly` in shares of the control; `poly_sign` is 1 when it turns like a card's
// outline.
uniform bool use_mask;
uniform int poly_count;
uniform vec2 poly[12];
uniform float poly_sign;  // = 1
uniform vec2 mask_px;     // = 100, 100
// Distance in pixels to its edge, less than 0 inside.
float mask_distance(vec2 at) {
  if (!use_mask) return -1e4;
  vec2 p = at * mask_px;
  float nearest = 1e9, side = 1.0;
  for (int i = 0, last = poly_count - 1; i < poly_count; last = i, ++i) {
    vec2 a = poly[i] * mask_px, b = poly[last] * mask_px, edge = b - a, from = p - a;
    vec2 away = from - edge * clamp(dot(from, edge) / max(dot(edge, edge), 1e-6), 0.0, 1.0);
    nearest = min(nearest, dot(away, away));
    bvec3 crossing = bvec3(p.y >= a.y, p.y < b.y, edge.x * from.y > edge.y * from.x);
    if (all(crossing) || all(not(crossing))) side = -side;
  }
  return side * sqrt(nearest);
}
float mask(vec2 at) { return inside_of(mask_distance(at)); }

#include SHADER

void main() {
  vec4 c = shade(uv, straight(paint));
#ifndef PREMULTIPLIED
  c = vec4(clamp(c.rgb, 0.0, 1.0) * c.a, c.a);
#endif
#ifdef ADDS
  c.a = 0.0;
#endif
#ifdef CUT
  c *= cut_cover();
#endif
  result = c;
}

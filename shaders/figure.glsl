// A part of a card's art on its own: in its colors or in five inks by brightness, fading out toward its edges.
uniform float inked;     // share of the inks
uniform vec3 ink_0;
uniform vec3 ink_1;      // = 0.25, 0.25, 0.25
uniform vec3 ink_2;      // = 0.5, 0.5, 0.5
uniform vec3 ink_3;      // = 0.75, 0.75, 0.75
uniform vec3 ink_4;      // = 1, 1, 1
uniform float fade_left;
uniform float fade_right;
uniform float fade_top;
uniform float fade_bottom;
uniform float foot;       // share that is cut off at the bottom, below the fade
uniform float glow_from;  // above 0: draws only what is brighter, as light
uniform vec2 glow_at;     // within an ellipse around this point
uniform vec2 glow_size;   // = 1, 1

float edge(float from, float width) { return width > 0.0 ? smoothstep(0.0, width, from) : 1.0; }

vec4 shade(vec2 uv, vec4 tint) {
  vec4 c = picture_at(uv);
  float light = dot(c.rgb, vec3(0.299, 0.587, 0.114)), step = light * 4.0;
  vec3 ink = mix(ink_0, ink_1, clamp(step, 0.0, 1.0));
  ink = mix(ink, ink_2, clamp(step - 1.0, 0.0, 1.0));
  ink = mix(ink, ink_3, clamp(step - 2.0, 0.0, 1.0));
  ink = mix(ink, ink_4, clamp(step - 3.0, 0.0, 1.0));
  c.rgb = mix(c.rgb, ink, inked);
  c.a *= edge(uv.x, fade_left) * edge(1.0 - uv.x, fade_right) * edge(uv.y, fade_top) * edge(1.0 - uv.y - foot, fade_bottom);
  if (glow_from > 0.0)
    c.a *= smoothstep(glow_from, min(glow_from + 0.1, 1.0), light) *
           smoothstep(1.0, 0.7, length((uv - glow_at) / glow_size));
  return c * tint;
}

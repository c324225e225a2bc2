// A soft light that breathes.
// slow 12
// moves by flicker
#define ADDS
uniform vec4 light;      // = 1, 1, 1, 1
uniform float strength;  // = 0.5
uniform float flicker;
uniform float phase;
vec4 shade(vec2 uv, vec4 tint) {
  float far = length(uv - 0.5) * 2.0, breath = 1.0 + flicker * sin(time * 2.0944 + phase);
  return vec4(light.rgb * strength * breath * pow(max(1.0 - far, 0.0), 1.6), 1.0) * tint;
}

// Darkness that comes in from the edges.
uniform float strength;  // = 0.5
uniform float inner;     // = 0.45
vec4 shade(vec2 uv, vec4 tint) {
  float d = length((uv - 0.5) * vec2(1.9, 1.75));
  return vec4(0.01, 0.008, 0.03, strength * smoothstep(inner, 1.25, d) * tint.a);
}

// A card that leans toward the pointer, with colors of foil and a glare where the light falls.
uniform float margin;         // = 0.08
uniform float aspect;         // = 0.68
uniform float max_angle_deg;  // = 11
uniform float foil_strength;
uniform float glare;          // = 0.28
uniform vec2 mouse_offset;
vec4 shade(vec2 uv, vec4 tint) {
  const float EYE = 3.4;  // distance of the eye, in card heights
  vec2 lean = mouse_offset * radians(max_angle_deg);
  // From the picture plane through the eye onto the turned card.
  vec2 screen_point = (uv - 0.5) * (1.0 + 2.0 * margin) * vec2(aspect, 1.0);
  vec3 across = vec3(cos(lean.x), 0.0, sin(lean.x)), down = vec3(0.0, cos(lean.y), sin(lean.y));
  vec3 normal = normalize(cross(across, down)), ray = vec3(screen_point, EYE);
  vec3 hit = ray * (normal.z * EYE / dot(normal, ray)) - vec3(0, 0, EYE);
  vec2 card = vec2(dot(hit, across) / aspect, dot(hit, normalize(down - across * dot(down, across)))) + 0.5;
  vec4 c = picture_at(card);
  vec2 soft = fwidth(card);
  vec2 edge = clamp(min(card, 1.0 - card) / soft + 0.5, 0.0, 1.0);

  float wave = card.x * 2.4 + card.y * 1.5 + dot(mouse_offset, vec2(0.9, 0.7));
  vec3 foil = 0.5 + 0.5 * cos(2.0 * PI * (wave + vec3(0.0, 0.33, 0.67)));
  float bands = pow(0.5 + 0.5 * sin(wave * 9.0), 3.0);
  float light = dot(c.rgb, vec3(0.3, 0.59, 0.11));
  c.rgb += foil * foil_strength * (0.25 + bands) * (0.15 + light) * (0.4 + 0.6 * length(mouse_offset));
  c.rgb += glare * exp(-dot(card - 0.5 - mouse_offset * 0.42, card - 0.5 - mouse_offset * 0.42) * 7.0);
  c.rgb *= 1.0 + dot(mouse_offset, vec2(-0.55, -0.835)) * 0.07;  // the lamp is up and to the left
  return vec4(c.rgb, c.a * edge.x * edge.y) * tint;
}

// Art beaten out of metal: what is bright stands out, and the lamp at the upper left shapes it.
uniform vec4 metal;          // = 0.91, 0.72, 0.29, 1
uniform float amount;        // = 0.85
uniform float relief;        // = 1.2
uniform float softness;      // = 0.35
uniform float rim;           // = 0.35
float height(vec2 at) { return dot(picture_at(clamp(at, 0.0, 1.0)).rgb, vec3(0.3, 0.59, 0.11)); }
vec4 shade(vec2 uv, vec4 tint) {
  vec4 c = picture_at(uv);
  vec2 reach = mix(1.0, 3.0, softness) / vec2(textureSize(picture, 0));
  vec2 slope = vec2(height(uv + vec2(reach.x, 0)) - height(uv - vec2(reach.x, 0)), height(uv + vec2(0, reach.y)) - height(uv - vec2(0, reach.y)));
  vec3 normal = normalize(vec3(-slope * relief * 2.2, 1.0));
  float facing = dot(normal, normalize(vec3(-0.55, -0.835, 0.9)));
  float light = height(uv), shine = pow(max(facing, 0.0), 14.0);
  float tone = clamp(0.06 + 0.74 * smoothstep(0.02, 0.95, light) + 0.95 * (facing - 0.66), 0.0, 1.0);
  vec3 gold = tone < 0.55 ? mix(metal.rgb * vec3(0.16, 0.11, 0.1), metal.rgb, tone / 0.55) : mix(metal.rgb, vec3(1.0, 0.95, 0.8), (tone - 0.55) / 0.45);
  gold += vec3(1.0, 0.93, 0.76) * shine * 0.3 * light;
  gold += rim * metal.rgb * pow(1.0 - normal.z, 1.5);
  return vec4(mix(c.rgb, gold, amount), c.a) * tint;
}

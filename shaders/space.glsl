// What every shader for things in space stands behind, in both of its programs. It says "#include space" and then
// has, beside all of common.glsl,
//   place, normal   of what is drawn, in the world; the normal's length is not 1
//   to_eye()        the way from there to the camera, of length 1
//   lit(...)        a colour under the world's lights
//   item_*          what its Surface3D says
// It may move what it draws: after "#define MOVES" stands, between "#ifdef VERTEX" and "#endif",
//   void move(inout vec3 at, inout vec3 facing)
// with a corner's place and normal in the shape's own space; it may write `uv` and `paint`, its colour, too. `in_weight` is its Corner's weight.
layout(std140) uniform World {
  mat4 to_picture;
  vec4 eye, eye_right, eye_up;
  vec4 ambient;  // a: 1 when bright colours fade into white
  vec4 sun_from[3], sun_color[3];                      // a: how it glitters
  vec4 lamp_place[2], lamp_color[2];                   // a: its range; its fall-off
  vec4 lamp_shine;                                     // of both
  vec4 room_lamp_from, room_lamp, room_horizon;        // a of the lamp: light along edges
};

#ifdef VERTEX
layout(location = 0) in vec3 in_place;
layout(location = 1) in vec3 in_normal;
layout(location = 2) in vec2 in_uv;
layout(location = 3) in vec4 in_color;
layout(location = 4) in float in_weight;
uniform mat4 item_to_world;
uniform mat3 item_normals;
uniform vec4 item_tint;
uniform float time;
out vec3 place, normal;
out vec2 uv;
out vec4 paint;

#else
in vec3 place, normal;
uniform vec4 item_color;     // with the light it gives in item_glow
uniform vec3 item_glow;
uniform vec2 item_metal;     // metallic, roughness
uniform bool item_pictured;  // it has a picture

vec3 to_eye() { return normalize(eye.xyz - place); }
vec3 facing() { return normalize(gl_FrontFacing ? normal : -normal); }

// What is seen in a mirror that shows this direction.
vec3 room(vec3 way) {
  float height = way.y + 0.06;
  return room_lamp.rgb * smoothstep(0.7, 0.97, dot(way, room_lamp_from.xyz)) +
         room_horizon.rgb * exp(-25.0 * height * height);
}

// Under all lights. Metal mirrors the room in its own colour, all else a little of it in white.
vec3 lit(vec3 base, float metallic, float roughness) {
  vec3 n = facing(), e = to_eye(), light = ambient.rgb, glitter = vec3(0);
  float gloss = exp2(9.0 * (1.0 - roughness));
  for (int i = 0; i < 3; ++i) {
    vec3 from = sun_from[i].xyz;
    float share = max(dot(n, from), 0.0);
    light += sun_color[i].rgb * share;
    glitter += sun_color[i].rgb * (sun_color[i].a * step(0.001, share) * pow(max(dot(n, normalize(from + e)), 0.0), gloss));
  }
  for (int i = 0; i < 2; ++i) {
    vec3 way = lamp_place[i].xyz - place;
    float far = length(way);
    vec3 from = way / max(far, 0.001);
    vec3 here = lamp_color[i].rgb * pow(max(1.0 - far / lamp_place[i].a, 0.0), lamp_color[i].a);
    float share = max(dot(n, from), 0.0);
    light += here * share;
    glitter += here * (lamp_shine[i] * step(0.001, share) * pow(max(dot(n, normalize(from + e)), 0.0), gloss));
  }
  float edge = 1.0 - max(dot(n, e), 0.0);
  vec3 seen = room(reflect(-e, n)) + room_lamp.a * edge * edge * edge;
  return base * light + mix(vec3(0.06), base, metallic) * (1.0 - roughness) * (1.667 * seen + 2.0 * glitter);
}

// The end of each lit program: light that is brighter than white fades into it.
vec3 finished(vec3 c) {
  const float KEPT = 0.7;
  vec3 over = max(c - KEPT, 0.0) / (1.0 - KEPT);
  return mix(c, min(c, KEPT) + (1.0 - KEPT) * (1.0 - exp(-over)), ambient.a);
}
#endif

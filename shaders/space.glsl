// For shaders of 3D items, in the vertex and the fragment program. After "#include space" a shader has, beside all of
// common.glsl,
//   place, normal   of the point that is drawn, in the world; the normal's length is not 1
//   to_eye()        the direction from there to the camera, of length 1
//   lit(...)        a color under the world's lights; finished(...) ends each lit program
//   item_*          the values of the item's Surface3D
// A shader may also move the shape's corners. It then writes "#define MOVES" and, between "#ifdef VERTEX" and "#endif",
//   void move(inout vec3 at, inout vec3 facing)
// which gets a corner's place and normal in the shape's own space. It may also change `uv` and `paint`, the corner's
// color; `in_weight` is the corner's weight.
layout(std140) uniform World {
  mat4 to_picture;
  vec4 eye, eye_right, eye_up;
  vec4 ambient;                                  // a: 1 when bright colors fade into white
  vec4 sun_from[3], sun_color[3];                // a: brightness of its highlights
  vec4 lamp_place[2], lamp_color[2];             // a: its range; its fall-off
  vec4 lamp_shine;                               // of both
  vec4 room_lamp_from, room_lamp, room_horizon;  // a of the lamp: light along edges
  ivec4 lights;                                  // suns and lamps that shine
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
uniform vec4 item_color;     // its own light is in item_glow
uniform vec3 item_glow;
uniform vec2 item_metal;     // metallic, roughness
uniform bool item_pictured;  // it has a picture

vec3 to_eye() { return normalize(eye.xyz - place); }
vec3 facing() { return normalize(gl_FrontFacing ? normal : -normal); }

// About pow(x, power) for x from 0 to 1, but much cheaper where software draws.
float lobe(float x, float power) {
  float t = max(1.0 - 0.25 * power * (1.0 - x), 0.0);
  return t * t * t * t;
}

// What a mirror reflects from this direction.
vec3 room(vec3 way) {
  float height = way.y + 0.06;
  return room_lamp.rgb * smoothstep(0.7, 0.97, dot(way, room_lamp_from.xyz)) +
         room_horizon.rgb * lobe(1.0 - height * height, 25.0);
}

// A color under all lights. Metal reflects the room in its own color, everything else a little of it in white.
vec3 lit(vec3 base, float metallic, float roughness) {
  vec3 n = facing(), e = to_eye(), mirrored = reflect(-e, n), light = ambient.rgb, glitter = vec3(0);
  float gloss = 120.0 * (1.0 - roughness) * (1.0 - roughness) + 2.0;
  for (int i = 0; i < lights.x; ++i) {
    vec3 from = sun_from[i].xyz;
    light += sun_color[i].rgb * max(dot(n, from), 0.0);
    glitter += sun_color[i].rgb * (sun_color[i].a * lobe(dot(mirrored, from), gloss));
  }
  for (int i = 0; i < lights.y; ++i) {
    vec3 way = lamp_place[i].xyz - place;
    float far = length(way);
    vec3 from = way / max(far, 0.001);
    vec3 here = lamp_color[i].rgb * pow(max(1.0 - far / lamp_place[i].a, 0.0), lamp_color[i].a);
    light += here * max(dot(n, from), 0.0);
    glitter += here * (lamp_shine[i] * lobe(dot(mirrored, from), gloss));
  }
  float edge = 1.0 - max(dot(n, e), 0.0);
  vec3 seen = room(mirrored) + room_lamp.a * edge * edge * edge;
  return base * light + mix(vec3(0.06), base, metallic) * (1.0 - roughness) * (1.667 * seen + glitter);
}

// The end of each lit program: colors brighter than white fade into it, but keep some of their hue.
vec3 finished(vec3 c) {
  const float KEPT = 0.75, HUE = 0.3;
  vec3 over = max(c - KEPT, 0.0) / (1.0 - KEPT);
  vec3 held = min(c, KEPT) + (1.0 - KEPT) * over / (1.0 + over);
  float most = max(max(c.r, c.g), c.b), most_held = max(max(held.r, held.g), held.b);
  return mix(c, mix(held, c * (most_held / max(most, 0.001)), HUE), ambient.a);
}
#endif

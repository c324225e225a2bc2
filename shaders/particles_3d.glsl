// All particles of an emitter. A corner's weight is the number of its particle, whose age decides where it is.
#include space
#define MOVES
uniform float now, stopped_at, seed;  // seconds since the start; stopped_at below 0: still emitting
uniform int amount;
uniform bool one_shot, boxes;
uniform float lifetime, release;                  // release: seconds over which the particles start
uniform vec3 start;                               // outer and inner radius, height; the inner one below 0: a ball
uniform vec4 way;                                 // direction, half angle
uniform vec3 gravity;
uniform vec2 speed, size, spin;                   // least, most
uniform vec3 box;

#ifdef VERTEX
float luck(float number, float round, float kind) {
  vec3 p = fract(vec3(number + seed, round, kind) * vec3(0.1031, 0.1130, 0.0973) + 0.137);
  p += dot(p, p.yzx + 33.33);
  return fract((p.x + p.y) * p.z);
}
// A direction within the half angle around `middle`, spread evenly over the sphere.
vec3 around(vec3 middle, float angle, float a, float b) {
  float along = 1.0 - a * (1.0 - cos(angle)), out_by = sqrt(max(1.0 - along * along, 0.0)), turn = b * 6.2831853;
  vec3 side = normalize(abs(middle.y) < 0.9 ? cross(middle, vec3(0, 1, 0)) : cross(middle, vec3(1, 0, 0)));
  return middle * along + (side * cos(turn) + cross(middle, side) * sin(turn)) * out_by;
}
void move(inout vec3 at, inout vec3 facing) {
  float number = in_weight, moment = release * number / float(amount);
  float round = one_shot ? 0.0 : floor((now - moment) / lifetime);
  if (stopped_at >= 0.0 && !one_shot && moment + round * lifetime > stopped_at) round -= 1.0;
  float age = now - moment - round * lifetime, share = age / lifetime;
  bool alive = round >= 0.0 && share >= 0.0 && share < 1.0 && !(one_shot && stopped_at >= 0.0 && moment > stopped_at);

  float turn = luck(number, round, 1.0) * 6.2831853, far = luck(number, round, 2.0);
  vec3 from = start.y < 0.0
      ? around(vec3(0, 1, 0), 3.1415927, luck(number, round, 3.0), turn / 6.2831853) * start.x * pow(far, 0.3333)
      : vec3(sin(turn), 0, cos(turn)) * sqrt(mix(start.y * start.y, start.x * start.x, far)) +
            vec3(0, (luck(number, round, 3.0) - 0.5) * start.z, 0);
  vec3 flight = around(way.xyz, way.w, luck(number, round, 4.0), luck(number, round, 5.0)) *
                mix(speed.x, speed.y, luck(number, round, 6.0));
  vec3 middle = from + flight * age + gravity * (age * age * 0.5);
  float large = alive ? mix(size.x, size.y, luck(number, round, 7.0)) : 0.0;
  paint = item_tint;
  if (!boxes) {
    float fade = smoothstep(0.0, 0.12, share) * (1.0 - smoothstep(0.55, 1.0, share));
    mat3 back = inverse(mat3(item_to_world));
    at = middle + back * (eye_right.xyz * at.x + eye_up.xyz * at.y) * large;
    paint.a *= fade;
    return;
  }
  float spun = mix(spin.x, spin.y, luck(number, round, 8.0)) * age;
  vec3 axis = around(vec3(0, 1, 0), 3.1415927, luck(number, round, 9.0), luck(number, round, 10.0));
  float c = cos(spun), s = sin(spun);
  vec3 corner = at * box;
  corner = corner * c + cross(axis, corner) * s + axis * dot(axis, corner) * (1.0 - c);
  facing = facing * c + cross(axis, facing) * s + axis * dot(axis, facing) * (1.0 - c);
  at = middle + corner * large * (1.0 - smoothstep(0.8, 1.0, share));
}
#else
vec4 shade(vec2 uv, vec4 tint) {
  if (boxes) return vec4(finished(lit(item_color.rgb * tint.rgb, item_metal.x, item_metal.y) + item_glow), tint.a);
  float far = length(uv - 0.5) * 2.0;  // 1, 0.55 at 0.4, 0 at the edge
  float soft = far < 0.4 ? mix(1.0, 0.55, far / 0.4) : mix(0.55, 0.0, min((far - 0.4) / 0.6, 1.0));
  return vec4(tint.rgb, tint.a * soft);
}
#endif

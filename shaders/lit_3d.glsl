// The shader of a Surface3D without one of its own: its material under the lights of the world.
#include space

#ifndef VERTEX
vec4 shade(vec2 uv, vec4 tint) {
  vec4 base = item_color * tint;
  if (item_pictured) base *= picture_at(uv);
  return vec4(finished(lit(base.rgb, item_metal.x, item_metal.y) + item_glow), base.a);
}
#endif

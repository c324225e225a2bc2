// The top of the table: one tile of hewn slate, again and again.
vec4 shade(vec2 uv, vec4 tint) {
  return vec4(textureGrad(picture, fract(uv), dFdx(uv), dFdy(uv)).rgb, 1.0) * tint;
}

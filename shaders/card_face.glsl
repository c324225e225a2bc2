// A card's composed face in the light: a glare that follows the lamp, the finish of its frame, a flash, a dissolve, and a
// cut at a height of the view with a pale band of light riding on it. What the player does not own is drawn in two inks.
#define PREMULTIPLIED
uniform int effect;         // 1 holo, 2 foil, 3 prism, 4 glitter, 5 fire, 6 frost, 7 stars, 8 gold, 9 sun pillar
uniform float strength;     // = 1
uniform vec4 effect_tint;   // = 1, 1, 1, 1
uniform vec2 light;         // = 0.5, 0.5
uniform vec2 lean;
uniform float glare;
uniform vec4 flash;
uniform vec4 dull;
uniform float dissolve;
uniform vec4 burn;          // = 1, 0.6, 0.2, 1
uniform float edge;         // = 2
uniform float feather;      // = 0.02
uniform float shine;
uniform float inked;        // how far down the inks reach: a card that is won takes its colors from below
uniform float frame_inked;  // = 1
uniform float ink_light;    // 1: for large cards, whose dark parts would be lost
uniform vec3 ink_tint;      // = 1, 1, 1
uniform vec4 view_y;
uniform vec4 view_w;        // = 1, 0, 0, 0

const vec2 UNITS = vec2(100.0, 146.4);

// How far inside the outline a place of the card is, in units
float depth_in(vec2 unit) {
  vec2 near = min(unit, UNITS - unit) - vec2(4.2, 22.14);
  return min(near.x, dot(near, vec2(0.3647, 0.9311)));
}
vec3 rainbow(float at) { return 0.5 + 0.5 * cos(2.0 * PI * (at + vec3(0.0, 0.33, 0.67))); }
float sparks(vec2 at, float density, float turn) {
  vec2 cell = floor(at), inside = fract(at) - 0.5;
  float chance = hash(cell), phase = hash(cell + 7.3);
  vec2 place = vec2(hash(cell + 1.7), hash(cell + 3.1)) * 0.6 - 0.3;
  float lit = pow(0.5 + 0.5 * sin(2.0 * PI * (phase + turn * (0.6 + phase))), 6.0);
  return step(1.0 - density, chance) * lit * exp(-dot(inside - place, inside - place) * 70.0);
}

// The facets of cut stones, some of which reflect the lamp
float facet(vec2 at, float turn) {
  vec2 cell = floor(vec2(at.x + at.y, at.x - at.y));
  return pow(0.5 + 0.5 * sin(2.0 * PI * (hash(cell) + turn)), 4.0);
}

// Gems and texts stay as they are.
float gem_distance(vec2 unit) {
  vec2 corner = unit - vec2(unit.x < 50.0 ? 4.2 : 95.8, unit.y < 73.2 ? 22.14 : 124.26);
  return unit.x > 50.0 && unit.y < 73.2 ? 50.0 : length(corner);
}
float spared(vec2 unit, float metal) {
  return smoothstep(10.0, 12.5, gem_distance(unit)) * mix(1.0, mix(0.35, 1.0, metal), smoothstep(80.0, 86.0, unit.y));
}
// The light that a finish throws back. It depends on the way the card leans, not on the time.
vec3 finish(vec2 card, float metal) {
  float turn = dot(lean, vec2(2.6, 1.9)) + dot(light - 0.5, vec2(0.5, 0.35));
  float slant = card.x * 0.9 + card.y * 1.3 + turn;
  float band = pow(0.5 + 0.5 * sin(slant * 6.0), 3.0);
  float art = 0.32;
  vec3 c = vec3(0);
  if (effect == 1) c = rainbow(slant * 1.2) * (0.25 + 0.75 * band) * mix(art, 0.8, metal);
  else if (effect == 2) c = mix(vec3(1), rainbow(slant * 0.7), 0.35) * pow(0.5 + 0.5 * sin(slant * 13.0), 4.0) * mix(0.42, 0.8, metal);
  else if (effect == 3) c = rainbow(floor((slant + abs(fract(card.x * 3.0 - card.y * 2.0) - 0.5)) * 7.0) / 7.0) * mix(0.22, 0.75, metal);
  else if (effect == 4) c = vec3(sparks(card * vec2(24.0, 35.0), 0.6, turn) * 1.5 + 0.26 * facet(card * vec2(11.0, 16.1), turn) * mix(1.0, 0.6, metal) + 0.25 * band * metal) * 1.1;
  else if (effect == 5) c = vec3(1.0, 0.75, 0.5) * noise(vec2(card.x * 16.0, card.y * 7.0 + turn * 3.0)) * mix(0.1, 0.9, metal);
  else if (effect == 6) c = vec3(0.9, 0.97, 1.0) * (pow(noise(card * 30.0 + turn), 3.0) + 0.3 * band) * mix(0.2, 0.9, metal);
  else if (effect == 7) c = vec3(sparks(card * vec2(16.0, 24.0), 0.45, turn) * 1.4 + 0.2 * band * metal);
  else if (effect == 8) c = vec3(1.0, 0.92, 0.7) * band * mix(0.3, 0.8, metal);
  else if (effect == 9) c = vec3(exp(-sq((card.x - 0.5 - turn * 0.5) * 5.0)) * mix(0.5, 0.8, metal));
  return c * effect_tint.rgb * strength;
}

vec3 ink(vec3 c) {
  float step = dot(c, vec3(0.3, 0.55, 0.15)) * 4.0;
  vec3 dark = mix(vec3(0.102, 0.09, 0.2), vec3(0.122, 0.11, 0.239), ink_light);
  vec3 middle = mix(vec3(0.188, 0.18, 0.361), vec3(0.231, 0.22, 0.42), ink_light);
  vec3 light = mix(vec3(0.278, 0.278, 0.502), vec3(0.349, 0.349, 0.58), ink_light);
  vec3 bright = mix(vec3(0.58, 0.588, 0.8), vec3(0.62, 0.639, 0.851), ink_light);
  vec3 tone = mix(vec3(0.031, 0.024, 0.071), dark, clamp(step, 0.0, 1.0));
  tone = mix(tone, middle, clamp(step - 1.0, 0.0, 1.0));
  tone = mix(tone, light, clamp(step - 2.0, 0.0, 1.0));
  return mix(tone, bright, clamp(step - 3.0, 0.0, 1.0));
}

vec4 shade(vec2 uv, vec4 tint) {
  vec4 p = texture(picture, uv);
  vec2 card = uv * 1.28 - 0.14;
  float inside = depth_in(card * UNITS), body = clamp(inside * 2.0, 0.0, 1.0);
  float metal = 1.0 - smoothstep(3.2, 5.0, inside);
  vec3 rgb = p.rgb * tint.rgb;
  float a = p.a;

  if (inked > 0.0) {
    float below = inked < 1.0 ? card.y - inked : -1.0;
    rgb = mix(rgb, ink(straight(p).rgb) * ink_tint * a, (1.0 - smoothstep(-0.01, 0.01, below)) * mix(1.0, frame_inked, metal));
    if (inked < 1.0) rgb += vec3(1.0, 0.8, 0.4) * exp(-sq(below * 22.0)) * a;
  }
  if (effect > 0) rgb += finish(card, metal) * body * spared(card * UNITS, metal) * (1.0 - rgb * 0.7);
  if (glare > 0.0) {
    vec2 from = (card - light) * vec2(1.0, 1.464);
    rgb += glare * (0.2 * exp(-dot(from, from) * 5.0) + 0.1 * metal * exp(-dot(from, from) * 1.6)) * body;
  }
  rgb = mix(rgb, dull.rgb * a, dull.a);
  rgb = mix(rgb, flash.rgb * a, flash.a);

  if (dissolve > 0.0) {
    float grain = noise(card * vec2(9.0, 13.0)) * 0.7 + noise(card * vec2(31.0, 45.0)) * 0.3;
    float left = grain - dissolve * 1.08 + 0.04;
    float keep = smoothstep(0.0, 0.03, left), ember = (1.0 - smoothstep(0.0, 0.09, left)) * keep;
    rgb = mix(rgb, burn.rgb * 1.3 * a, ember) * keep, a *= keep;
  }

  float y = dot(view_y.rgb, vec3(1.0, uv)) / dot(view_w.rgb, vec3(1.0, uv));
  float shown = tint.a * (1.0 - smoothstep(edge - feather, edge, y));
  float on_cut = (y - (edge - feather / 2.0)) / (feather * 0.9);
  float band = exp(-on_cut * on_cut) * shine * p.a * tint.a;
  return vec4(rgb * shown + vec3(0.78, 0.92, 1.0) * band, max(a * shown, band * 0.6));
}

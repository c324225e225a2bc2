// One card picture: scenery, light, subject, foreground. Gives both layers and the flat picture.
import { mask, placed } from './icons.mjs';
import { blur, clamp, enlarge, half, mix, smooth } from './raster.mjs';
import { Noise, Rng, hash } from './rng.mjs';
import { scenery } from './scenery.mjs';
import { figure } from './figure.mjs';
import { rgb } from './palette.mjs';
import * as S from './shapes.mjs';
import * as E from './effects.mjs';

export const WIDTH = 640, HEIGHT = 936;
const FLOORS = { tavern: 'planks', bench: 'planks', deck: 'planks', harbor: 'planks', hall: 'flags', chapel: 'flags', crypt: 'flags', library: 'flags', temple: 'flags', works: 'flags', yard: 'flags', castle: 'flags' };
const NO_FLOOR = new Set(['sky', 'isles', 'clouds', 'sea', 'night']);

// Adds light (colour c, strength s) where m is set, on a picture with alpha.
function shine(px, al, m, c, s = 1, core = 0) {
  for (let i = 0; i < m.length; i++) {
    const a = clamp(m[i] * s);
    if (a < 0.004) continue;
    for (let k = 0; k < 3; k++) { const v = c[k] + (1 - c[k]) * core * a, j = i * 3 + k; px[j] = 1 - (1 - px[j]) * (1 - v * a); }
    if (al) al[i] = 1 - (1 - al[i]) * (1 - a);
  }
}

const soft = (m, w, h, r) => { const w2 = w >> 1, h2 = h >> 1; return enlarge(blur(half(m, w, h), w2, h2, r / 2), w2, h2, w, h); };

const FRONT = {
  grass: (r, w, h) => S.grass(r, w, h, h * 0.93, h * 0.15, 46),
  ferns: (r, w, h) => S.stakes(r, ['fern', 'monstera-leaf', 'curling-vines'], w, h, h * 0.95, w * 0.42, 6, [0.3, 0.7]),
  rocks: (r, w, h) => S.rocks(r, w, h * 0.97, w * 0.16, 9, [0.34, 0.66]),
  spears: (r, w, h) => S.stakes(r, ['spears', 'flying-flag', 'halberd'], w, h, h * 0.94, w * 0.44, 6, [0.2, 0.8]),
  gears: (r, w, h) => placed('big-gear', w * 0.02, h * 0.9, w * 0.5, { rot: 12 }) + placed('cog', w * 1.0, h * 0.96, w * 0.42, { rot: 30 }),
  chains: (r, w, h) => S.chains(r, w, 6, h * 0.42, [0.16, 0.84]),
  waves: (r, w, h) => S.waves(r, w, h, h * 0.87, h * 0.06, w * 0.36),
  candles: (r, w, h) => S.stakes(r, ['candles', 'candle-skull', 'candlebright'], w, h, h * 0.97, w * 0.27, 6, [0.28, 0.72]),
  bones: (r, w, h) => S.stakes(r, ['crossed-bones', 'ribcage', 'skull-crossed-bones', 'broken-skull'], w, h, h * 0.98, w * 0.25, 6, [0.3, 0.7]),
  reeds: (r, w, h) => S.stakes(r, ['reed', 'high-grass', 'reed'], w, h, h * 0.95, w * 0.4, 8, [0.26, 0.74]),
  crystals: (r, w, h) => S.stakes(r, ['crystal-growth', 'crystal-cluster'], w, h, h * 0.95, w * 0.36, 6, [0.28, 0.72]),
  ropes: (r, w, h) => `<path d="M-10 ${h * 0.3}Q${w * 0.1} ${h * 0.75} ${w * 0.05} ${h}" stroke="#fff" stroke-width="14" fill="none"/><path d="M${w + 10} ${h * 0.12}Q${w * 0.9} ${h * 0.5} ${w * 0.98} ${h}" stroke="#fff" stroke-width="17" fill="none"/>` + S.stakes(r, ['barrel', 'anchor', 'barrel'], w, h, h * 0.97, w * 0.28, 5, [0.28, 0.72]),
  webs: (r, w, h) => placed('spider-web', w * 0.02, h * 0.03, w * 0.7) + placed('cobweb', w * 0.95, h * 0.08, w * 0.5),
  none: () => '',
};

// plan: what poses.mjs makes of a line of subjects.json. Same name, same picture.
export function picture(name, plan, w = WIDTH, h = HEIGHT) {
  const rng = new Rng(name), noise = new Noise(hash(name) ^ 77), s = plan.unit ?? w / 640;
  const side = plan.side ?? rng.sign();
  const disc = plan.disc ?? 'none';
  const sun = { x: plan.sun?.[0] ?? 0.5 + side * rng.range(0.1, 0.22), y: plan.sun?.[1] ?? rng.range(0.2, 0.32), r: plan.sun?.[2] ?? rng.range(0.11, 0.17), disc };
  const ground = plan.ground ?? 0.7;
  const sc = scenery({ place: plan.place, mood: plan.mood, rng, noise, w, h, sun, lines: plan.lines ?? rng.pick(['rings', 'rays', 'flow']), ground, unit: s });
  const bg = sc.rgb, M = sc.M, n = w * h, light = M.light, accent = plan.glow ? rgb(plan.glow) : M.sky[2];

  if (!NO_FLOOR.has(plan.place)) floor(bg, sc, w, h, ground, M, FLOORS[plan.place], noise);
  // light behind the subject
  const fx = plan.fx ?? [], at = plan.sightline ?? [0.5, 0.4], X = at[0] * w, Y = at[1] * h;
  const back = [];
  for (const e of fx) {
    const [kind, ...arg] = e.split(':');
    if (kind === 'rays') back.push([E.rays(rng, X, Y, w, +arg[0] || 26), 0.55]);
    if (kind === 'halo') back.push([`<circle cx="${X}" cy="${Y}" r="${w * 0.33}" fill="none" stroke="#fff" stroke-width="${7 * s}"/>` + E.crown(X, Y, w * 0.375, w * 0.46, 32) + `<circle cx="${X}" cy="${Y}" r="${w * 0.355}" fill="none" stroke="#fff" stroke-width="${2 * s}"/>`, 0.9]);
    if (kind === 'sigil') back.push([E.sigil(rng, X, Y, w * (+arg[0] || 0.42), { signs: arg[1]?.split(',') }), 0.85]);
    if (kind === 'circle') back.push([E.sigil(rng, w * 0.5, h * (ground + 0.04), w * 0.44, { squash: 0.27 }), 0.95]);
    if (kind === 'column') back.push([E.column(X, -10, h * (ground + 0.05), w * (+arg[0] || 0.17)), 0.6]);
    if (kind === 'bolts') for (let i = 0; i < (+arg[0] || 3); i++) back.push([E.bolt(rng, rng.range(0.05, 0.95) * w, -10, X + rng.range(-0.45, 0.45) * w, h * rng.range(0.4, 0.72), 11 * s), 1]);
    if (kind === 'swirl') back.push([E.swirl(X, Y, w * (+arg[0] || 0.55), 1.6, 5, +arg[1] || 1), 0.6]);
    if (kind === 'shock') back.push([E.shock(w * 0.5, h * (ground + 0.03), w * 0.5), 0.9]);
  }
  for (const [svg, k] of back) {
    const m = mask(svg, w, h);
    shine(bg, null, soft(m, w, h, 26 * s), accent, 0.9 * k);
    shine(bg, null, m, accent, k, 0.5);
  }

  if (plan.dim) for (let i = 0; i < n; i++) {   // darker towards the rim
    const u = (i % w) / w - 0.5, v = Math.floor(i / w) / h - 0.5, d = 1 - plan.dim * clamp((u * u + v * v) * 3.4);
    for (let k = 0; k < 3; k++) bg[i * 3 + k] *= d;
  }
  // the subject
  const px = new Float32Array(n * 3), al = new Float32Array(n);
  const parts = plan.parts;
  const bust = plan.pose === 'bust' || plan.pose === 'rank';
  const lx = Math.sign(sun.x - 0.5) || side;
  const fig = figure(parts, w, h, { unit: s,
    light: [lx * 0.62, -0.62, 0.5], rim: [lx * 0.5 - 0.1, -0.8], rimColor: light.map((v, k) => mix(v, accent[k], 0.45)), noise,
    fade: (u, v) => (bust ? 1 - 0.75 * smooth(0.56, 0.86, v) : 1 - 0.22 * smooth(0.45, 0.8, v)) * (1.1 - 0.42 * clamp((0.5 - (u - 0.5) * lx))),
  });
  if (!bust && plan.shadow !== false && !NO_FLOOR.has(plan.place)) {
    let foot = 0, sx = 0, c = 0;
    for (let y = h - 1; y > 0 && !foot; y--) for (let x = 0; x < w; x++) if (fig.alpha[y * w + x] > 0.5) foot = y;
    for (let y = Math.max(0, foot - 40); y <= foot; y++) for (let x = 0; x < w; x++) if (fig.alpha[y * w + x] > 0.5) { sx += x; c++; }
    sx /= c || 1;
    for (let y = Math.max(0, foot - 60 * s | 0); y < Math.min(h, foot + 70 * s); y++) for (let x = 0; x < w; x++) {
      const d = ((x - sx + lx * 30 * s) / (w * 0.36)) ** 2 + ((y - foot + 6 * s) / (30 * s)) ** 2;
      if (d < 1) al[y * w + x] = Math.max(al[y * w + x], 0.72 * (1 - d) ** 0.8);
    }
    for (let i = 0; i < n; i++) if (al[i]) for (let k = 0; k < 3; k++) px[i * 3 + k] = M.ink[k] * 0.7;
  }
  if (plan.melt) for (let i = 0; i < n; i++) if (fig.alpha[i] > 0) fig.alpha[i] *= 1 - smooth(plan.melt[0], plan.melt[1], Math.floor(i / w) / h + sc.cloud[i] * 0.12);
  // a breath of light around the dark line of the figure
  const aura = soft(fig.alpha, w, h, 20 * s), auraC = light.map((v, k) => mix(v, M.sky[2][k], 0.7));
  for (let i = 0; i < n; i++) { const a = clamp(aura[i] * 1.3) * 0.34; if (a > 0.01) for (let k = 0; k < 3; k++) bg[i * 3 + k] = 1 - (1 - bg[i * 3 + k]) * (1 - auraC[k] * a); }
  for (let i = 0; i < n; i++) {
    const a = fig.alpha[i];
    if (a <= 0) continue;
    const b = al[i], o = a + b * (1 - a);
    for (let k = 0; k < 3; k++) px[i * 3 + k] = (fig.rgb[i * 3 + k] * a + px[i * 3 + k] * b * (1 - a)) / o;
    al[i] = o;
  }
  const gm = new Float32Array(n);
  let any = 0;
  for (let i = 0; i < n; i++) { gm[i] = Math.max(fig.glow[i * 3], fig.glow[i * 3 + 1], fig.glow[i * 3 + 2]); any = Math.max(any, gm[i]); }
  if (any > 0.05) { const p = parts.find((q) => q.glow || q.eyes), g = p.glow ?? p.eyes; glowOver(px, al, soft(gm, w, h, (p.glow ? 24 : 14) * s), g, p.glow ? 0.85 : 1.2); }

  // small witnesses at its feet make an apparition of a thing
  if (plan.crowd) {
    const y0 = ground + 0.045, m = mask(S.crowd(rng, plan.crowd, w, h, h * y0, w * (plan.crowdSize ?? 0.25)), w, h), o = Math.round(2.5 * s);
    for (let i = o * w; i < n; i++) {
      const a = m[i];
      if (a < 0.01) continue;
      const edge = clamp(a - m[i - o * w]), x = i % w, near = 1 - Math.min(1, Math.abs(x / w - 0.5) * 1.5);
      one(px, al, i, M.ink.map((v, k) => mix(v * 0.9, mix(light[k], accent[k], 0.5), edge * (0.45 + 0.55 * near))), a);
    }
  }
  // in front
  if (fx.includes('swell') || fx.includes('mound')) {
    const wet = fx.includes('swell');
    for (const [y, d] of [[0.62, 0.5], [0.7, 0.72]]) {
      const m = mask(wet ? S.waves(rng, w, h, h * y, h * 0.03 * (1 + d), w * (0.14 + d * 0.16)) : S.rocks(rng, w, h * (y + 0.05), w * 0.13, 9) + S.ridge(rng, noise, w, h, h * (y + 0.03), h * 0.02, 5), w, h), o = Math.round(3 * s);
      for (let yy = 0; yy < h; yy++) for (let x = 0; x < w; x++) {
        const i = yy * w + x, a = m[i];
        if (a < 0.01) continue;
        const edge = clamp(a - (yy >= o ? m[i - o * w] : 0)), ph = (yy + sc.cloud[i] * 110 * s) / (9 * s), tri = Math.abs((ph - Math.floor(ph)) * 2 - 1);
        const t = clamp(d + (tri > 0.55 ? 0.1 : -0.05) + (yy / h - y) * 0.8);
        one(px, al, i, M.ink.map((v, k) => mix(mix(M.sky[1][k], M.sky[2][k], 0.35), v, t) + (light[k] - v) * edge * 0.7), a);
      }
    }
  }
  for (const e of fx) {
    const [kind, ...arg] = e.split(':');
    if (['embers', 'sparks', 'snow', 'leaves', 'bubbles', 'stars', 'shards', 'rain', 'pages', 'coins', 'bats'].includes(kind)) {
      const c = arg[1] ? rgb(arg[1]) : kind === 'snow' || kind === 'pages' ? [0.95, 0.97, 1] : kind === 'bats' ? M.ink : light.map((v, k) => mix(v, accent[k], 0.6));
      const m = mask(E.bits(rng, kind, w, h, +arg[0] || 60, { cx: at[0], cy: at[1], size: s * 640 / w, where: plan.where }), w, h);
      if (kind !== 'bats') glowOver(px, al, soft(m, w, h, 8 * s), c, 0.7);
      over(px, al, m, c);
    }
    if (kind === 'slash') { const m = mask(E.slash(X, Y, w * 0.56, +arg[0] || -32, +arg[1] || 0.1), w, h); glowOver(px, al, soft(m, w, h, 18 * s), accent, 1); over(px, al, m, light); }
    if (kind === 'strike') { const m = mask(E.bolt(rng, X + rng.range(-0.3, 0.3) * w, -10, X, Y, 17 * s, 4), w, h); glowOver(px, al, soft(m, w, h, 22 * s), accent, 1.2); over(px, al, m, light); }
    if (kind === 'mist') {
      for (let y = h * 0.5 | 0; y < h; y++) for (let x = 0; x < w; x++) {
        const i = y * w + x, a = smooth(0.5, 0.78, y / h) * clamp(0.42 + sc.cloud[i] * 2.4) * 0.75;
        if (a > 0.01) one(px, al, i, M.sky[1].map((v, k) => mix(v, M.sky[2][k], 0.45)), a);
      }
    }
  }
  if (bust) for (let i = Math.floor(h * 0.76) * w; i < n; i++) one(px, al, i, M.ink.map((v) => v * 0.8), 0.9 * smooth(0.76, 0.98, i / n));   // bodies end in the dark
  const front = FRONT[plan.front ?? 'none'](rng, w, h);
  if (front) over(px, al, soft(mask(front, w, h), w, h, 3 * s), M.ink.map((v) => v * 0.9));
  return finish(bg, px, al, w, h, rng, M);
}

function one(px, al, i, c, a) {
  const b = al[i], o = a + b * (1 - a);
  for (let k = 0; k < 3; k++) px[i * 3 + k] = (c[k] * a + px[i * 3 + k] * b * (1 - a)) / o;
  al[i] = o;
}
function over(px, al, m, c) { for (let i = 0; i < m.length; i++) if (m[i] > 0.004) one(px, al, i, c, m[i]); }
// Light over a layer with alpha: brightens what is there, and lies as a veil where nothing is.
function glowOver(px, al, m, c, s) {
  for (let i = 0; i < m.length; i++) {
    const a = clamp(m[i] * s);
    if (a < 0.006) continue;
    const b = al[i], o = 1 - (1 - a * 0.8) * (1 - b);
    for (let k = 0; k < 3; k++) {
      const lit = 1 - (1 - px[i * 3 + k]) * (1 - c[k] * a);
      px[i * 3 + k] = (lit * b + c[k] * a * 0.8 * (1 - b)) / o;
    }
    al[i] = o;
  }
}

// The ground: lines that lie flat, a pool of light in the middle, ink towards the viewer.
function floor(bg, sc, w, h, ground, M, kind, noise) {
  const y0 = Math.floor(h * ground);
  for (let y = y0; y < h; y++) for (let x = 0; x < w; x++) {
    const i = y * w + x, v = (y - y0) / (h - y0), u = (x / w - 0.5) / (0.35 + v * 0.5);
    const c = sc.cloud[(y * w + x) - Math.floor(y0 * 0.4) * w];
    const pool = Math.exp(-u * u * 1.7 - ((v - 0.14) / 0.34) ** 2);
    const ph = Math.sqrt(v + 0.02) * 26 + c * 3.2 + Math.sin(x / w * 5 + c * 6) * 0.25, tri = Math.abs((ph - Math.floor(ph)) * 2 - 1);
    const t = clamp(0.12 + pool * 0.85 + c * 0.35 - v * 0.22), cut = smooth(0.5 - 0.24, 0.5 + 0.24, t + (tri - 0.5) * 0.75);
    const a = smooth(0, 0.03, v);
    let joint = 0, step = cut;
    if (kind) {   // laid floors: boards, or flagstones in rows, run to a vanishing point
      const depth = 1 / (v + 0.3), row = kind === 'flags' ? Math.floor(depth * 3.2) : 0, fr = depth * 3.2 - row;
      const across = (x / w - 0.5) * depth * (kind === 'flags' ? 3 : 5.2) + (row % 2) * 0.5 + 40, cell = Math.floor(across), fc = Math.abs(across - cell - 0.5) * 2;
      const shade = noise.at(cell * 0.73 + 3.1, row * 0.61 + 7.7) * 0.34;
      joint = smooth(0.93, 0.985, fc);
      if (kind === 'flags') joint = Math.max(joint, smooth(0.9, 0.97, Math.abs(fr - 0.5) * 2));
      const g = kind === 'flags' ? c * 2.6 : noise.fbm(across * 7, depth * 1.1 + cell * 3, 2) * 2.2;
      const p2 = (kind === 'flags' ? (x * 0.5 + y) / 9 : across * 9) + g, t2 = Math.abs((p2 - Math.floor(p2)) * 2 - 1);
      step = smooth(0.26, 0.74, clamp(0.12 + pool * 0.85 + shade - v * 0.2) + (t2 - 0.5) * 0.6);
    }
    for (let k = 0; k < 3; k++) {
      const dark = mix(M.land[0][k], M.ink[k], 0.45 + v * 0.5), lit = mix(M.land[0][k], M.land[1][k], 0.2 + pool * 0.55);
      const flat = mix(dark, lit, step);
      bg[i * 3 + k] = mix(bg[i * 3 + k], mix(flat, M.ink[k], joint * 0.7), a);
    }
  }
}

// Darker corners, paper grain, a little more contrast; the same for both layers.
function finish(bg, px, al, w, h, rng, M) {
  const n = w * h, B = new Uint8ClampedArray(n * 3), C = new Uint8ClampedArray(n * 4), F = new Uint8ClampedArray(n * 3);
  for (let y = 0; y < h; y++) for (let x = 0; x < w; x++) {
    const i = y * w + x, u = x / w - 0.5, v = y / h - 0.45;
    const vg = 1.08 - clamp((u * u * 0.9 + v * v * 1.25 - 0.14) * 0.9, 0, 0.5);
    const g = (rng.next() - 0.5) * 0.035, a = clamp(al[i]);
    for (let k = 0; k < 3; k++) {
      let b = clamp(bg[i * 3 + k]) * vg + g, c = clamp(px[i * 3 + k]) * mix(1, vg, 0.6) + g;
      b = clamp(b + (b * b * (3 - 2 * b) - b) * 0.15); c = clamp(c + (c * c * (3 - 2 * c) - c) * 0.3);
      B[i * 3 + k] = b * 255; C[i * 4 + k] = c * 255; F[i * 3 + k] = (c * a + b * (1 - a)) * 255;
    }
    C[i * 4 + 3] = clamp(a) * 255;
  }
  return { background: B, character: C, flat: F, width: w, height: h };
}

// Card backs and pack wrappers: one emblem, one metal, one ink each.
import { picture } from './picture.mjs';
import { rgb } from './palette.mjs';
import { mix } from './raster.mjs';
import { Resvg } from '@resvg/resvg-js';
import { CUT, bar, bevel, fill, gem as facets, inset, mix as blend, path, ring, stud } from './metal.mjs';
import { placed, mask, NO_FONTS } from './icons.mjs';

// id: names, base / line / accent colours, emblem, metal, second metal
export const BACKS = {
  default: { en: 'Night Ink', es: 'Tinta de Noche', colors: ['080d1c', '17264d', '597ab3'], icon: 'quill-ink', metal: 'steel', second: 'gold' },
  arcane: { en: 'Arcane', es: 'Arcano', colors: ['160a33', '3c1c86', 'b47cff'], icon: 'all-seeing-eye', metal: 'purple', second: 'gold' },
  riptide: { en: 'Riptide', es: 'Resaca', colors: ['04202e', '0c5a78', '5fe0ea'], icon: 'sea-serpent', metal: 'cyan', second: 'steel' },
  gilded: { en: 'Gilded', es: 'Dorado', colors: ['2a1607', '7a4716', 'ffd36b'], icon: 'heraldic-sun', metal: 'gold', second: 'steel' },
  crimson: { en: 'Crimson', es: 'Carmesí', colors: ['22060c', '6d1424', 'ff6b5e'], icon: 'spiked-dragon-head', metal: 'red', second: 'gold' },
  verdant: { en: 'Verdant', es: 'Verdor', colors: ['06190f', '1c5a34', 'a2ee86'], icon: 'stag-head', metal: 'green', second: 'gold' },
  foundry: { en: 'Foundry', es: 'Fundición', colors: ['190d08', '6a3213', 'ff9a4a'], icon: 'big-gear', metal: 'copper', second: 'steel' },
  umbral: { en: 'Umbral', es: 'Umbral', colors: ['07070d', '26263c', 'b9bedc'], icon: 'evil-moon', metal: 'steel', second: 'purple' },
};

const air = ([base, line, accent]) => {
  const b = rgb(base), l = rgb(line), a = rgb(accent), m = l.map((v, k) => mix(v, a[k], 0.42));
  return { sky: [b, l.map((v, k) => mix(b[k], v, 0.7)), m], light: a.map((v) => mix(v, 1, 0.45)), ink: b.map((v) => v * 0.6), land: [l, m] };
};
const quad = (w, h, f) => f(0, 0, 1, 1) + f(w, 0, -1, 1) + f(0, h, 1, -1) + f(w, h, -1, -1);
const gem = (x, y, r, q = 1) => `<path d="M${x} ${y - r * q}L${x + r} ${y}L${x} ${y + r * q}L${x - r} ${y}Z"/>`;
const leaf = (x0, y0, x1, y1, bow) => { const mx = (x0 + x1) / 2, my = (y0 + y1) / 2, nx = -(y1 - y0), ny = x1 - x0; return `<path d="M${x0} ${y0}Q${mx + nx * bow} ${my + ny * bow} ${x1} ${y1}Q${mx - nx * bow * 0.35} ${my - ny * bow * 0.35} ${x0} ${y0}Z"/>`; };
const band = (x, y, w, h, c, t) => { const p = (a) => { const X = x + a, Y = y + a, W = w - 2 * a, H = h - 2 * a, C = c - a * 0.4; return `M${X + C} ${Y}H${X + W - C}L${X + W} ${Y + C}V${Y + H - C}L${X + W - C} ${Y + H}H${X + C}L${X} ${Y + H - C}V${Y + C}Z`; }; return `<path fill-rule="evenodd" d="${p(0)}${p(t)}"/>`; };
const hoop = (x, y, r, t) => `<path fill-rule="evenodd" d="M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0ZM${x - r + t} ${y}a${r - t} ${r - t} 0 1 0 ${2 * (r - t)} 0a${r - t} ${r - t} 0 1 0 ${-2 * (r - t)} 0Z"/>`;

const plain = { hole: 0, gap: 2, size: 0.3 };

function ornaments(w, h, B, m) {
  const corner = quad(w, h, (x, y, dx, dy) => leaf(x + dx * (m + 26), y + dy * (m + 26), x + dx * (m + 150), y + dy * (m + 34), 0.22 * dx * dy) + leaf(x + dx * (m + 26), y + dy * (m + 26), x + dx * (m + 34), y + dy * (m + 190), -0.18 * dx * dy) + leaf(x + dx * (m + 30), y + dy * (m + 30), x + dx * (m + 104), y + dy * (m + 112), 0.2 * dx * dy));
  return [
    { svg: band(m, m, w - 2 * m, h - 2 * m, 44, 15), mat: B.metal, ...plain }, { svg: band(m + 22, m + 22, w - 2 * m - 44, h - 2 * m - 44, 34, 5), mat: B.second, ...plain, line: 0.6 },
    { svg: corner, mat: B.second, ...plain }, { svg: quad(w, h, (x, y, dx, dy) => gem(x + dx * (m + 24), y + dy * (m + 24), 17)), mat: B.metal, ...plain },
  ];
}

export function cardBack(id, w = 640, h = 936) {
  const B = BACKS[id], x = w / 2, y = h / 2;
  const cross = gem(x, y - 318, 20, 1.7) + gem(x, y + 318, 20, 1.7) + [-1, 1].map((d) => leaf(x - 10, y + d * 300, x - 92, y + d * 252, 0.2 * d) + leaf(x + 10, y + d * 300, x + 92, y + d * 252, -0.2 * d)).join('');
  return picture(`back ${id}`, {
    place: 'sky', mood: air(B.colors), disc: 'none', sun: [0.5, 0.5, 0.1], lines: 'rings', pose: 'back', shadow: false, dim: 0.85, sightline: [0.5, 0.5], glow: B.colors[2], fx: ['sigil:.4', 'rays:48'],
    parts: [...ornaments(w, h, B, 16), { svg: hoop(x, y, 208, 17), mat: B.metal, ...plain }, { svg: hoop(x, y, 182, 5), mat: B.second, ...plain, line: 0.6 }, { svg: cross, mat: B.second, ...plain }, { svg: placed(B.icon, x, y, 290), mat: B.second, trim: B.second, size: 0.46 }],
  }, w, h);
}

// Wrappers of packs that are no card back: the two kinds of pack, and the further finishes of data/pack_finishes.json.
export const FINISHES = {
  wax_seal: { colors: ['3a0d12', '8a1f26', 'e8604c'], icon: 'wax-seal', metal: 'red', second: 'gold' },
  field_post: { colors: ['2b2414', '7a6024', 'd9b44a'], icon: 'envelope', metal: 'brass', second: 'steel' },
  night_letter: { colors: ['0d1030', '2a3a8c', '8fa8ff'], icon: 'raven', metal: 'blue', second: 'steel' },
};
export const KINDS = { standard: { ...BACKS.default, colors: ['1c0f3a', '5c3899', 'd0a4ff'], icon: 'quill-ink', metal: 'gold', second: 'purple' }, collection: { ...BACKS.riptide, colors: ['062a38', '1f6b8c', '9af0ff'], icon: 'griffin-symbol', metal: 'steel', second: 'gold' } };

export const manifest = (id) => ({ name: { en: BACKS[id].en, es: BACKS[id].es }, base_color: BACKS[id].colors[0], back_style: { color_a: BACKS[id].colors[0], color_b: BACKS[id].colors[1], accent: BACKS[id].colors[2] }, layers: [{ name: 'Back', art: 'back.webp', depth: 0 }] });

// ----- Pack wrappers: folded foil, a ribbon to tear off, a seal in the outline of a card. No lettering: the game writes names.
const W = 512, H = 800, S = 2, LAMP = [-0.55, -0.835];
const GOLD = ['#2f2111', '#58411b', '#9d752d', '#e1b968', '#efd499', '#faefd9'];
const STEEL = ['#1d1c2a', '#3c3c4f', '#6f7291', '#b6b9cf', '#dcdad8', '#f6f4f1'];
const ramp = (stops, v) => { let i = 0; while (i < stops.length - 2 && v > stops[i + 1][0]) i++; const [a, c] = stops[i], [b, d] = stops[i + 1]; return blend(c, d, Math.min(1, Math.max(0, (v - a) / (b - a)))); };
const turn = (c, deg) => { const v = [0, 2, 4].map((i) => parseInt(c.replace('#', '').slice(i, i + 2), 16)), a = deg * Math.PI / 180, q = Math.cos(a), r = Math.sin(a), m = [[0.213 + q * 0.787 - r * 0.213, 0.715 - q * 0.715 - r * 0.715, 0.072 - q * 0.072 + r * 0.928], [0.213 - q * 0.213 + r * 0.143, 0.715 + q * 0.285 + r * 0.14, 0.072 - q * 0.072 - r * 0.283], [0.213 - q * 0.213 - r * 0.787, 0.715 - q * 0.715 + r * 0.715, 0.072 + q * 0.928 + r * 0.072]]; return '#' + m.map((w) => Math.round(Math.min(255, Math.max(0, w[0] * v[0] + w[1] * v[1] + w[2] * v[2]))).toString(16).padStart(2, '0')).join(''); };
const foilRamp = ([base, line, accent]) => [[-1.3, blend(turn(line, -26), base, 0.35)], [-0.95, blend(base, CUT, 0.55)], [-0.45, blend(base, CUT, 0.15)], [0, blend(base, line, 0.55)], [0.45, line], [0.85, blend(line, accent, 0.5)], [1.1, accent], [1.35, blend(accent, 'fffaf0', 0.7)]];

// Foil needs more light than a card back.
const BRIGHT = { default: ['0a1434', '2c52a8', '9cc0ff'], umbral: ['0c0c18', '3c3c66', 'c9cdf0'], wax_seal: ['3a0a12', 'a4242c', 'ff8a72'], night_letter: ['0d1030', '3346b0', 'a4b8ff'], field_post: ['2b2010', '8a6a24', 'f0cd70'], verdant: ['06200f', '1f7040', 'a2ee86'], foundry: ['220d06', '8c3f14', 'ffab62'] };
let defs = '', ids = 0;
// One fold of foil: lit by where it faces, lighter towards the lamp.
function fold(p, foil, add = 0) {
  const e = (i, j) => p[i].map((v, k) => v - p[j][k]), cross = (a, b) => [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
  let n = cross(e(1, 0), e(p.length - 1, 0)); const l = Math.hypot(...n) * Math.sign(n[2] || 1); n = n.map((v) => v / l);
  const t = (n[0] * LAMP[0] + n[1] * LAMP[1]) / 0.5 + add, m = Math.hypot(n[0], n[1]) || 1, d = [n[0] / m, n[1] / m], s = p.map((q) => q[0] * d[0] + q[1] * d[1]), a = Math.min(...s), b = Math.max(...s), c = p.reduce((o, q) => [o[0] + q[0] / p.length, o[1] + q[1] / p.length], [0, 0]), k = c[0] * d[0] + c[1] * d[1];
  const at = (v) => `${(c[0] + d[0] * (v - k)).toFixed(1)} ${(c[1] + d[1] * (v - k)).toFixed(1)}`.split(' '), [x1, y1] = at(a), [x2, y2] = at(b), id = `f${ids++}`;
  const bend = 0.26 * Math.sign(d[0] * LAMP[0] + d[1] * LAMP[1] || 1);
  defs += `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="${x1}" y1="${y1}" x2="${x2}" y2="${y2}">${[0, 0.5, 1].map((o) => `<stop offset="${o}" stop-color="${ramp(foil, t + bend * (o * 2 - 1))}"/>`).join('')}</linearGradient>`;
  const D = path(p);
  const turnBy = Math.atan2(d[1], d[0]) * 180 / Math.PI;
  defs += `<pattern id="h${id}" patternUnits="userSpaceOnUse" width="5.2" height="5.2" patternTransform="rotate(${turnBy.toFixed(1)})"><rect width="${(1.9 - 1.1 * Math.min(1, Math.max(0, t + 0.5) / 1.5)).toFixed(2)}" height="5.2" fill="${ramp(foil, t - 0.55)}"/></pattern>`;
  return `<path d="${D}" fill="url(#${id})" stroke="url(#${id})" stroke-width="0.7"/><path d="${D}" fill="url(#h${id})" opacity="0.42"/><path d="${D}" fill="none" stroke="${ramp(foil, t + 0.6)}" stroke-width="0.9" opacity="0.5"/>`;
}
const lin = (id, stops, x2 = 0, y2 = 1) => { defs += `<linearGradient id="${id}" x1="0" y1="0" x2="${x2}" y2="${y2}">${stops.map(([o, c, a = 1]) => `<stop offset="${o}" stop-color="${c}" stop-opacity="${a}"/>`).join('')}</linearGradient>`; return `url(#${id})`; };
const rad = (id, x, y, r, stops, ry = r) => { defs += `<radialGradient id="${id}" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="1" gradientTransform="translate(${x} ${y}) scale(${r} ${ry})">${stops.map(([o, c, a = 1]) => `<stop offset="${o}" stop-color="${c}" stop-opacity="${a}"/>`).join('')}</radialGradient>`; return `url(#${id})`; };
const rect = (x, y, w, h, f, a = 1) => `<rect x="${x}" y="${y}" width="${w}" height="${h}" fill="${f}" opacity="${a}"/>`;
const draw = (svg, extra = '') => new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${W * S}" height="${H * S}" viewBox="0 0 ${W} ${H}"><defs>${defs}${extra}</defs>${svg}</svg>`, NO_FONTS).render().pixels;

// Exact distance to the outside, for the chisel.
function edt(m, w, h) {
  const INF = 1e9, f = new Float64Array(w * h), n = Math.max(w, h), v = new Int32Array(n), z = new Float64Array(n + 1), g = new Float64Array(n), o = new Float64Array(n);
  for (let i = 0; i < f.length; i++) f[i] = m[i] >= 0.5 ? INF : 0;
  const line = (len) => { let k = 0; v[0] = 0; z[0] = -INF; z[1] = INF; for (let q = 1; q < len; q++) { let s; do { const r = v[k]; s = (g[q] + q * q - g[r] - r * r) / (2 * q - 2 * r); } while (s <= z[k] && --k > -1); k++; v[k] = q; z[k] = s; z[k + 1] = INF; } k = 0; for (let q = 0; q < len; q++) { while (z[k + 1] < q) k++; o[q] = (q - v[k]) ** 2 + g[v[k]]; } };
  for (let x = 0; x < w; x++) { for (let y = 0; y < h; y++) g[y] = f[y * w + x]; line(h); for (let y = 0; y < h; y++) f[y * w + x] = o[y]; }
  for (let y = 0; y < h; y++) { for (let x = 0; x < w; x++) g[x] = f[y * w + x]; line(w); for (let x = 0; x < w; x++) f[y * w + x] = o[x]; }
  return Float32Array.from(f, Math.sqrt);
}
function soften(a, w, h, r) { const b = new Float32Array(a.length), n = 2 * r + 1; for (let y = 0; y < h; y++) { let s = 0; for (let x = -r; x < w; x++) { if (x + r < w) s += a[y * w + x + r]; if (x - r - 1 >= 0) s -= a[y * w + x - r - 1]; if (x >= 0) b[y * w + x] = s / n; } } const c = new Float32Array(a.length); for (let x = 0; x < w; x++) { let s = 0; for (let y = -r; y < h; y++) { if (y + r < h) s += b[(y + r) * w + x]; if (y - r - 1 >= 0) s -= b[(y - r - 1) * w + x]; if (y >= 0) c[y * w + x] = s / n; } } return c; }

// Every four pixels become one, with their colours weighed by how much they cover.
function halved(px, w) {
  const to = w / 2, out = Buffer.alloc(px.length / 4);
  for (let i = 0; i < out.length; i += 4) {
    const x = (i / 4) % to, y = (i / 4 - x) / to, from = (y * 2 * w + x * 2) * 4, four = [from, from + 4, from + w * 4, from + w * 4 + 4];
    for (let e = 0; e < 3; e++) out[i + e] = four.reduce((s, p) => s + px[p + e] * px[p + 3], 0) / 1020;
    out[i + 3] = four.reduce((s, p) => s + px[p + 3], 0) / 4;
  }
  return out;
}
// Layers with premultiplied colours, the lowest first and solid.
function flattened(layers) {
  const out = Buffer.alloc(layers[0].length / 4 * 3);
  for (const px of layers) for (let i = 0, j = 0; j < out.length; i += 4, j += 3) {
    const rest = 1 - px[i + 3] / 255;
    for (let e = 0; e < 3; e++) out[j + e] = Math.min(255, px[i + e] + out[j + e] * rest);
  }
  return out;
}

// An emblem cut with a chisel: every edge rises at the same angle to a ridge, or to a flat top at `deep`.
function chisel(svg, colours, deep = 9, mid = 372) {
  const k = 2, w = W * S * k, h = H * S * k, m = mask(`<g transform="scale(${S * k})">${svg}</g>`, w, h);
  let d = edt(m, w, h); const D = deep * S * k; for (let i = 0; i < d.length; i++) d[i] = Math.min(d[i], D);
  d = soften(soften(d, w, h, 3), w, h, 3);
  const c = colours.map((v) => [1, 3, 5].map((i) => parseInt(v.slice(i, i + 2), 16))), at = [-1, -0.5, 0, 0.5, 0.85, 1], px = Buffer.alloc(w * h * 4);
  for (let y = 1; y < h - 1; y++) for (let x = 1; x < w - 1; x++) {
    const i = y * w + x; if (m[i] < 0.02) continue;
    const gx = (d[i + 1] - d[i - 1]) / 2, gy = (d[i + w] - d[i - w]) / 2, l = Math.hypot(gx, gy);
    let t = -(gx * LAMP[0] + gy * LAMP[1]); t += (1 - Math.min(1, l)) * 0.42; t += 0.5 * (mid - y / (S * k)) / 110 * (1 - Math.min(1, l)) + 0.1 * (mid - y / (S * k)) / 110;
    t = Math.max(-1, Math.min(1, t)); let q = 0; while (q < 4 && t > at[q + 1]) q++; const f = (t - at[q]) / (at[q + 1] - at[q]);
    for (let e = 0; e < 3; e++) px[i * 4 + e] = c[q][e] + (c[q + 1][e] - c[q][e]) * f; px[i * 4 + 3] = 255 * m[i];
  }
  return halved(px, w);
}

const card = (cx, cy, u, d = 0) => inset([[50, 4.2], [95.8, 22.14], [95.8, 124.26], [50, 142.2], [4.2, 124.26], [4.2, 22.14]].map(([x, y]) => [cx + (x - 50) * u, cy + (y - 73.2) * u]), d);

export function wrapper(id) {
  defs = ''; ids = 0;
  const B = KINDS[id] ?? FINISHES[id] ?? BACKS[id], C = BRIGHT[id] ?? B.colors, foil = foilRamp(C), [base, line, accent] = C, dark = foilRamp([blend(base, CUT, 0.3), blend(base, line, 0.35), blend(line, accent, 0.2)]);
  const cx = 256, cy = 372, u = 2.5, top = 146, silver = B.metal === 'steel' || (B.second === 'steel' && !['gold', 'brass'].includes(B.metal)), SET = silver ? STEEL : GOLD, set = silver ? '9ea4c4' : 'd9ab4e';
  let s = rect(0, 0, W, H, blend(base, CUT, 0.4));

  const gather = (y0, y1, n, a) => { let f = ''; for (let i = 0; i < n; i++) { const x = W * (i + 0.5) / n + ((i * 11 + a) % 5 - 2) * 2.5, w = 7 + 4 * ((i * 7 + a) % 3), l = (y1 - y0) * (0.5 + 0.5 * ((i * 5 + a) % 4) / 3), lean = (256 - x) * 0.03; f += fill([[x - w / 2, y0], [x, y0], [x + lean, y0 + l]], ramp(foil, 0.7), 0.24) + fill([[x, y0], [x + w / 2, y0], [x + lean, y0 + l]], ramp(foil, -0.9), 0.32); } return f; };
  // 1 folds around the seal, like the cut of a stone
  const hx = 45.8 * u, hy = 51.06 * u, ht = 69 * u, Z = 58, M = 44;
  const halfSide = (q) => {
    const P = (x, y, z) => [cx + q * x, y, z];
    const T = P(0, cy - ht, Z), TR = P(hx, cy - hy, Z), R = P(hx, cy, Z), BR = P(hx, cy + hy, Z), Bt = P(0, cy + ht, Z);
    const m1 = P(74, 184, M), m2 = P(172, 296, M), m3 = P(172, 448, M), m4 = P(84, 566, M);
    const oT = P(0, top, 30), oTR = P(256, top, -8), oR = P(256, cy, 0), oBR = P(256, 590, -4), oB = P(0, 660, 30), e1 = P(146, top, 22), e2 = P(256, 250, 4), e3 = P(256, 494, 4), e4 = P(150, 660, 22);
    const f = (p, a = 0) => fold(q > 0 ? p : p.slice().reverse(), foil, a);
    return f([T, TR, m1], 0.1) + f([TR, R, m2], -0.05) + f([R, BR, m3], 0.08) + f([BR, Bt, m4]) + f([T, m1, oT], -0.1) + f([TR, m2, oTR, m1], 0.06) + f([R, m3, oR, m2], -0.08) + f([BR, m4, oBR, m3], 0.05)
      + f([m1, oT, e1], 0.16) + f([m1, e1, oTR], -0.12) + f([m2, oTR, e2], 0.14) + f([m2, e2, oR], -0.14) + f([m3, oR, e3], 0.16) + f([m3, e3, oBR], -0.1) + f([m4, oBR, e4], 0.1) + f([m4, e4, oB], -0.1);
  };
  s += halfSide(-1) + halfSide(1);

  // 2 the pocket: a dark flap whose edge runs along the seal's foot
  const tilt = (hy - ht) / hx, py = cy + ht + 44, side = py + tilt * 256, V = [[0, side], [cx, py], [W, side], [W, 800], [0, 800]];
  s += `<g filter="url(#soft8)">${fill([[0, side - 4], [cx, py - 4], [W, side - 4], [W, side + 60], [0, side + 60]], '#000006', 0.85)}</g>`;
  s += fill([[0, side], [cx, py], [cx, 800], [0, 800]], lin('pl', [[0, ramp(dark, 0.5)], [0.45, ramp(dark, -0.15)], [1, ramp(dark, -0.5)]])) + fill([[W, side], [cx, py], [cx, 800], [W, 800]], lin('pr', [[0, ramp(dark, 0.12)], [0.45, ramp(dark, -0.35)], [1, ramp(dark, -0.62)]]));
  let waves = ''; for (let k = 0; k < 26; k++) { let d = ''; for (let x = 0; x <= W; x += 8) d += `${x ? 'L' : 'M'}${x} ${(side - 6 + 13 * k + 5.5 * Math.sin(0.03 * x + 0.52 * k) * Math.cos(0.008 * x + 0.2 * k)).toFixed(1)}`; waves += `<path d="${d}"/>`; }
  s += `<g clip-path="url(#pocket)" fill="none" stroke="${'#' + accent}" stroke-width="0.9" opacity="0.2">${waves}</g>`;
  s += `<g opacity="0.6">${gather(752, 690, 21, 2)}</g>`;
  s += `<g opacity="0.5">${rect(120, 689.4, 112, 1.2, lin('fl1', [[0, SET[3], 0], [1, SET[3], 1]], 1, 0))}${rect(280, 689.4, 112, 1.2, lin('fl2', [[0, SET[3], 1], [1, SET[3], 0]], 1, 0))}<path transform="translate(256 690) scale(1.15) translate(-12 -12)" fill="${SET[3]}" fill-rule="evenodd" d="M12 1 16.5 9.5 12 23 7.5 9.5ZM12 10.5a1.4 1.4 0 1 0 0 2.8 1.4 1.4 0 0 0 0-2.8zM11.5 13.5h1V20h-1z"/></g>`;
  const trim = (a, b) => [[-20, side + tilt * -20 + a], [cx, py + a], [W + 20, side + tilt * -20 + a], [W + 20, side + tilt * -20 + b], [cx, py + b], [-20, side + tilt * -20 + b]];
  const lip = (a, b, c1, c2) => fill([trim(a, b)[0], trim(a, b)[1], trim(a, b)[4], trim(a, b)[5]], c1) + fill([trim(a, b)[1], trim(a, b)[2], trim(a, b)[3], trim(a, b)[4]], c2);
  s += lip(-7, 8, CUT, CUT) + lip(-5, 0, SET[4], SET[3]) + lip(0, 5.5, SET[2], SET[1]) + lip(-0.5, 0.4, '#fff6dc', '#fff6dc') + lip(14, 15.2, blend(set, base, 0.25), blend(set, base, 0.4));

  // 3 head: gathered foil, the ribbon to tear off, and its two seams
  s += rect(0, 36, W, 44, lin('hd', [[0, ramp(foil, -0.3)], [0.5, ramp(foil, 0.25)], [1, ramp(foil, -0.1)]])) + gather(38, 78, 21, 1);
  s += rect(0, 76, W, 70, CUT);
  const ribbon = lin('rib', silver ? [[0, '#f6f4f1'], [0.1, '#d5d7e6'], [0.46, '#a3a8c6'], [0.54, '#7f84a6'], [1, '#4a4c68']] : [[0, '#fbe9bd'], [0.1, '#f0cd83'], [0.46, '#d9ab4e'], [0.54, '#b98632'], [1, '#7a5320']]);
  s += rect(0, 91, W, 31, ribbon) + rect(0, 91, W, 1.3, '#fff8e6') + rect(0, 120.6, W, 1.4, SET[1]) + rect(0, 94.6, W, 0.9, SET[2], 0.7) + rect(0, 117, W, 0.9, SET[0], 0.7);
  const nib = (x, y, k, q) => `<path transform="translate(${x} ${y}) rotate(${q * 90}) scale(${k}) translate(-12 -12)" fill-rule="evenodd" d="M12 1 16.5 9.5 12 23 7.5 9.5ZM12 10.5a1.4 1.4 0 1 0 0 2.8 1.4 1.4 0 0 0 0-2.8zM11.5 13.5h1V20h-1z"/>`;
  let nibs = ''; for (let i = 0; i < 7; i++) { nibs += nib(cx - 16 - i * 34, 106.3, 0.8, 1) + nib(cx + 16 + i * 34, 106.3, 0.8, -1); }
  s += `<g fill="${SET[5]}" opacity="0.6" transform="translate(0.7 1)">${nibs}</g><g fill="${SET[0]}">${nibs}</g>`;
  for (const y of [83, 136]) { for (let x = 4; x < W; x += 16) s += rect(x, y - 1.1, 9, 2.2, y > 100 ? '#' + accent : blend(line, accent, 0.4), 0.85); }
  s += rect(0, 145, W, 1.4, ramp(foil, 0.9), 0.9) + rect(0, 75.5, W, 1.2, ramp(foil, 0.2), 0.9);

  // 4 pressed ends
  const ribs = (y0, y1) => { let r = rect(0, y0, W, y1 - y0, CUT); for (let i = 0; i < 32; i++) { const x = i * 16; r += rect(x + 1, y0, 5, y1 - y0, ramp(foil, 0.5)) + rect(x + 6, y0, 4, y1 - y0, ramp(foil, 0.05)) + rect(x + 10, y0, 5, y1 - y0, ramp(foil, -0.4)); } return r; };
  s += ribs(0, 36) + rect(0, 34, W, 4, CUT) + rect(0, 38, W, 1.2, ramp(foil, 0.9), 0.8) + rect(0, 752, W, 4, CUT) + rect(0, 751, W, 1.2, ramp(foil, 0.5), 0.8) + ribs(756, 800);

  // 5 pillow: the long edges turn away, the lamp stands up and left
  s += rect(0, 0, W, H, lin('edge', [[0, CUT, 0.85], [0.035, CUT, 0.28], [0.09, CUT, 0], [0.86, CUT, 0], [0.95, CUT, 0.42], [1, CUT, 0.92]], 1, 0));
  s += rect(3, 0, 2.2, H, lin('rim', [[0, '#fff4dc', 0.1], [0.25, '#fff4dc', 0.75], [0.6, '#fff4dc', 0.25], [1, '#fff4dc', 0]]));
  s += rect(0, 0, W, H, rad('lamp', 120, 230, 330, [[0, '#fff2d8', 0.16], [0.4, '#fff2d8', 0.06], [1, '#fff2d8', 0]], 300));
  s += rect(0, 36, W, 44, lin('he', [[0, '#000', 0.35], [1, '#000', 0]])) + rect(0, 680, W, 76, lin('fo', [[0, CUT, 0], [1, CUT, 0.55]]));

  // 6 the seal: the outline of a card, with its ground of ink
  const o = card(cx, cy, u);
  s += `<g filter="url(#soft8)" transform="translate(7 12)">${fill(inset(o, -6), '#000006', 0.85)}</g>`;
  s += fill(inset(o, -4), CUT) + bar(o, -2, 12, set, { bed: 2 }) + ring(o, 12, 15, CUT) + bar(o, 15, 19.5, silver ? 'd9ab4e' : blend(line, accent, 0.5), { bed: 1 });
  const well = inset(o, 20.5);
  s += `<clipPath id="well"><path d="${path(well)}"/></clipPath><g clip-path="url(#well)">` + fill(well, rad('wl', cx - 8, cy - 18, 150, [[0, blend(accent, 'fff4dc', 0.35)], [0.16, blend(line, accent, 0.75)], [0.42, blend(line, accent, 0.2)], [0.7, blend(base, line, 0.45)], [1, blend(base, CUT, 0.45)]], 190));
  let rings = ''; for (let r = 14; r < 190; r += 7.5) rings += `<circle cx="${cx - 8}" cy="${cy - 18}" r="${r}"/>`;
  let rays = ''; for (let i = 0; i < 48; i++) { const a = i * Math.PI / 24; rays += `<path d="M${cx - 8 + 26 * Math.cos(a)} ${cy - 18 + 26 * Math.sin(a)}L${cx - 8 + 220 * Math.cos(a)} ${cy - 18 + 220 * Math.sin(a)}"/>`; }
  s += `<g fill="none" stroke="${blend(base, CUT, 0.3)}" stroke-width="1.5" opacity="0.5">${rings}</g><g stroke="#${accent}" stroke-width="0.8" opacity="0.34">${rays}</g>`;
  s += fill(well, lin('ws', [[0, '#000006', 0.62], [0.2, '#000006', 0], [0.72, '#000006', 0], [1, '#000006', 0.45]])) + '</g>';
  for (const [x, y] of card(cx, cy, u, 5)) s += stud(x, y, 8.2, SET);

  const extra = `<filter id="soft8" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="7"/></filter><filter id="soft3" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="2.6"/></filter><clipPath id="pocket"><path d="${path(V)}"/></clipPath>`;
  const under = draw(s, extra), eye = B.icon === 'all-seeing-eye', inner = `<clipPath id="in"><path d="${path(inset(o, 27))}"/></clipPath>`, icon = eye ? `${inner}<g clip-path="url(#in)">${placed(B.icon, cx, cy - 4, 268)}</g>` : placed(B.icon, cx + (B.icon === 'quill-ink' ? 10 : 0), cy - 8, B.icon === 'quill-ink' ? 214 : 206);
  const shade = draw(`<g color="#000" fill="#000"><g transform="translate(5 8)" opacity="0.75" filter="url(#soft3)">${icon}</g><g stroke="${CUT}" stroke-width="22" stroke-linejoin="round" color="${CUT}" fill="${CUT}">${icon}</g></g>`, extra);
  const face = chisel(icon, id === 'gilded' ? STEEL : GOLD, 13, cy);
  // 7 the stone at the seal's foot
  const sx = cx, sy = cy + ht + 4, k = 25, st = [[0, -1.25], [0.8, -0.42], [0.8, 0.42], [0, 1.25], [-0.8, 0.42], [-0.8, -0.42]], at = (q) => st.map(([x, y]) => [sx + x * k * q, sy + y * k * q]), jewel = blend(line, accent, 0.55);
  const over = draw(`<g filter="url(#soft8)">${fill(at(1.5), '#' + accent, 0.5)}</g>` + fill(at(1.42), CUT) + bevel(at(1.32), at(1.12), SET) + bevel(at(1.12), at(1.0), SET, -1) + facets(at(0.94), jewel, 0.46) + fill([[sx - 8, sy - 13], [sx - 1, sy - 19], [sx + 1, sy - 6], [sx - 8, sy + 3]], '#ffffff', 0.55), extra);
  return { flat: flattened([under, shade, face, over]), width: W * S, height: H * S };
}

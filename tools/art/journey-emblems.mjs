// The emblems of the ranks, cut from metal: a shield that grows a pair of quills with every tier.
// node journey-emblems.mjs --out DIR [--size 400]
// Writes rank_<tier>.png with the pen nib in the field, rank_<tier>_n.png with an empty field, both lit and unlit (_off),
// and rank_1.png to rank_5.png, the numerals of the divisions, which lie over the empty field in the same place.
// Besides: reward_*.png, what missions and the pass give. Coins and crystals are engraved like the things on cards; packs
// and the finish of a card are small, since a shelf shows many of them at once.
// The shield fills the box of the emblem, 100 x 112 units; the picture is 240 x 176 and reaches past it: left 70, top 40.
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { placed } from './lib/icons.mjs';
import { cardBack, wrapper } from './lib/backs.mjs';
import { figure } from './lib/figure.mjs';
import { Noise } from './lib/rng.mjs';
import { CUT, bevel, darken, facing, fill, inset, lighten, metal, mix, path, stone, stroke, stud, tone } from './lib/metal.mjs';

export const BOX = { x: -70, y: -40, w: 240, h: 176 };
// colour, pairs of quills, crown, enamel of the field
export const TIERS = {
  bronze: { color: 'cc8047', quills: 0, crown: 0, enamel: '5a2a18' },
  silver: { color: 'c0cbe0', quills: 1, crown: 0, enamel: '2c3a66' },
  gold: { color: 'f0b63a', quills: 2, crown: 0, enamel: '8a1f2c' },
  platinum: { color: '5fd8cc', quills: 3, crown: 3, enamel: '0f4a5c' },
  diamond: { color: '86a8ff', quills: 4, crown: 5, enamel: '2a2f9c' },
  master: { color: 'cf78ff', quills: 5, crown: 7, enamel: '4a1688' },
};
const UNLIT = { color: '4c4f68', enamel: '15142a' };

// A quill that starts at (x, y) and runs to the upper right: barbs on both sides of its shaft, each barb a facet of its own.
// turn: degrees from level upward; flip mirrors it about the middle of the shield.
function quill(x, y, long, wide, turn, ramp, flip, shade = 0) {
  const a = -turn * Math.PI / 180, put = (u, v) => { const bow = 0.15 * long * Math.sin(Math.PI * Math.min(1, u / long) * 0.86), X = u, Y = v + bow; const px = x + X * Math.cos(a) - Y * Math.sin(a), py = y + X * Math.sin(a) + Y * Math.cos(a); return [flip ? 100 - px : px, py]; };
  const n = 20, half = (t) => wide * Math.min(1, 0.25 + t * 2.2) * (1 - t ** 2.3) ** 0.8, U = (t) => long * (0.2 + 0.8 * t);
  let bed = [], over = [], out = '';
  for (let i = 0; i <= n; i++) { const t = i / n; bed.push(put(U(t) + half(t) * 0.95, -half(t) - 0.6)); over.unshift(put(U(t) + half(t) * 0.75, half(t) * 0.8 + 0.6)); }
  out += `<path d="${path([...bed, put(long * 1.0, 0), ...over])}" fill="${CUT}" stroke="${CUT}" stroke-width="3.4" stroke-linejoin="round"/>`;
  for (const s of [-1, 1]) for (let i = 0; i < n; i++) {
    const t0 = i / n, t1 = (i + 1) / n, k = s < 0 ? 1 : 0.8, gap = s < 0 ? (i === 13 ? 0.62 : 1) : i === 9 || i === 15 ? 0.6 : 1, lean = 0.95 * gap;
    const q = [put(U(t0), 0), put(U(t1), 0), put(U(t1) + half(t1) * lean * k, s * half(t1) * k * gap), put(U(t0) + half(t0) * lean * k, s * half(t0) * k * gap)];
    const rim = s < 0 ? [q[3], q[2]] : [q[2], q[3]], lit = facing(...(flip ? rim.reverse() : rim)), c = tone(ramp, Math.max(-0.9, Math.min(0.95, lit * 0.72 + (i % 3 ? 0.05 : -0.13) + 0.1 * i / n - shade)));
    out += `<path d="${path(q)}" fill="${c}" stroke="${c}" stroke-width="0.3"/>`;
    out += `<path d="M${q[0]}L${q[3]}" stroke="${CUT}" stroke-opacity="0.5" stroke-width="0.45"/>`;
  }
  const shaft = Array.from({ length: 12 }, (_, i) => put(long * i / 11.4, 0));
  return out + `<path d="M${shaft.join('L')}" fill="none" stroke="${CUT}" stroke-width="2.6"/><path d="M${shaft.join('L')}" fill="none" stroke="${tone(ramp, 0.9)}" stroke-width="1.3"/>`;
}

const SHIELD = [[50, 6.7], [90, 17.9], [90, 59], [50, 107.5], [10, 59], [10, 17.9]];
const star = (x, y, n, r0, r1) => Array.from({ length: n * 2 }, (_, i) => { const r = i % 2 ? r1 : r0, a = i * Math.PI / n; return [x + Math.sin(a) * r, y - Math.cos(a) * r]; });

// The pen nib that gives the game its sign.
function nib(x, y, k, ramp) {
  const P = [[0, -1], [0.3, -0.86], [0.46, -0.1], [0, 1], [-0.46, -0.1], [-0.3, -0.86]].map(([a, b]) => [x + a * k, y + b * k]);
  return fill(inset(P, -k * 0.11), CUT) + bevel(P, P.map(([a, b]) => [x + (a - x) * 0.12, y + (b - y) * 0.5]), ramp) + `<path d="M${x} ${y - k * 0.02}V${y + k * 0.92}" stroke="${CUT}" stroke-width="${k * 0.09}"/><circle cx="${x}" cy="${y - k * 0.08}" r="${k * 0.13}" fill="${CUT}"/>`;
}

function crown(points, c, ramp) {
  const w = 13 + points * 2.1, y = 9, P = [];
  for (let i = 0; i < points * 2 - 1; i++) { const u = i / (points * 2 - 2) * 2 - 1; P.push([50 + u * w * 1.12, i % 2 ? y - 8 + Math.abs(u) * 3 : y - 22 + Math.abs(u) * 8]); }
  P.push([50 + w * 0.86, y + 6 + 2], [50, y + 2], [50 - w * 0.86, y + 6 + 2]);
  const cy = y - 2, inner = P.map(([a, b]) => [50 + (a - 50) * 0.78, cy + (b - cy) * 0.46]);
  return `<path d="${path(P)}" fill="${CUT}" stroke="${CUT}" stroke-width="5" stroke-linejoin="round"/>` + bevel(P, inner, ramp) + fill(inner, tone(ramp, 0.2)) + stud(50, y - 3, 4.2, stone(lighten(c, 0.1)), 1.3);
}

// The number of the division, 1 to 5, cut like an inscription: u wide strokes, h high, its middle at (x, y).
const I = (x, y, h, u) => [[-u, -h], [u, -h], [u, -h * 0.74], [u * 0.56, -h * 0.62], [u * 0.56, h * 0.62], [u, h * 0.74], [u, h], [-u, h], [-u, h * 0.74], [-u * 0.56, h * 0.62], [-u * 0.56, -h * 0.62], [-u, -h * 0.74]].map(([a, b]) => [x + a, y + b]);
const V = (x, y, h, u) => [[-u * 2.1, -h], [-u * 0.5, -h], [-u * 0.62, -h * 0.72], [0.1 * u, h * 0.22], [u * 0.86, -h * 0.72], [u * 0.74, -h], [u * 2.1, -h], [u * 1.72, -h * 0.72], [u * 0.34, h], [-u * 0.34, h], [-u * 1.72, -h * 0.72]].map(([a, b]) => [x + a, y + b]);
export function numeral(n, x, y, h = 17, c = 'fff0cf') {
  const u = h * 0.36, step = u * 2.25, signs = [, 'I', 'II', 'III', 'IV', 'V'][n].split(''), wide = signs.map((s) => (s === 'V' ? u * 4.3 : step)), ramp = metal(c);
  let at = x - wide.reduce((a, b) => a + b, 0) / 2, bed = '', top = '';
  signs.forEach((s, i) => { const P = (s === 'V' ? V : I)(at + wide[i] / 2, y, h, u); at += wide[i]; bed += `<path d="${path(P)}" fill="${CUT}" stroke="${CUT}" stroke-width="${h * 0.3}" stroke-linejoin="round"/>`; top += fill(P, tone(ramp, 0.55)) + bevel(P, inset(P, u * 0.26), ramp); });
  return bed + top;
}

// tier: a key of TIERS. plain: no nib, for the numeral. lit: false makes it the ink of a rank not reached yet.
export function emblem(tier, { plain = false, lit = true } = {}) {
  const T = TIERS[tier], c = lit ? T.color : UNLIT.color, ramp = metal(c), enamel = lit ? T.enamel : UNLIT.enamel, gold = metal(lit ? 'eaaa34' : '5a5d78');
  let s = '';
  const fan = { 1: [38], 2: [48, 24], 3: [58, 37, 16], 4: [64, 45, 27, 9], 5: [66, 49, 32, 15, -2] }[T.quills] ?? [];
  if (tier === 'master') { const a = star(50, 52, 16, 78, 50), b = star(50, 52, 16, 40, 40); s += `<path d="${path(a)}" fill="${CUT}" stroke="${CUT}" stroke-width="4" stroke-linejoin="round"/>` + bevel(a, b, gold); }
  for (const flip of [false, true]) fan.forEach((turn, i) => { s += quill(58 + i * 2, 64 + i * 3, 98 - i * 6.5, [0, 13, 12, 11, 10, 9.6][T.quills], turn, i % 2 ? ramp : metal(mix(c, 'fffaf0', lit ? 0.32 : 0.05)), flip, i * 0.06); });
  // the shield: bed, raised bar, sunk field in two halves, engraved rays that answer the lamp
  const field = inset(SHIELD, 10.8), mid = [50, field[0][1]], low = [50, field[3][1]];
  s += `<path d="${path(SHIELD)}" fill="${CUT}" stroke="${CUT}" stroke-width="6" stroke-linejoin="round"/>` + bevel(SHIELD, inset(SHIELD, 5), ramp, 1) + bevel(inset(SHIELD, 5), inset(SHIELD, 7.4), ramp, -1) + stroke(inset(SHIELD, 5), lighten(c, 0.8), 0.7, 0.8);
  s += fill(inset(SHIELD, 7.4), CUT) + bevel(inset(SHIELD, 8.6), field, gold, -1);
  s += fill([mid, field[1], field[2], low], mix(enamel, '07040f', 0.42)) + fill([mid, low, field[4], field[5]], lighten(enamel, 0.07));
  let rays = ''; for (let i = 0; i < 30; i++) { const a = i / 30 * Math.PI * 2 + 0.1; rays += `M${50 + Math.sin(a) * 14} ${50 - Math.cos(a) * 14}L${50 + Math.sin(a) * 70} ${50 - Math.cos(a) * 70}`; }
  s += `<clipPath id="f${tier}${plain}${lit}"><path d="${path(field)}"/></clipPath><g clip-path="url(#f${tier}${plain}${lit})"><path d="${rays}" stroke="${lighten(c, 0.2)}" stroke-opacity="${lit ? 0.3 : 0.16}" stroke-width="0.9"/><path d="${path(field)}" fill="none" stroke="${CUT}" stroke-opacity="0.55" stroke-width="7"/></g>`;
  if (!plain) s += nib(50, 53, 30, gold);
  for (const [x, y] of [[10, 17.9], [90, 17.9]]) s += stud(x, y, 4.6, gold);
  s += stud(50, 107, 8, stone(lit ? lighten(c, 0.05) : c), 1.15);
  return s + (T.crown ? crown(T.crown, c, gold) : stud(50, 7.5, 6, gold));
}

export const svg = (tier, size, o) => `<svg xmlns="http://www.w3.org/2000/svg" width="${Math.round(BOX.w * size / 100)}" height="${Math.round(BOX.h * size / 100)}" viewBox="${BOX.x} ${BOX.y} ${BOX.w} ${BOX.h}">${emblem(tier, o)}</svg>`;

const arg = (name, or) => { const i = process.argv.indexOf(`--${name}`); return i < 0 ? or : process.argv[i + 1]; };
if (arg('out')) {
  const folder = join(arg('out'), 'assets/ui/progress');
  await mkdir(folder, { recursive: true });
  for (const tier of Object.keys(TIERS)) for (const plain of [false, true]) for (const lit of [true, false])
    await sharp(Buffer.from(svg(tier, Number(arg('size', 250)), { plain, lit }))).png({ compressionLevel: 9 }).toFile(join(folder, `rank_${tier}${plain ? '_n' : ''}${lit ? '' : '_off'}.png`));
  const wrap = (inner) => `<svg xmlns="http://www.w3.org/2000/svg" width="${BOX.w * arg('size', 250) / 100}" height="${BOX.h * arg('size', 250) / 100}" viewBox="${BOX.x} ${BOX.y} ${BOX.w} ${BOX.h}">${inner}</svg>`;
  for (let n = 1; n <= 5; n++) await sharp(Buffer.from(wrap(numeral(n, 50, 50)))).png({ compressionLevel: 9 }).toFile(join(folder, `rank_${n}.png`));
  for (const [name, icon, stuff] of [['gold', 'coins', 'gold'], ['dust', 'crystal-growth', 'ice']]) {
    const n = 320, f = figure([{ svg: placed(icon, n / 2, n / 2, n * 0.9), mat: stuff, trim: stuff, size: 0.5, gap: 6 }], n, n, { noise: new Noise('reward'), unit: n / 420, hatch: 8 }), px = Buffer.alloc(n * n * 4);
    for (let i = 0; i < n * n; i++) { for (let k = 0; k < 3; k++) px[i * 4 + k] = 255 * Math.min(1, Math.max(0, f.rgb[i * 3 + k])); px[i * 4 + 3] = 255 * Math.min(1, f.alpha[i]); }
    await sharp(px, { raw: { width: n, height: n, channels: 4 } }).png({ compressionLevel: 9 }).toFile(join(folder, `reward_${name}.png`));
  }
  const high = 256, small = (p) => sharp(p.flat, { raw: { width: p.width, height: p.height, channels: 3 } }).resize({ height: high });
  for (const kind of ['standard', 'collection']) await small(wrapper(kind)).png({ compressionLevel: 9 }).toFile(join(folder, `reward_${kind}.png`));
  const wide = Math.round(high / 1.464), card = [[50, 1], [97, 22], [97, 124], [50, 145], [3, 124], [3, 22]].map(([x, y]) => [x * wide / 100, y * high / 146.4]), cut = (inner) => Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="${wide}" height="${high}">${inner}</svg>`);
  const back = await small(cardBack('gilded')).resize(wide, high).ensureAlpha().composite([{ input: cut(fill(card, '#fff')), blend: 'dest-in' }]).png().toBuffer();
  await sharp(back).composite([{ input: cut(fill(inset(card, 6), CUT, 0) + bevel(card, inset(card, 6), metal('eaaa34')) + bevel(inset(card, 6), inset(card, 10), metal('eaaa34'), -1)) }]).png({ compressionLevel: 9 }).toFile(join(folder, 'reward_finish.png'));
}

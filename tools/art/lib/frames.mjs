// Interface frames and icons: cut metal on dark lacquer, with corners scooped like a book cover's.
import sharp from 'sharp';
import { Resvg } from '@resvg/resvg-js';
import { NO_FONTS, placed } from './icons.mjs';
import { CUT, HAIRLINE, METALS, bar, bevel, fill, gem, inset, lighten, metal, mix, mounts, path, ring, scoop, stroke, stud } from './metal.mjs';

// margin and pad are fixed by the game; w, h the picture; c the corner; b the metal band
export const KINDS = {
  button: { m: 22, p: 7, w: 84, h: 60, c: 7.5, b: 3.6 },
  panel: { m: 28, p: 8, w: 96, h: 96, c: 10, b: 3.8 },
  modal: { m: 40, p: 12, w: 136, h: 136, c: 15, b: 5 },
  field: { m: 16, p: 4, w: 56, h: 44, c: 5, b: 2.6 },
  bar: { m: 12, p: 3, w: 44, h: 28, c: 3.6, b: 2 },
};

// Look: metal, colours of the plate from top to bottom, opacity of the plate.
const PLATES = {
  primary: ['gold', ['ffe49a', 'f3bd4c', 'bf7d28'], 1], secondary: ['steel', ['413b78', '28244f', '191634'], 0.97], danger: ['red', ['a62e40', '701a2b', '420b1a'], 0.98],
  ghost: [null, ['8a8fc0', '8a8fc0', '8a8fc0'], 0.07], option: ['cyan', ['273657', '1b2143', '11122a'], 0.97], track: ['ink', ['06050e', '0e0c1f', '1a1738'], 0.95],
};
for (const l of ['steel', 'gold', 'blue', 'red', 'green', 'orange', 'cyan', 'purple']) PLATES[l] = [l, [mix('262249', METALS[l], 0.05), '19162f', '100d22'], 0.97];

const gradient = (id, stops) => `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">${stops.map(([at, c, a = 1]) => `<stop offset="${at}" stop-color="${c}" stop-opacity="${a}"/>`).join('')}</linearGradient>`;
const soft = (id, r) => `<filter id="${id}" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="${r}"/></filter>`;
// Light falls on the upper edge of every frame and leaves the lower one.
const SHEEN = gradient('sheen', [[0, '#fff4dc', 0.24], [0.32, '#fff4dc', 0], [0.7, '#0a0210', 0], [1, '#0a0210', 0.16]]);
const sheen = (p, b) => `<path fill-rule="evenodd" d="${path(p)}${path(inset(p, b))}" fill="url(#sheen)"/>`;

// Drawn three times larger than asked, then reduced. dim: out of use.
async function draw(svg, w, h, scale = 1, dim = false) {
  const W = Math.round(w * scale), H = Math.round(h * scale), big = new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${W * 3}" height="${H * 3}" viewBox="0 0 ${w} ${h}">${svg}</svg>`, NO_FONTS).render().asPng();
  let im = sharp(big).resize(W, H, { kernel: 'lanczos3' });
  if (dim) im = im.modulate({ saturation: 0.25, brightness: 0.72 }).ensureAlpha().linear([1, 1, 1, 0.55], [0, 0, 0, 0]);
  return im.png({ compressionLevel: 9 });
}

export async function frame(kind, look, state, tag) {
  const K = KINDS[kind], [name, colours, opacity] = PLATES[look], { w, h, c, b } = K, i = K.p - 1.5;
  const hot = state === 'hover', down = state === 'pressed', ghost = look === 'ghost', loose = kind === 'bar' && look === 'gold', sunk = kind === 'field' || kind === 'bar';
  const tint = loose ? ['ffe9a6', 'f4bf52', 'b8741f'] : down ? colours.slice().reverse() : hot ? colours.map((v) => lighten(v, 0.12)) : colours;
  let s = `<defs>${gradient('plate', tint.map((v, k) => [k / 2, v.startsWith('#') ? v : `#${v}`]))}${SHEEN}${soft('soft', kind === 'modal' ? 3 : 1.7)}${gradient('hollow', [[0, '#000008', 0.55], [0.3, '#000008', 0]])}</defs>`;

  if (loose) {   // what fills a bar lies inside its rim
    const p = scoop(i + b, i + b, w - 2 * (i + b), h - 2 * (i + b), c * 0.7), gold = metal('gold');
    s += `${fill(p, 'url(#plate)')}${bevel(p, inset(p, 1), gold)}`;
    return draw(s, w, h, tag === '15' ? 1.5 : 1);
  }
  const p = scoop(i, i, w - 2 * i, h - 2 * i, c);
  if (!ghost && !sunk) s += `<g transform="translate(0 1)" filter="url(#soft)">${fill(p, '#000010', 0.6)}</g>`;
  if (hot) s += `<g filter="url(#soft)">${stroke(p, '#ffd070', 3.2, 0.8)}</g>`;
  s += fill(p, 'url(#plate)', ghost ? (hot ? 0.2 : down ? 0.26 : opacity) : opacity);
  if (ghost) {
    s += stroke(inset(p, 0.6), hot ? '#ffd98a' : '#a9aed8', 1.1, hot ? 0.85 : 0.45) + stroke(inset(p, b), hot ? '#ffd98a' : '#ffffff', 0.6, 0.14);
    return draw(s, w, h, tag === '15' ? 1.5 : 1, state === 'disabled');
  }
  if (sunk) s += fill(inset(p, b), 'url(#hollow)');
  s += bar(p, 0, b, hot ? lighten(METALS[name], 0.14) : name, { sunk: down ? -1 : 1, bed: sunk ? 0.5 : 0.8, crest: sunk ? 0.4 : 0.75 }) + sheen(p, b);
  if (!sunk) s += stroke(inset(p, b + 2), look === 'primary' ? '#6d410c' : hot ? HAIRLINE : lighten(METALS[name], 0.35), 0.7, look === 'primary' ? 0.5 : 0.34);
  if (kind === 'panel' || kind === 'modal') {
    const big = kind === 'modal', other = look === 'gold' ? 'steel' : 'gold';
    if (big) s += mounts(i, i, w - 2 * i, h - 2 * i, c, { d: b * 0.5, half: b * 0.64, long: 9, name: 'gold' });
    const o = c * (big ? 0.22 : 0.26), r = c * (big ? 0.36 : 0.36);
    for (const [x, y] of [[i + o, i + o], [w - i - o, i + o], [i + o, h - i - o], [w - i - o, h - i - o]]) s += stud(x, y, r, metal(other));
  }
  return draw(s, w, h, tag === '15' ? 1.5 : 1, state === 'disabled');
}

// Small things, on a grid of their own pixels.
const round = (x, y, r, n = 20) => Array.from({ length: n }, (_, k) => { const t = (k + 0.5) / n * 2 * Math.PI; return [x + Math.cos(t) * r, y + Math.sin(t) * r]; });
const NIGHT = '#0d0b1c', metalOf = (on) => (on ? 'gold' : 'steel');

const TICK = [[7.4, 13.6], [10.6, 10.8], [13.2, 14.2], [20.2, 6.6], [23.4, 9.8], [13.6, 21]];
const check = (on, dim) => {
  const p = scoop(3, 3, 22, 22, 4);
  return draw(fill(p, NIGHT) + bar(p, 0, 3, metalOf(on)) + (on ? fill(inset(TICK, -1.3), CUT) + bevel(TICK, inset(TICK, 1.5), metal('gold')) + fill(inset(TICK, 1.5), '#ffeec0') : ''), 28, 28, 1, dim);
};
const radio = (on, dim) => draw(fill(round(14, 14, 11), NIGHT) + bar(round(14, 14, 11.5), 0, 3, metalOf(on)) + (on ? stud(14, 14, 5.4, metal('gold')) : ''), 28, 28, 1, dim);
const toggle = (on, dim) => {
  const p = scoop(2, 4, 48, 20, 4.6);
  return draw(fill(p, on ? '#7a5418' : NIGHT) + bar(p, 0, 2.6, metalOf(on)) + stud(on ? 37 : 15, 14, 8.6, metal(metalOf(on))), 52, 28, 1, dim);
};
const knob = (hot, dim) => draw(stud(12, 12, 8.9, metal(hot ? 'f2cc72' : 'gold')) + gem([[12, 8.2], [15.8, 12], [12, 15.8], [8.2, 12]], hot ? 'ff5a5a' : '2f2450'), 24, 24, 1, dim);

function coin() {
  const rim = round(32, 32, 27, 28), quill = (x, y, c) => `<g color="${c}">${placed('quill', x, y, 33)}</g>`;
  return draw(bar(rim, 0, 7, 'gold', { bed: 1.6 }) + fill(inset(rim, 7), '#c78f34') + bevel(inset(rim, 7), inset(rim, 9), metal('gold'), -1) + quill(31.2, 31.2, '#5d3c10') + quill(32.8, 32.8, '#fbe3a6'), 64, 64);
}

// Three crystals: each has a lit, a middle and a shaded face.
function dust() {
  const shard = (x, y, long, wide, turn, c) => {
    const a = turn * Math.PI / 180, at = (u, v) => [x + Math.cos(a) * u - Math.sin(a) * v, y + Math.sin(a) * u + Math.cos(a) * v], up = -long, neck = -long * 0.66;
    const whole = [at(0, up), at(wide, neck), at(wide * 0.8, 0), at(0, wide * 0.7), at(-wide * 0.8, 0), at(-wide, neck)];
    const face = (p, t) => `<path d="${path(p)}" fill="${t}" stroke="${t}" stroke-width="0.3"/>`;
    return fill(inset(whole, -2), CUT) + face([at(0, up), at(-wide, neck), at(-wide * 0.25, neck * 0.9)], lighten(c, 0.85)) + face([at(0, up), at(-wide * 0.25, neck * 0.9), at(wide, neck)], lighten(c, 0.45))
      + face([at(-wide, neck), at(-wide * 0.25, neck * 0.9), at(-wide * 0.1, wide * 0.6), at(-wide * 0.8, 0)], lighten(c, 0.3)) + face([at(-wide * 0.25, neck * 0.9), at(wide, neck), at(wide * 0.8, 0), at(0, wide * 0.7), at(-wide * 0.1, wide * 0.6)], mix(c, '0a0418', 0.3));
  };
  return draw(shard(25, 50, 29, 7, -34, '2ba6c6') + shard(40, 50, 27, 7, 36, '2ba6c6') + shard(32, 54, 46, 9.5, 0, '35c4e0'), 64, 64);
}

export const SINGLES = {
  check_on: () => check(true), check_off: () => check(false), check_on_disabled: () => check(true, true), check_off_disabled: () => check(false, true),
  radio_on: () => radio(true), radio_off: () => radio(false), radio_on_disabled: () => radio(true, true), radio_off_disabled: () => radio(false, true),
  toggle_on: () => toggle(true), toggle_off: () => toggle(false), toggle_on_disabled: () => toggle(true, true), toggle_off_disabled: () => toggle(false, true),
  knob: () => knob(false), knob_hi: () => knob(true), knob_disabled: () => knob(false, true),
  icon_gold: coin, icon_dust: dust, header, board_frame: boardFrame, board_lane: () => lane(false), board_lane_focus: () => lane(true), board_strip: strip,
};

// Screen header: a dark rail with a gold edge. Ornaments stay in the lowest 10 pixels of the 120 pixel ends: the rest is stretched.
function header() {
  const w = 360, h = 72, rail = [[-20, 64.4], [w + 20, 64.4], [w + 20, 69], [-20, 69]];
  let s = `<defs>${gradient('plate', [[0, '#211c42'], [0.86, '#110e24'], [1, '#07060f']])}</defs><rect width="${w}" height="67" fill="url(#plate)"/>${bar(rail, 0, 4.6, 'gold')}`;
  for (const d of [1, -1]) {
    const x = d > 0 ? 92 : w - 92, wide = (at, r) => `<g transform="translate(${at} 66.8) scale(1.7 1)">${stud(0, 0, r, metal('gold'))}</g>`;
    s += wide(x - d * 15, 2.2) + wide(x + d * 15, 2.2) + wide(x, 3.7);
  }
  return draw(s, w, h);
}

// The board's border. The lanes begin 10 pixels from its edge: everything stays outside of that.
function boardFrame() {
  const w = 384, p = scoop(1.5, 1.5, w - 3, w - 3, 15, 7);
  let s = `<defs>${SHEEN}</defs>${bar(p, 0.4, 5, 'steel')}${sheen(p, 5)}${stroke(inset(p, 7), HAIRLINE, 0.9, 0.9)}${mounts(1.5, 1.5, w - 3, w - 3, 15, { d: 3, half: 3.4, long: 92, name: 'gold', n: 8, steps: 9 })}`;
  for (const [x, y] of [[8, 8], [w - 8, 8], [8, w - 8], [w - 8, w - 8]]) s += gem([[x, y - 5.6], [x + 5.6, y], [x, y + 5.6], [x - 5.6, y]], '35b8e0');
  return draw(s, w, w);
}

function lane(focus) {
  const w = 168, i = 4, p = scoop(i, i, w - 2 * i, w - 2 * i, 14, 6);
  let s = `<defs>${SHEEN}${soft('soft', 3.6)}</defs>`;
  if (focus) s += `<g filter="url(#soft)">${stroke(p, '#ffd070', 7, 0.75)}</g>`;
  s += bar(p, 0, focus ? 5 : 4, focus ? 'gold' : 'steel') + sheen(p, 4) + (focus ? stroke(inset(p, 7), HAIRLINE, 0.8, 0.6) : '');
  for (const [x, y] of [[9, 9], [w - 9, 9], [9, w - 9], [w - 9, w - 9]]) s += focus ? gem([[x, y - 5.4], [x + 5.4, y], [x, y + 5.4], [x - 5.4, y]], 'e8404c') : stud(x, y, 4.6, metal('gold'));
  return draw(s, w, w);
}

// Behind the lane's name. Small text runs from edge to edge, so a fine line at the very edge is all it gets.
function strip() {
  const w = 160, h = 44, p = scoop(0.8, 0.8, w - 1.6, h - 1.6, 8.4);
  let s = `<defs>${gradient('plate', [[0, '#1d2148'], [0.5, '#141530'], [1, '#0d0c20']])}</defs>${fill(p, 'url(#plate)', 0.95)}${bar(p, 0, 1.9, 'steel', { bed: 0.5 })}`;
  for (const [x, y] of [[4, 4], [w - 4, 4], [4, h - 4], [w - 4, h - 4]]) s += stud(x, y, 2.7, metal('gold'));
  return draw(s, w, h);
}

// All framed pictures that the game asks for.
export const FRAMES = [
  ...['primary', 'secondary', 'danger', 'ghost', 'option'].flatMap((l) => ['normal', 'hover', 'pressed', 'disabled'].map((s) => ['button', l, s])),
  ['field', 'steel', 'normal'], ['bar', 'track', 'normal'], ['bar', 'gold', 'normal'],
  ...['panel', 'modal'].flatMap((k) => ['steel', 'gold', 'blue', 'red', 'green', 'orange', 'cyan', 'purple'].map((l) => [k, l, 'normal'])),
];

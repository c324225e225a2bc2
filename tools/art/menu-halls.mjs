// The paintings behind the five further looks of the main menu, engraved like the tavern.
// node menu-halls.mjs --out DIR [--only NAME,NAME]
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { picture } from './lib/picture.mjs';
import { partOf } from './lib/poses.mjs';
import { PLACES } from './lib/scenery.mjs';
import { placed } from './lib/icons.mjs';
import { Noise } from './lib/rng.mjs';
import { clamp, mix, smooth } from './lib/raster.mjs';
import { MATERIALS, SURFACES, rgb } from './lib/palette.mjs';

const W = 1920, H = 1080, f = (v) => v.toFixed(1);
const part = (t, o) => ({ ...partOf(t, [0.5, 0.5, 0.2, 0], 'bark/brass'), ...o });
const mood = (...c) => ({ sky: c.slice(0, 3).map(rgb), light: rgb(c[3]), ink: rgb(c[4]), land: [rgb(c[5] ?? c[1]), rgb(c[6] ?? c[2])] });

MATERIALS.velvet = ['12030a', '4a0814', '98121f', 'd8352c', 'ff9a62'].map(rgb);
SURFACES.velvet = SURFACES.crimson;

// Cloth in n folds. edge(u) gives points from the hook to the hem; between two folds stays a line of ink.
function cloth(n, edge, gap = 0.012) {
  const line = (p) => p.map((q, i) => { if (!i) return `${f(q[0])} ${f(q[1])}`; const a = p[i - 1]; return `C${f(a[0])} ${f(a[1] + (q[1] - a[1]) * 0.45)} ${f(q[0])} ${f(q[1] - (q[1] - a[1]) * 0.45)} ${f(q[0])} ${f(q[1])}`; }).join('');
  let s = '';
  for (let i = 0; i < n; i++) {
    const a = edge(i / n + gap), b = edge((i + 1) / n - gap).reverse(), m = [(a.at(-1)[0] + b[0][0]) / 2, Math.max(a.at(-1)[1], b[0][1]) + 13];
    s += `M${line(a)}Q${f(m[0])} ${f(m[1])} ${line(b)}Z`;
  }
  return `<path d="${s}"/>`;
}

// Every hall is painted wide (1920 x 1080) and tall (1080 x 1920). Only the floor's name decides how it is laid ('castle', 'hall', 'library':
// flagstones, 'deck': boards), so the places below stand in for those of the cards while this program runs.
const halls = {
  // The square before the gate, an hour after sunrise. The ranks of the deck stand on its steps.
  plaza(w = W, h = H) {
    const tall = h > w, u = tall ? h / 1080 : 1, y0 = tall ? 0.318 : 0.43;
    PLACES.castle = (c) => {
      const tower = (x, k, top) => { const b = k * w, t = top * h, q = b / 7; let s = `M${f(x * w - b / 2)} ${h}V${f(t + q * 2)}H${f(x * w - b / 2 - q * 0.7)}V${f(t)}`; for (let i = 0; i < 4; i++) s += `h${f(q * 1.2)}v${f(q)}h${f(q)}v${f(-q)}`; s += `h${f(q * 0.9 - q * 1.3)}V${f(t + q * 2)}H${f(x * w + b / 2)}V${h}Z`; return `<path d="${s}"/>` + placed('flying-flag', x * w + b * 0.22, t - b * 0.42, b * 0.95); };
      return [
        [c.ridge(y0 - 0.1, 0.07, 2.2), 0.06],
        [c.row(['white-tower', 'elven-castle', 'church', 'clock-tower'], y0 - 0.02, tall ? 0.2 : 0.1, tall ? 6 : 12) + c.ridge(y0 - 0.015, 0.012, 5), 0.2],
        [tower(tall ? 0.54 : 0.47, tall ? 0.11 : 0.062, y0 - (tall ? 0.135 : 0.27)) + tower(tall ? 0.88 : 0.63, tall ? 0.11 : 0.062, y0 - (tall ? 0.135 : 0.27)) + `<path fill-rule="evenodd" d="M${f(w * (tall ? 0.54 : 0.47))} ${h}V${f(h * (y0 - (tall ? 0.07 : 0.15)))}H${f(w * (tall ? 0.88 : 0.63))}V${h}ZM${f(w * (tall ? 0.64 : 0.515))} ${h}V${f(h * (y0 - (tall ? 0.022 : 0.055)))}a${f(w * (tall ? 0.07 : 0.035))} ${f(w * (tall ? 0.07 : 0.035))} 0 0 1 ${f(w * (tall ? 0.14 : 0.07))} 0V${h}Z"/>` + Array.from({ length: 9 }, (_, i) => `<rect x="${f(w * (tall ? 0.6 + i * 0.0262 : 0.503 + i * 0.0112))}" y="${f(h * (y0 - (tall ? 0.07 : 0.15)) - 15 * u)}" width="${f(12 * u)}" height="${f(20 * u)}"/>`).join(''), 0.44],
        [c.rect(y0) + (tall ? [0.1, 0.27, 0.41] : [0.36, 0.41, 0.7, 0.8, 0.9]).map((x) => `<rect x="${x * w - 3}" y="${(y0 - (tall ? 0.17 : 0.26)) * h}" width="6" height="${h}"/>` + placed('vertical-banner', x * w + 1, (y0 - (tall ? 0.115 : 0.18)) * h, 130 * u)).join(''), 0.6],
      ];
    };
    return picture('plaza', { place: 'castle', mood: mood('22306e', 'b05a7c', 'ffbe72', 'fff2c2', '160d2a', '6a3d6c', 'ffb06c'), disc: 'sun', sun: [tall ? 0.71 : 0.55, y0 - (tall ? 0.088 : 0.19), tall ? 0.085 : 0.045], unit: tall ? 1.7 : 1.55, ground: y0, pose: 'hall', shadow: false, lines: 'rays', sightline: [tall ? 0.71 : 0.55, y0 - (tall ? 0.079 : 0.17)], glow: 'ffb070', parts: [] }, w, h);
  },
  // A theatre before the curtain falls. Painted hills, velvet, boards.
  stage(w = W, h = H) {
    const tall = h > w, ground = tall ? 0.46 : 0.575, X = tall ? 0.56 : 1, Y = tall ? 1.36 : 1, at = (d, [x, y]) => [d > 0 ? x * X : w - x * X, y * Y];
    PLACES.deck = (c) => [
      [c.ridge(ground - 0.115, 0.07, 2.6), 0.08], [c.row(['elven-castle', 'white-tower'], ground - 0.075, 0.09 / X, 7, [0.34, 0.66]) + c.ridge(ground - 0.085, 0.05, 3), 0.24],
      [c.row(['oak', 'pine-tree', 'oak'], ground, 0.13 / X, 12, [0.3, 0.7]) + c.ridge(ground - 0.015, 0.012, 4), 0.5],
    ];
    const side = (d) => cloth(9, (q) => [[q * 560 - 30, 40], [q * 235 - 30, 520], [q * 300 - 30, 790]].map((p) => at(d, p)));
    const back = (d) => cloth(5, (q) => [[300 + q * 330, 40], [330 + q * 70, 470], [330 + q * 90, 690]].map((p) => at(d, p)));
    let swags = '', fringe = '';
    for (let i = 0; i < 5; i++) { const x = (i + 0.5) * w / 5, r = w / 10 + 14;
      for (let k = 0; k < 5; k++) { const a = 1 - k * 0.17, b = a - 0.15, dy = (t) => 26 + 150 * t * (i === 2 ? 0.72 : 1), q = (t) => `${f(x - r * (0.72 + 0.28 * t))} -10Q${f(x)} ${f(dy(t) * 2)} ${f(x + r * (0.72 + 0.28 * t))} -10`; swags += `<path d="M${q(a)}L${f(x + r * (0.72 + 0.28 * b))} -10Q${f(x)} ${f(dy(b) * 2)} ${f(x - r * (0.72 + 0.28 * b))} -10Z"/>`; }
      const dy = 26 + 150 * (i === 2 ? 0.72 : 1); fringe += `<path fill="none" stroke="#fff" stroke-width="15" stroke-dasharray="6 2.2" d="M${f(x - r)} -4Q${f(x)} ${f(dy * 2 + 16)} ${f(x + r)} -4"/>`; }
    const hung = (d, svg) => `<g transform="translate(${d > 0 ? 0 : w} ${520 * Y - 520}) scale(${d * X} 1)">${svg}</g>`;
    const tie = (d) => hung(d, '<path d="M-38 492Q92 560 214 500L220 536Q92 600 -38 530Z"/>');
    const tassel = (d) => hung(d, '<circle cx="214" cy="545" r="13"/><path d="M201 562h26l9 74q-22 10 -44 0Z"/>');
    const velvet = { mat: 'velvet', trim: 'velvet', gap: 6, hole: 0, rim: 0.12 };
    return picture('playhouse', { place: 'deck', mood: mood('1a1236', '7c2f4c', 'ffae5e', 'fff0be', '12060f', '6a2a34', 'f0a060'), disc: 'sun', sun: [0.5, ground - 0.175, 0.085 / X], unit: 1.55, ground, pose: 'hall', shadow: false, lines: 'rays', sightline: [0.5, ground - 0.175], glow: 'ffd080', parts: [
      { ...velvet, svg: back(1) + back(-1), size: 0.5, lift: -0.42 }, { ...velvet, svg: side(1) + side(-1), size: 0.8, lift: -0.25 }, { svg: tie(1) + tie(-1), mat: 'gold', size: 0.3, hole: 0, gap: 2 }, { svg: tassel(1) + tassel(-1), mat: 'gold', size: 0.2, hole: 0, gap: 1 },
      { ...velvet, svg: swags, size: 0.5, lift: -0.26 }, { svg: fringe, mat: 'gold', size: 0.12, hole: 0, gap: 1, line: 0.7 } ] }, w, h);
  },
  // A room high above the town, where somebody reads the cards by starlight.
  reading(w = W, h = H) {
    const tall = h > w, ground = tall ? 0.5 : 0.6, foot = (ground - 0.0075) * h, low = tall ? 380 : 120;
    const arch = (x, b, y0, y1) => `M${x - b} ${y1}V${y0 + b * 1.5}Q${x - b} ${y0 + b * 0.6} ${x} ${y0}Q${x + b} ${y0 + b * 0.6} ${x + b} ${y0 + b * 1.5}V${y1}Z`;
    PLACES.library = (c) => {
      const xs = tall ? [0.5] : [0.5, 0.185, 0.815], bs = [430, 118, 118], ys = [tall ? 60 : -150, low, low];
      return [
        [c.row(['clock-tower', 'church', 'elven-castle'], ground, tall ? 0.18 : 0.1, tall ? 6 : 9) + c.ridge(ground - 0.015, 0.02, 4), 0.34],
        [`<path fill-rule="evenodd" d="M-9 -9H${w + 9}V${h}H-9Z${xs.map((x, i) => arch(x * w, bs[i], ys[i], foot)).join('')}"/>`, 0.72],
        [`<g fill="none" stroke="#fff" stroke-width="9">${xs.slice(1).map((x) => `<path d="M${x * w} ${low}V${foot}M${x * w - 118} 330h236M${x * w - 118} 480h236"/>`).join('')}</g>`, 0.8],
        [[[0, 0.105], [0.895, 1]].map(([a, b]) => [0.2, 0.33, 0.46].map((y) => { let s = `<rect x="${a * w}" y="${y * h}" width="${(b - a) * w}" height="10"/>`, x = a * w + 6; while (x < b * w - 18) { const k = 12 + ((x * 7919) % 17), t = 66 + ((x * 104729) % 40); s += `<rect x="${x}" y="${y * h - t}" width="${k - 2.5}" height="${t}"/>`; x += k; } return s; }).join('')).join(''), 0.9],
      ];
    };
    return picture('reading', { place: 'library', mood: mood('0a0630', '3b2596', 'a77cf0', 'f1e2ff', '0a0620', '2e2064', '8f6be0'), disc: 'moon', sun: [0.5, 0.2, 0.001], unit: 1.55, ground, pose: 'hall', shadow: false, lines: 'rings', sightline: [0.5, 0.44], glow: 'b78cff', fx: ['stars:130'], where: (x, y) => y < h * 0.5 && Math.abs(x - w / 2) < 400, parts: [
      ...(tall ? ['@.1,.455,.15', '@.9,.455,.15 ~'] : ['@.07,.545,.11', '@.93,.545,.11 ~']).map((p) => part(`lit-candelabra brass/gold ${p}`)) ] }, w, h);
  },
  // A museum at night: the moon through high windows, other cases asleep along the walls.
  museum(w = W, h = H) {
    const tall = h > w, cx = tall ? 0.5 : 0.609, ground = tall ? 0.47 : 0.7, foot = (ground - 0.1 * 1080 / h) * h, step = 0.165 * 1920 / w;
    PLACES.hall = (c) => {
      const xs = [-3, -2, -1, 1, 2, 3].map((k) => cx + k * step);
      const arch = (x, b, y0, y1) => `M${x - b} ${y1}V${y0 + b}A${b} ${b} 0 0 1 ${x + b} ${y0 + b}V${y1}Z`;
      return [
        [`<path fill-rule="evenodd" d="M-9 -9H${w + 9}V${h}H-9Z${[...xs, cx].map((x) => arch(x * w, 112, 70, foot)).join('')}"/>`, 0.52],
        [`<g fill="none" stroke="#fff" stroke-width="6">${[...xs, cx].map((x) => `<path d="M${x * w} 70V${foot}M${x * w - 112} 250h224M${x * w - 112} 420h224"/>`).join('')}</g>`, 0.6],
        [[...xs, cx + step * 4].map((x) => { const q = (x - step / 2) * w; return `<path d="M${q - 22} -9h44V${ground * h - 11}h12v16h-68v-16h12Z"/>`; }).join('') + `<rect x="-9" y="-9" width="${w + 18}" height="44"/>`, 0.7],
      ];
    };
    return picture('museum', { place: 'hall', mood: mood('04102c', '0f3558', '4f9db8', 'd8f4ff', '040a18', '12304a', '5c9cb4'), disc: 'moon', sun: [cx - (tall ? 0.29 : 0.33), tall ? 0.13 : 0.2, tall ? 0.07 : 0.04], unit: 1.55, ground, pose: 'hall', shadow: false, lines: 'flow', sightline: [cx, 0.42], glow: '78c8e0', parts: [] }, w, h);
  },
  // Green cloth seen from above, cut in six-sided rings around the place where Play lies.
  cloth(w = W, h = H) {
    const tall = h > w, cx = tall ? w / 2 : 1356, cy = tall ? 1104 : 513, R = tall ? 430 : 620, noise = new Noise('baize'), F = new Uint8ClampedArray(w * h * 3);
    const inks = ['03100e', '07261f', '0d4536', '1c7454', '7cc089'].map(rgb), wood = ['0b0508', '2a120c', '56280f', '9a5a22', 'e8b060'].map(rgb), edge = 11;
    for (let y = 0; y < h; y++) for (let x = 0; x < w; x++) {
      const i = (y * w + x) * 3, dx = Math.abs(x - cx), dy = Math.abs(y - cy), hex = Math.max(dx * 1.1547, dy + dx * 0.57735), r = Math.hypot(dx, dy), c = noise.fbm(x / 260, y / 200, 4), g = noise.fbm(x / 5, y / 4, 2);
      const border = Math.min(x, y, w - 1 - x, h - 1 - y), onWood = border < edge;
      let t = 0.1 + 0.74 * Math.exp(-((r / R) ** 2) * 1.5) + 0.13 * Math.exp(-(((x - w * 0.18) / 560) ** 2 + ((y - h * 0.3) / 420) ** 2)) + c * 0.1 + g * 0.07, ph = hex / 11 + c * 0.9, ink = inks;
      if (onWood) { ink = wood; t = 0.22 + 0.3 * smooth(0, 1, 1 - r / 1500) + noise.fbm(x / (y < edge || y > h - edge ? 160 : 7), y / (y < edge || y > h - edge ? 7 : 160), 3) * 0.5 + (x < edge || y < edge ? 0.12 : -0.06); ph = border / 5 + c * 2; }
      else t -= 0.2 * smooth(70, edge, border);
      const tri = Math.abs((ph - Math.floor(ph)) * 2 - 1), q = clamp(t, 0, 0.985) * 4, qi = Math.floor(q), cut = smooth(0.2, 0.8, (q - qi) * 1.4 - 0.2 + (tri - 0.5) * 0.7);
      for (let k = 0; k < 3; k++) F[i + k] = 255 * mix(ink[qi][k], ink[qi + 1][k], cut);
    }
    return { flat: F, width: w, height: h };
  },
};

const arg = (k) => { const i = process.argv.indexOf(`--${k}`); return i < 0 ? null : process.argv[i + 1]; };
const out = arg('out'), names = Object.keys(halls).flatMap((n) => [n, `${n}-tall`]), only = arg('only')?.split(',') ?? names;
if (!out || only.some((n) => !names.includes(n))) { console.error(`usage: node menu-halls.mjs --out DIR [--only NAME,NAME]\nnames: ${names.join(' ')}`); process.exit(2); }
const folder = join(out, 'assets/ui/menu');
await mkdir(folder, { recursive: true });
for (const name of only) {
  const tall = name.endsWith('-tall'), p = halls[name.replace('-tall', '')](tall ? H : W, tall ? W : H);
  await sharp(p.flat, { raw: { width: p.width, height: p.height, channels: 3 } }).webp({ quality: 84 }).toFile(join(folder, `${name.replace('-', '_')}.webp`));
}

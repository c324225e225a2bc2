// Card backs and pack wrappers: one emblem, one metal, one ink each.
import { picture } from './picture.mjs';
import { rgb } from './palette.mjs';
import { mix } from './raster.mjs';
import { placed } from './icons.mjs';
import { word } from './logo.mjs';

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

export function wrapper(kind, w = 512, h = 800) {
  const B = KINDS[kind] ?? FINISHES[kind] ?? BACKS[kind], x = w / 2, y = h * 0.5, title = word('Quillmark', 0, 0, 0.44), ox = (w - title.width) / 2 - 3;
  let crimp = '';
  for (let i = 0; i < 32; i++) crimp += `<rect x="${i * 16 + 2}" y="0" width="9" height="30"/><rect x="${i * 16 + 2}" y="${h - 30}" width="9" height="30"/>`;
  return picture(`pack ${kind}`, {
    place: 'sky', mood: air(B.colors), disc: 'none', sun: [0.5, 0.46, 0.1], lines: 'rays', pose: 'pack', shadow: false, dim: 0.85, sightline: [0.5, 0.5], glow: B.colors[2], fx: ['rays:60', 'stars:50'], unit: 0.8,
    parts: [
      { svg: crimp, mat: B.metal, ...plain, line: 0.3, lift: -0.08 }, { svg: band(26, 54, w - 52, h - 108, 40, 11), mat: B.metal, ...plain }, { svg: band(44, 72, w - 88, h - 144, 32, 4), mat: B.second, ...plain, line: 0.6 },
      { svg: quad(w, h, (a, b, dx, dy) => gem(a + dx * 42, b + dy * 70, 15)) + gem(x, 208, 13, 1.7) + gem(x, h - 208, 13, 1.7), mat: B.second, ...plain },
      { svg: hoop(x, y, 168, 14), mat: B.second, ...plain }, { svg: placed(B.icon, x, y, 300), mat: B.metal, trim: B.second, size: 0.56 },
      { svg: word('Quillmark', ox, h - 116, 0.44).svg, mat: 'gold', ...plain, lift: 0.08 },
    ],
  }, w, h);
}

export const manifest = (id) => ({ name: { en: BACKS[id].en, es: BACKS[id].es }, base_color: BACKS[id].colors[0], back_style: { color_a: BACKS[id].colors[0], color_b: BACKS[id].colors[1], accent: BACKS[id].colors[2] }, layers: [{ name: 'Back', art: 'back.webp', depth: 0 }] });

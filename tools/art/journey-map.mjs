// The valley of Tessark as a field map, engraved like every other picture of the game.
// node journey-map.mjs --out DIR [--only wide|tall]
// The land is made around the path: nodes, their names and the road stay free, whatever their number.
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { boxOf, mask, placed } from './lib/icons.mjs';
import { figure } from './lib/figure.mjs';
import { Noise, Rng } from './lib/rng.mjs';
import { blur, clamp, distance, mix, smooth } from './lib/raster.mjs';
import { rgb } from './lib/palette.mjs';

// Every layout: size, number of nodes in each region, which way the regions lie, where the land begins, river and sea.
const NODES = [3, 3, 2, 3, 3];
const LAYOUTS = {
  wide: { w: 1376, h: 886, sky: 84, kettle: [84, 330, 150, 262, [84, 120, 60], [84, 200, 84], [84, 280, 118]], river: [[640, 60, 5], [600, 210, 8], [628, 400, 12], [770, 500, 15], [846, 640, 19], [850, 780, 26], [980, 838, 36], [1130, 838, 50], [1400, 850, 90]], slag: [[84, 70, 7], [70, 170, 9], [24, 300, 11], [26, 470, 10], [120, 570, 10], [60, 690, 11], [40, 800, 12], [130, 900, 14]] },
  tall: { w: 944, h: 1250, sky: 54, kettle: [74, 205, 118, 176, [74, 80, 44], [74, 150, 88]], river: [[960, 505, 8], [760, 490, 10], [560, 512, 13], [300, 508, 16], [60, 560, 18], [30, 720, 22], [140, 770, 24], [420, 752, 26], [700, 764, 30], [900, 790, 40], [925, 980, 54], [900, 1270, 90]], slag: [[70, 60, 7], [40, 120, 9], [100, 215, 10], [420, 236, 10], [700, 244, 10], [960, 236, 12]] },
};

// Inks of the land from shadow to light, how hilly it is, and what stands on it: [icons, material/trim, size, count, near].
// near: 'boss' stands at the region's last node, 'first' at its first one; a number is a share of the way between them.
const REGIONS = [
  { inks: ['090b1a', '1b2442', '3a4670', '7f88a8', 'ecdcc0'], hills: 1.6, things: [
    [['peaks'], 'stone/ivory', 132, 3, 0.5], [['peaks'], 'stone/ivory', 92, 4, 0.8], [['dolmen'], 'stone/stone', 70, 1, 'boss'], [['rock', 'stone-pile'], 'stone/stone', 46, 6], [['burning-tree'], 'flame/flame', 44, 3, 0.2]] },
  { inks: ['150b16', '45272f', '85563a', 'cb9a58', 'ffe8b2'], hills: 0.5, things: [
    [['guarded-tower'], 'steel/crimson', 128, 2, 'flank'], [['barracks-tent'], 'crimson/gold', 84, 3, 0.45], [['windmill'], 'ivory/crimson', 100, 1, 'first'], [['hut', 'huts-village'], 'ivory/crimson', 66, 3, 0.1], [['wheat'], 'gold/gold', 36, 14, 0.1], [['flying-flag'], 'crimson/gold', 40, 2, 'boss'], [['fruit-tree'], 'moss/bark', 46, 6]] },
  { inks: ['05100e', '13352b', '33683c', '84aa52', 'f0f6b4'], hills: 0.7, things: [
    [['oak'], 'moss/bark', 134, 1, 0.5], [['willow-tree'], 'leaf/bark', 104, 5], [['oak'], 'moss/bark', 100, 6, 'boss'], [['hobbit-dwelling', 'mushroom-house'], 'bark/gold', 62, 2, 'first'], [['reed', 'high-grass'], 'leaf/leaf', 42, 9], [['mushrooms-cluster', 'lily-pads'], 'moss/hide', 36, 5]] },
  { inks: ['120907', '3e2019', '7c442e', 'c4804c', 'ffdcae'], hills: 0.8, things: [
    [['factory'], 'iron/copper^', 134, 2, 'flank'], [['refinery'], 'iron/copper^', 108, 1, 0.5], [['factory'], 'iron/copper^', 92, 3, 0.6], [['furnace'], 'copper/flame^', 60, 3, 'first'], [['gears', 'mine-wagon', 'barrel'], 'brass/iron', 44, 8, 0.2]] },
  { inks: ['0a0718', '261c50', '4e3d90', '9689d0', 'f2e6ff'], hills: 0.6, things: [
    [['clock-tower'], 'shroud/bone^', 132, 1, 'first'], [['church'], 'shroud/bone^', 108, 1, 0.2], [['family-house', 'medieval-village-01', 'spooky-house'], 'shroud/bone^', 84, 7, 0.25], [['pine-tree'], 'pelt/ink', 74, 14, 'boss'], [['dead-wood'], 'shroud/ink', 74, 2, 'boss'], [['old-lantern'], 'gold/gold^', 42, 4, 0.5], [['tombstone'], 'bone/bone', 36, 4, 0.7]] },
];
const WATER = ['040d1c', '0d2c4c', '22618a', '6bb8ce', 'ecfdff'].map(rgb), SLAG = ['1c0608', '7c1a10', 'e0531c', 'ffb23e', 'fff6c4'].map(rgb), NIGHT = ['05061a', '0d1436', '23386e', '5c86b4', 'ffe9bc'].map(rgb);

// Where the game puts the nodes: the same rule as on the screen.
export function points({ w, h }, tall) {
  return NODES.map((n, i) => Array.from({ length: n }, (_, j) => {
    let t = (j + 0.5) / n; if (i % 2) t = 1 - t;
    const wiggle = n === 1 ? 0 : j % 2 ? -0.16 : 0.16, R = NODES.length;
    return tall ? { x: 90 + (w - 180) * t, y: h / R * (i + 0.5) - 6 + h / R * wiggle * 0.4, r: j === n - 1 ? 66 : 52 }
      : { x: w / R * (i + 0.5 + wiggle), y: 70 + (h - 140) * t, r: j === n - 1 ? 66 : 52 };
  }));
}

// A soft line through points [x, y, half width], in short steps.
function flow(p, step = 6) {
  const out = [];
  for (let i = 0; i + 1 < p.length; i++) {
    const a = p[Math.max(0, i - 1)], b = p[i], c = p[i + 1], d = p[Math.min(p.length - 1, i + 2)], n = Math.max(2, Math.round(Math.hypot(c[0] - b[0], c[1] - b[1]) / step));
    for (let k = 0; k < n; k++) { const t = k / n, t2 = t * t, t3 = t2 * t; out.push([0, 1, 2].map((q) => 0.5 * (2 * b[q] + (c[q] - a[q]) * t + (2 * a[q] - 5 * b[q] + 4 * c[q] - d[q]) * t2 + (3 * b[q] - a[q] - 3 * c[q] + d[q]) * t3))); }
  }
  return out;
}
const bed = (line) => line.map(([x, y, r]) => `<circle cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" r="${r.toFixed(1)}"/>`).join('');

// Things find their places: far from nodes, names, road and each other.
function settle(L, tall, rng, nodes, wet) {
  const { w, h, sky } = L, R = REGIONS.length, taken = L.kettle.slice(4).map((q) => q), all = nodes.flat(), out = REGIONS.map(() => []);
  for (const n of all) taken.push([n.x, n.y, n.r + 4], [n.x - 62, n.y + n.r + 24, 26], [n.x, n.y + n.r + 24, 28], [n.x + 62, n.y + n.r + 24, 26]);
  for (let i = 1; i < all.length; i++) for (let k = 1; k < 12; k++) taken.push([mix(all[i - 1].x, all[i].x, k / 12), mix(all[i - 1].y, all[i].y, k / 12), 13]);
  REGIONS.forEach((region, i) => {
    const box = tall ? [0, h / R * i, w, h / R] : [w / R * i, 0, w / R, h], own = nodes[i], first = own[0], boss = own[own.length - 1];
    for (const [icons, stuff, size, count, near] of region.things) for (let k = 0; k < count; k++) {
      const s = size * rng.range(0.88, 1.12), id = icons[k % icons.length], b = boxOf(id), sw = s * b.w / Math.max(b.w, b.h), sh = s * b.h / Math.max(b.w, b.h), r = s * 0.42;
      const aim = near === undefined || near === 'flank' ? null : near === 'boss' ? boss : near === 'first' ? first : { x: mix(first.x, boss.x, near), y: mix(first.y, boss.y, near) };
      let best = near === 'flank' ? [boss.x + (k ? 1 : -1) * (boss.r + s * 0.34), boss.y + boss.r - sh * 0.56] : null, cost = 1e9;
      if (!best) for (let q = 0; q < 260; q++) {
        const x = box[0] + rng.range(0.02, 0.98) * box[2], y = box[1] + rng.range(0.02, 0.98) * box[3];
        if (y - sh / 2 < sky * 0.62 || y + sh / 2 > h - 6 || x < sw * 0.4 || x > w - sw * 0.4) continue;
        const over = taken.reduce((m, t) => Math.max(m, t[2] + r - Math.hypot(t[0] - x, t[1] - y)), 0);
        const damp = (k) => wet[Math.round(clamp(y + sh * k, 0, h - 1)) * w + Math.round(x)] > 0.2;
        if (over > r * 0.3 || damp(0.4) || damp(0) || damp(0.6)) continue;
        const c = over * 3 + (aim ? Math.hypot(aim.x - x, aim.y - y) : rng.range(0, 60));
        if (c < cost) { cost = c; best = [x, y]; }
      }
      if (!best) continue;
      taken.push([...best, r]);
      out[i].push({ id, x: best[0], y: best[1], s, foot: best[1] + sh / 2, sw, stuff, flip: best[0] > box[0] + box[2] / 2 });
    }
  });
  return out.flat();
}

// The Kettle: a mountain that boils over. x, y: its middle and its foot.
const kettle = (x, y, a, h) => `<path d="M${x - a} ${y}Q${x - a * 0.42} ${y - h * 0.3} ${x - a * 0.24} ${y - h}L${x - a * 0.1} ${y - h * 0.93}L${x + a * 0.06} ${y - h * 0.95}L${x + a * 0.22} ${y - h * 0.99}Q${x + a * 0.44} ${y - h * 0.32} ${x + a} ${y}Q${x} ${y + h * 0.1} ${x - a} ${y}Z"/>`;
const ridges = (x, y, a, h) => [-0.62, -0.36, 0.16, 0.4, 0.66].map((k) => `<path d="M${x + k * a * 0.28} ${y - h * 0.84}Q${x + k * a * 0.4} ${y - h * 0.4} ${x + k * a * 1.1} ${y - h * 0.03}Q${x + k * a * 0.62} ${y - h * 0.4} ${x + k * a * 0.28 + 5} ${y - h * 0.84}Z"/>`).join('');

export function map(kind) {
  const L = LAYOUTS[kind], tall = kind === 'tall', { w, h, sky } = L, n = w * h, rng = new Rng(`valley ${kind}`), noise = new Noise('tessark'), R = REGIONS.length;
  const nodes = points(L, tall), river = mask(bed(flow(L.river)), w, h), slag = mask(bed(flow(L.slag)), w, h);
  const px = new Float32Array(n * 3), H = new Float32Array(n), inks = REGIONS.map((r) => r.inks.map(rgb));
  const road = mask(nodes.flat().map((p, i, a) => (i ? `<path d="M${a[i - 1].x} ${a[i - 1].y}L${p.x} ${p.y}" stroke="#fff" stroke-width="34"/>` : '') + `<circle cx="${p.x}" cy="${p.y}" r="${p.r * 1.15}"/>`).join(''), w, h), trodden = blur(road, w, h, 26);
  const banks = blur(river, w, h, 16), hot = blur(slag, w, h, 18), where = new Float32Array(n);
  for (let y = 0; y < h; y++) for (let x = 0; x < w; x++) {   // the lie of the land
    const i = y * w + x, wob = noise.fbm(x / 150 + 3, y / 150, 3) * 0.7, u = clamp((tall ? y / h : x / w) * R + wob - 0.5, 0, R - 1.001), a = Math.floor(u), t = smooth(0.3, 0.7, u - a);
    where[i] = a + t;
    const steep = mix(REGIONS[a].hills, REGIONS[a + 1].hills, t);
    H[i] = (noise.fbm(x / 210, y / 150, 4) * 70 + noise.ridge(x / 170 + 9, y / 120, 3) * 30 * steep) * (1 - 0.6 * trodden[i]) - banks[i] * 26 - hot[i] * 16;
  }
  const fromWater = distance(river.map((v) => 1 - v), w, h), inWater = distance(river, w, h), inSlag = distance(slag, w, h), per = 6.4;
  for (let y = 0; y < h; y++) for (let x = 0; x < w; x++) {
    const i = y * w + x, xx = x ? i - 1 : i, yy = y ? i - w : i, dx = H[i] - H[xx], dy = H[i] - H[yy];
    // one lamp, up and to the left; the land is quiet where the road runs and sinks into the night at the rim
    const facing = (dx * 0.55 + dy * 0.835) / Math.sqrt(dx * dx + dy * dy + 1.5), far = smooth(sky + 190, sky, y), c = noise.fbm(x / 60, y / 40 + 8, 3);
    let t = 0.34 + facing * 0.34 + c * 0.16 + far * 0.1 - trodden[i] * 0.03 - 0.1 * smooth(0.5, 1, y / h);
    const wet = river[i], glow = slag[i], a = Math.min(R - 2, Math.floor(where[i])), k = where[i] - a;
    let phase = (x * 0.62 + y * 0.78) / per + H[i] * 0.16 + c * 1.2;
    if (wet > 0.5) { t = 0.34 + 0.4 * Math.exp(-inWater[i] / 9) + c * 0.16; phase = inWater[i] / 5.2 + c * 0.9; }   // lines that follow the shore
    else if (fromWater[i] < 3) t -= 0.3;
    if (glow > 0.5) { t = 0.42 + 0.09 * inSlag[i] / 2 + c * 0.5; phase = inSlag[i] / 4 + c * 2; }
    const tri = Math.abs((phase - Math.floor(phase)) * 2 - 1), q = clamp(t, 0, 0.985) * 4, qi = Math.floor(q), fr = q - qi, cut = smooth(0.22, 0.78, fr * 1.4 - 0.2 + (tri - 0.5) * 0.8);
    for (let ch = 0; ch < 3; ch++) {
      const ink = (s) => mix(inks[a][s][ch], inks[a + 1][s][ch], k);
      let v = mix(ink(qi), ink(qi + 1), cut);
      v = mix(v, mix(WATER[qi][ch], WATER[qi + 1][ch], cut), wet);
      v = mix(v, mix(SLAG[qi][ch], SLAG[qi + 1][ch], cut), glow);
      v += [0.5, 0.16, 0.03][ch] * hot[i] * (1 - glow) * 0.8;
      px[i * 3 + ch] = mix(v, NIGHT[2][ch], far * 0.45);
    }
  }
  // night sky behind the far hills
  const hills = [[10, 30, 5], [30, 20, 7]].map(([low, amp, fr], s) => { let p = ''; for (let x = 0; x <= w + 6; x += 6) p += `L${x} ${(sky - 26 + low - amp * noise.ridge(x / w * fr + s * 9, 3, 3) * 1.2 + 12).toFixed(1)}`; return mask(`<path d="M0 ${sky + 30}${p}L${w} ${sky + 30}Z"/>`, w, h); });
  const mx = w * 0.47, my = sky * 0.34;
  for (let y = 0; y < sky + 30; y++) for (let x = 0; x < w; x++) {
    const i = y * w + x, r = Math.hypot(x - mx, (y - my) * 1.5), c = noise.fbm(x / 150, y / 34, 3), t = 0.14 + 0.34 * Math.exp(-r / 190) + 0.24 * y / sky + c * 0.26, ph = r / 8 + c * 2, tri = Math.abs((ph - Math.floor(ph)) * 2 - 1);
    const q = clamp(t, 0, 0.985) * 4, qi = Math.floor(q), cut = smooth(0.2, 0.8, (q - qi) * 1.4 - 0.2 + (tri - 0.5) * 0.8), land = smooth(sky - 2, sky + 22, y + c * 16), hatch = Math.abs(((x * 0.6 + y) / 5 % 1) * 2 - 1) > 0.6 ? 0.05 : 0;
    for (let ch = 0; ch < 3; ch++) {
      let v = mix(NIGHT[qi][ch], NIGHT[qi + 1][ch], cut);
      v = mix(v, mix(NIGHT[1][ch], NIGHT[2][ch], 0.62 + hatch), hills[0][i]); v = mix(v, mix(NIGHT[1][ch], NIGHT[2][ch], 0.16 + hatch), hills[1][i]);
      px[i * 3 + ch] = mix(v, px[i * 3 + ch], land);
    }
  }
  // everything that stands, far things first; each thing throws a short shadow away from the lamp
  const things = settle(L, tall, rng, nodes, river.map((v, i) => Math.max(v, slag[i]))), [kx, ky, ka, kh] = L.kettle;
  const cone = { svg: kettle(kx, ky, ka, kh), mat: 'stone', size: 0.9, hole: 0, gap: 2, lift: -0.05 }, spurs = { svg: ridges(kx, ky, ka, kh), mat: 'stone', size: 0.2, hole: 0, gap: 1, line: 0.5, lift: 0.12 };
  const molten = flow([[kx, ky - kh * 0.97, 9], [kx - 6, ky - kh * 0.7, 6], [kx + 10, ky - kh * 0.45, 7], [kx - 8, ky - kh * 0.2, 9], [kx - 20, ky + 4, 12]], 3), lava = { svg: `<ellipse cx="${kx}" cy="${ky - kh * 0.965}" rx="${ka * 0.2}" ry="7"/>${bed(molten)}`, mat: 'flame', size: 0.25, hole: 0, gap: 1, line: 0.6 };
  const groups = new Map();
  let turn = 0;
  for (const t of things.sort((p, q) => p.foot - q.foot)) { const key = `${t.stuff} ${Math.floor(t.s / 45)} ${turn++ % 2}`; groups.set(key, [...(groups.get(key) ?? []), t]); }
  // a bridge wherever the road meets water or slag
  let planks = '', rails = '';
  nodes.flat().forEach((b, i, all) => {
    if (!i) return;
    const a = all[i - 1], len = Math.hypot(b.x - a.x, b.y - a.y), ux = (b.x - a.x) / len, uy = (b.y - a.y) / len; let from = -1;
    for (let d = 50; d < len - 50; d += 2) {
      const j = Math.round(a.y + uy * d) * w + Math.round(a.x + ux * d), on = river[j] + slag[j] > 0.5;
      if (on && from < 0) from = d;
      if (from < 0 || (on && d < len - 52)) continue;
      const p = (s, k) => `${(a.x + ux * s - uy * k).toFixed(1)} ${(a.y + uy * s + ux * k).toFixed(1)}`;
      planks += `<path d="M${p(from - 12, -15)}L${p(d + 12, -15)}L${p(d + 12, 15)}L${p(from - 12, 15)}Z"/>`;
      for (const k of [-17, 17]) rails += `<path d="M${p(from - 16, k)}L${p(d + 16, k)}" stroke="#fff" stroke-width="6"/>`;
      from = -1;
    }
  });
  const parts = [cone, spurs, lava, ...(planks ? [{ svg: planks, mat: 'board', size: 0.2, hole: 0, gap: 1 }, { svg: rails, mat: 'stone', size: 0.1, hole: 0, gap: 1 }] : []), ...[...groups].map(([key, list]) => {
    const [mat, trim] = key.split(' ')[0].replace('^', '').split('/');
    return { svg: list.map((t) => placed(t.id, t.x, t.y, t.s, { flip: t.flip })).join(''), mat, trim, size: list[0].s / 260, hole: 0.3, gap: 9, eyes: key.includes('^') ? [1, 0.76, 0.34] : undefined, allHoles: true, lift: -0.13 };
  })];
  const shade = blur(mask(things.map((t) => `<ellipse cx="${t.x + t.sw * 0.16}" cy="${t.foot - 2}" rx="${t.sw * 0.56}" ry="${6 + t.s * 0.05}"/>`).join('') + `<ellipse cx="${kx + 26}" cy="${ky}" rx="${ka}" ry="20"/>`, w, h), w, h, 4);
  const lit = parts.findIndex((p) => p.eyes); if (lit > 0) parts[lit].eyes = [1, 0.76, 0.34];
  const f = figure(parts, w, h, { unit: 0.5, hatch: 8, noise, light: [-0.55, -0.62, 0.5], rim: [0.7, -0.5], rimColor: [1, 0.82, 0.5] });
  const lamps = [0, 1, 2].map((ch) => { const g = new Float32Array(n); for (let i = 0; i < n; i++) g[i] = f.glow[i * 3 + ch]; return blur(g, w, h, 9); });
  const out = Buffer.alloc(n * 3);
  for (let i = 0; i < n; i++) for (let ch = 0; ch < 3; ch++) {
    const fire = [0.75, 0.26, 0.06][ch] * Math.exp(-Math.hypot(i % w - kx, (Math.floor(i / w) - ky + kh) * 1.3) / 46);
    let v = px[i * 3 + ch] * (1 - 0.62 * shade[i]);
    v = mix(v, f.rgb[i * 3 + ch], f.alpha[i]);
    out[i * 3 + ch] = 255 * clamp(1 - (1 - clamp(v)) * (1 - clamp(lamps[ch][i] * 1.5 + fire)));
  }
  return sharp(out, { raw: { width: w, height: h, channels: 3 } }).raw();
}

// The same land before anybody has won there: nothing but ink.
const INK = ['080612', '1a172f', '302d54', '474678', '6b6ba3'].map(rgb);
function inked(colors) {
  const out = Buffer.alloc(colors.length);
  for (let i = 0; i < colors.length; i += 3) {
    const light = (0.299 * colors[i] + 0.587 * colors[i + 1] + 0.114 * colors[i + 2]) / 255;
    const t = clamp(light * 1.15, 0, 0.999) * (INK.length - 1), from = Math.floor(t);
    for (let ch = 0; ch < 3; ch++) out[i + ch] = 255 * mix(INK[from][ch], INK[from + 1][ch], t - from);
  }
  return out;
}

const arg = (name, or) => { const i = process.argv.indexOf(`--${name}`); return i < 0 ? or : process.argv[i + 1]; };
if (arg('out')) {
  const folder = join(arg('out'), 'assets/ui/progress');
  await mkdir(folder, { recursive: true });
  for (const kind of ['wide', 'tall']) {
    if (arg('only') && arg('only') !== kind) continue;
    const { data, info } = await map(kind).toBuffer({ resolveWithObject: true });
    const save = (pixels, name) => sharp(pixels, { raw: { width: info.width, height: info.height, channels: 3 } }).webp({ quality: 88 }).toFile(join(folder, `${name}.webp`));
    await save(data, `conquest_${kind}`);
    await save(inked(data), `conquest_${kind}_ink`);
  }
}

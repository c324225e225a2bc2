// The table of stone on which a match can be played: node table-stone.mjs --out DIR
// One unit is the width of a slot. Nothing here is a photograph: stone is flat facets and cut lines, lit by one lamp.
// Each picture fits every board: slate and polished repeat, a plate grows by whole slots, the others stand as they are.
import sharp from 'sharp';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { clamp, smooth } from './lib/raster.mjs';

const at = process.argv.indexOf('--out');
if (at < 0) { console.error('usage: node table-stone.mjs --out DIR'); process.exit(2); }
const folder = join(process.argv[at + 1], 'assets/ui/table'), S = 200;  // pixels a unit
await mkdir(folder, { recursive: true });

// Colours and light
const hex = (h) => [0, 2, 4].map((i) => parseInt(h.slice(i, i + 2), 16));
const mix = (a, b, t) => a.map((v, i) => v + (b[i] - v) * t);
const ramp = (stops) => {
  const at = stops.map(([t, h]) => [t, hex(h)]);
  return (t) => {
    if (t <= at[0][0]) return at[0][1];
    for (let i = 1; i < at.length; i++)
      if (t <= at[i][0]) return mix(at[i - 1][1], at[i][1], (t - at[i - 1][0]) / (at[i][0] - at[i - 1][0]));
    return at.at(-1)[1];
  };
};
const SLATE = ramp([[-1, '05040d'], [-0.5, '0d0c1d'], [0, '1d1d38'], [0.5, '363a62'], [0.85, '5c6394'], [1, '8f98c8']]);
const GOLD = ramp([[-1, '2f2111'], [-0.5, '58411b'], [0, '9d752d'], [0.5, 'e1b968'], [0.85, 'efd499'], [1, 'faefd9']]);
const LAMP = [-0.55, -0.835], CUT = hex('07040f');
const toLamp = (nx, ny) => nx * LAMP[0] + ny * LAMP[1];  // of a slope that falls toward (nx, ny)

let seed = 7;
const random = () => ((seed = (seed * 48271) % 2147483647) / 2147483647);

// A picture of w x h units; at(x, y) answers [r, g, b, alpha], x and y from its middle. Two samples on each axis.
async function paint(name, w, h, at, scale = S, samples = 2) {
  const W = Math.round(w * scale), H = Math.round(h * scale), data = Buffer.alloc(W * H * 4);
  for (let y = 0; y < H; y++)
    for (let x = 0; x < W; x++) {
      let r = 0, g = 0, b = 0, a = 0;
      for (let j = 0; j < samples; j++)
        for (let i = 0; i < samples; i++) {
          const c = at((x + (i + 0.5) / samples) / scale - w / 2, (y + (j + 0.5) / samples) / scale - h / 2), k = c[3] ?? 1;
          r += c[0] * k; g += c[1] * k; b += c[2] * k; a += k;
        }
      const o = (y * W + x) * 4;
      if (a) { data[o] = r / a; data[o + 1] = g / a; data[o + 2] = b / a; data[o + 3] = (a * 255) / samples / samples; }
    }
  await sharp(data, { raw: { width: W, height: H, channels: 4 } }).webp({ lossless: true }).toFile(join(folder, `${name}.webp`));
}

// Convex shapes as edges: inside(x, y) gives the depth below the nearest edge and where that edge faces.
function convex(points) {
  const edges = points.map((p, i) => {
    const q = points[(i + 1) % points.length], l = Math.hypot(q[0] - p[0], q[1] - p[1]);
    return [(q[1] - p[1]) / l, -(q[0] - p[0]) / l, p];
  });
  return (x, y) => {
    let depth = 1e9, nx = 0, ny = 0;
    for (const [a, b, p] of edges) {
      const d = -((x - p[0]) * a + (y - p[1]) * b);
      if (d < depth) { depth = d; nx = a; ny = b; }
    }
    return [depth, nx, ny];
  };
}
const card = (k) => convex([[0, -69], [45.8, -51.06], [45.8, 51.06], [0, 69], [-45.8, 51.06], [-45.8, -51.06]].map((p) => p.map((v) => v * k)));
const box = (w, h, c) => convex([[-w + c, -h], [w - c, -h], [w, -h + c], [w, h - c], [w - c, h], [-w + c, h], [-w, h - c], [-w, -h + c]]);
const diamond = (x, y, cx, cy, r) => r - Math.abs(x - cx) - Math.abs(y - cy);

// Lines of a graver: dark cut, light lower edge. Answers how much lighter the stone is there.
const graver = (v, every, width) => {
  const f = (((v / every) % 1) + 1) % 1 * every;
  return f < width ? -1 : f < width * 1.9 ? 0.55 : 0;
};

// 1 Hewn slate, a tile without seams, 6 x 6 units. Facets of different slope, hatched across their slope.
const TILE = 6, CELLS = 9, seeds = [];
for (let j = 0; j < CELLS; j++)
  for (let i = 0; i < CELLS; i++) {
    const turn = random() * 6.283, steep = 0.1 + random() * 0.34;
    seeds.push([(i + 0.1 + random() * 0.8 + (j % 2) * 0.5) * TILE / CELLS, (j + 0.1 + random() * 0.8) * TILE / CELLS, Math.cos(turn) * steep, Math.sin(turn) * steep, turn]);
  }
const wrap = (v) => v - TILE * Math.round(v / TILE);
const hewn = (x, y, cut = 1) => {
  let one = 1e9, two = 1e9, a, b;
  for (const s of seeds) {
    const dx = wrap(x - s[0]), dy = wrap(y - s[1]), d = dx * dx * 0.72 + dy * dy * 1.25 + s[2] * dx * 0.5;
    if (d < one) { two = one; b = a; one = d; a = s; } else if (d < two) { two = d; b = s; }
  }
  const edge = (two - one) / Math.max(0.2, 2 * Math.hypot(wrap(a[0] - b[0]), wrap(a[1] - b[1]))) * 1.1;
  const lit = toLamp(a[2], a[3]), away = toLamp(wrap(a[0] - b[0]), wrap(a[1] - b[1]));
  const dx = wrap(x - a[0]), dy = wrap(y - a[1]);
  let t = -0.2 + lit * 0.62 + (dx * LAMP[0] + dy * LAMP[1]) * 0.16;
  t += graver(dx * Math.cos(a[4] + 0.4) + dy * Math.sin(a[4] + 0.4), 0.047, 0.008) * 0.05;
  if (edge < 0.011 * cut) t += away > 0 ? 0.2 : -0.3;
  return t;
};

const polished = (x, y) => SLATE(0.06 + hewn(x * 1.35, y * 1.35, 0.8) * 0.9);  // the same stone, finer, 4.444 x 4.444

// 2 The plate of a lane: w wide, as deep as both rows. Lies over polished stone, which shows through, red above, blue
// below. Between x = -0.545 and 0.545 it is one slot wide: repeat that part for longer lanes, leave it out for shorter.
const STEP = 1.09 / 7;
const plate = (w, h) => {
  const rim = box(w / 2, h / 2, 0.2), band = 0.385;
  return (x, y) => {
    const [d, nx, ny] = rim(x, y);
    if (d < 0) return [0, 0, 0, 0];
    if (d < 0.014) return [...CUT, 1];
    if (d < 0.052) return [...SLATE(toLamp(nx, ny) * 0.95), 1];
    if (d < 0.06) return [...CUT, 1];
    let c = y > 0 ? hex('12386e') : hex('521428'), alpha = 0.14 + 0.24 * smooth(0, h / 2, Math.abs(y)), t;
    const bd = band - Math.abs(y), ends = w / 2 - 0.17 - Math.abs(x);
    // the band: a shallow trough with pointed ends
    const trough = Math.min(bd, (ends + Math.min(0, 0.2 - Math.abs(y)) * 0.9) * 0.75);
    if (trough > 0) {
      alpha = 1;
      const up = trough === bd ? (y < 0 ? -1 : 1) : 0, sx = trough === bd ? 0 : Math.sign(x);
      if (trough < 0.02) c = SLATE(-toLamp(sx, up) * 0.85);
      else if (trough < 0.0265) c = CUT;
      else if (trough < 0.038) c = GOLD(-0.1 - 0.45 * toLamp(sx, up));
      else c = mix(hex('0c0b1c'), hex('191a38'), smooth(0.04, 0.36, trough) * 0.9);
    }
    // a frieze of nibs between two gold lines; seven to a slot, so that a plate grows by whole slots
    if (d > 0.06 && d < 0.17) {
      alpha = 1;
      const flatEdge = Math.abs(nx) + Math.abs(ny) < 1.01, s = nx ? y : x, e = d - 0.115;
      t = -0.36;
      if (flatEdge) {
        const q = ((((s / STEP) % 1) + 1) % 1 - 0.5) * STEP, lens = 0.027 * (1 - Math.abs(q) / 0.07) ** 0.8;
        if (Math.abs(q) < 0.07 && Math.abs(e) < lens) t = toLamp(nx, ny) * (e < 0 ? 0.62 : -0.62) + (Math.abs(q) < 0.006 ? -0.5 : 0.1);
      }
      c = SLATE(t);
      if (d < 0.071 || d > 0.158) c = GOLD((d < 0.071 ? 1 : -1) * 0.42 * toLamp(nx, ny));
    } else if (d < 0.2 && trough <= 0) { c = CUT; alpha = Math.max(alpha, ((0.2 - d) / 0.03) * (toLamp(nx, ny) > 0 ? 0.8 : 0.4)); }
    const cx = Math.sign(x) * (w / 2 - 0.19), cy = Math.sign(y) * (h / 2 - 0.19), k = diamond(x, y, cx, cy, 0.088);
    if (k > 0) { c = k < 0.015 ? CUT : GOLD(toLamp(Math.sign(x - cx), Math.sign(y - cy)) * 0.72); alpha = 1; }  // studs
    const end = Math.abs(x) - w / 2 + 0.3;                                                  // a small one ends the band
    if (Math.abs(end) * 0.7 + Math.abs(y) < 0.034) c = GOLD(0.2 + 0.5 * toLamp(Math.sign(end * x), Math.sign(y)));
    return [...c, alpha];
  };
};

// 3 A seat for a card: sunk into the plate, a channel for ink around it, on its floor a nib.
const K = 0.0093, outer = card(K * 1.125), seatMark = card(K * 0.6);
const seat = (x, y) => {
  const [d, nx, ny] = outer(x, y);
  if (d < 0) return [...CUT, 0.55 * smooth(-0.035, 0, d) * (toLamp(nx, ny) > 0 ? 0.6 : 0.25)];
  if (d < 0.008) return [...(toLamp(nx, ny) > 0 ? CUT : SLATE(0.75)), 1];
  if (d < 0.03) return [...SLATE(-toLamp(nx, ny) * 0.9), 1];              // wall down
  if (d < 0.056) return [...hex('04030a'), 1];                            // the channel
  if (d < 0.07) return [...SLATE(toLamp(nx, ny) * 0.8), 1];               // wall up
  let t = -0.47 + graver(d - 0.07, 0.052, 0.007) * 0.07 * toLamp(nx, ny) + 0.12 * (y * 0.8 + x * 0.4) + toLamp(nx, ny) * -0.05;
  const [m, mx, my] = seatMark(x, y);
  if (m > 0 && m < 0.012) t = -toLamp(mx, my) * 0.34 - 0.1;
  const nib = Math.min(1, (y < 0.02 ? (y + 0.2) / 0.22 : (0.16 - y) / 0.14)) * 0.066 - Math.abs(x);  // a nib, cut in
  if (nib > 0 && !(Math.abs(x) < 0.005 && y > -0.02)) t = (x < 0 ? -0.95 : 0.16) + (Math.hypot(x, y + 0.02) < 0.018 ? -1 : 0);
  return [...SLATE(t), 1];
};
// Its ink: white, so that each state gives it a colour. Drawn as light (add) over the channel.
const ink = (x, y) => {
  const [d, nx, ny] = outer(x, y), m = 0.043, off = Math.abs(d - m);
  const line = off < 0.0115 ? 1 : 0, halo = Math.exp(-off / 0.03) * 0.42, glint = line * 0.4 * smooth(0.2, 1, toLamp(nx, ny));
  return [255, 255, 255, clamp(line * (0.6 + glint) + halo * (line ? 0 : 1)) * smooth(-0.17, -0.05, d)];
};

// 4 The tray in which a hand lies
const trayRim = box(2.42, 0.62, 0.3);
const tray = (x, y) => {
  const [d, nx, ny] = trayRim(x, y);
  if (d < 0) return [...CUT, 0.5 * smooth(-0.03, 0, d)];
  if (d < 0.01) return [...(toLamp(nx, ny) > 0 ? CUT : SLATE(0.7)), 1];
  if (d < 0.05) return [...SLATE(-toLamp(nx, ny) * 0.85), 1];
  if (d < 0.062) return [...CUT, 1];
  if (d < 0.074) return [...GOLD(-0.15 - 0.5 * toLamp(nx, ny)), 1];
  return [...SLATE(-0.52 + 0.14 * (y + x * 0.1) + 0.3 * hewn(x * 1.2 + 3, y * 1.2, 0.7)), 1];
};
// What lies in an empty tray: a quill in low relief, its spine and nib of gold
const quill = (x, y) => {
  let c = [0, 0, 0, 0];
  const u = x / 2.02, v = y + 0.09 * Math.sin(x * 1.25 + 0.5) + 0.05 * u;   // along the quill, across it
  const f = (u + 0.42) / 1.42, shape = f > 0 && f < 1 ? Math.sin(Math.PI * f ** 0.72) ** 0.62 : 0;
  const gap = (((f * 5.4 + (v > 0 ? 0.45 : 0) - Math.abs(v) * 1.5) % 1) + 1) % 1, slit = gap < 0.13 ? (0.13 - gap) * 2.4 : 0;
  const wide = (v < 0 ? 0.34 : 0.27) * Math.max(0, shape - slit);
  if (Math.abs(v) < wide) {
    const barb = graver(x - Math.abs(v) * 1.25, 0.062, 0.013), rim = wide - Math.abs(v) < 0.012;
    c = [...SLATE((v < 0 ? 0.3 : -0.12) + (1 - Math.abs(v) / wide) * 0.22 + barb * 0.26 + (rim ? (v < 0 ? 0.4 : -0.5) : 0)), 1];
  }
  if (u > -0.86 && u < 0.97 && Math.abs(v) < 0.026 * (1.1 - f * 0.75)) c = [...GOLD(v < 0 ? 0.42 : -0.42), 1];
  const tip = (u + 1) * 2.02, nibW = tip > 0 && tip < 0.5 ? 0.092 * Math.min((tip / 0.3) ** 0.8, (0.5 - tip) / 0.14, 1) : 0;
  if (Math.abs(v) < nibW) c = (Math.abs(v) < 0.006 && tip < 0.26) || Math.hypot(v, tip - 0.27) < 0.02 ? [...CUT, 1] : [...GOLD(v < 0 ? 0.62 : -0.3), 1];
  return c;
};

// 5 Shadow and light: soft, small pictures
const body = card(K), shadow = (x, y) => [0, 0, 0, smooth(-0.2, 0.11, body(x, y)[0])];
const spot = (x, y) => { const r = Math.hypot(x, y) * 2; return [255, 255, 255, (1 - smooth(0, 1, r)) ** 1.5]; };

// 6 A flame: three tongues, one within the other, cut in facets
const flame = (x, y) => {
  const v = 0.5 - y, tongue = (w, top, lean, low) => {  // v from 0 at the foot to 1
    const u = (v - low) / (top - low);
    if (u <= 0 || u >= 1) return -1;
    return w * Math.sin(Math.PI * u ** 0.62) ** 0.9 * (1 - u * 0.3) - Math.abs(x - lean * Math.sin(u * 4.4) * u);
  };
  const a = Math.max(tongue(0.21, 0.98, 0.075, 0.02), tongue(0.12, 0.66, -0.16, 0.06), tongue(0.1, 0.56, 0.2, 0.06));
  const b = Math.max(tongue(0.145, 0.74, 0.06, 0.04), tongue(0.07, 0.46, -0.12, 0.08)), c = tongue(0.085, 0.47, 0.04, 0.05);
  const glow = Math.exp(-Math.hypot(x * 1.5, y - 0.14) * 6.5) * 0.5;
  if (c > 0) return [255, 244, 206, 1];
  if (b > 0) return [...(x < 0.02 * Math.sin(v * 9) ? hex('ffc75a') : hex('ffa733')), 0.98];
  if (a > 0) return [...(x < 0.03 * Math.sin(v * 8) ? hex('f5742a') : hex('cf4418')), 0.92];
  return [255, 130, 50, glow * smooth(0.5, 0.3, Math.max(Math.abs(x), Math.abs(y)))];
};

await paint('slate', TILE, TILE, (x, y) => [...SLATE(hewn(x, y)), 1], 1024 / TILE);
await paint('polished', TILE / 1.35, TILE / 1.35, (x, y) => [...polished(x, y), 1], (1024 * 1.35) / TILE);
await paint('plate', 3.64, 4.177, plate(3.64, 4.177));
await paint('tray', 5, 1.4, tray);
await paint('quill', 4.4, 1, quill);
await paint('seat', 1.1, 1.56, seat);
await paint('ink', 1.1, 1.56, ink);
await paint('shadow', 1.6, 2, shadow, 80, 1);
await paint('halo', 1.6, 2, (x, y) => {
  const d = -body(x, y)[0], far = Math.max(0, d);
  return [255, 255, 255, smooth(-0.05, 0, d) * (Math.exp(-far / 0.035) * 0.75 + Math.exp(-far / 0.1) * 0.35) * smooth(0.3, 0.12, d)];
}, 160);
await paint('spot', 1, 1, spot, 128, 1);
// A blow: cracks in which light stands for a moment, and the ring that runs over the stone
const rays = Array.from({ length: 17 }, (_, i) => [(i + random() * 0.7) / 17 * 6.283, 0.3 + random() * 0.68, random() * 9]);
await paint('cracks', 3, 3, (x, y) => {
  const r = Math.hypot(x, y) / 1.5, a = Math.atan2(y, x) + 3.1416; let v = 0;
  for (const [at, long, w] of rays) {
    if (r > long) continue;
    const bend = 0.1 * (Math.abs(((r * 5 + w) % 2) - 1) - 0.5) + 0.05 * (Math.abs(((r * 13 + w * 3) % 2) - 1) - 0.5);
    let d = Math.abs(a - at - bend); d = Math.min(d, 6.283 - d) * r * 1.5;
    const wide = 0.014 * (1 - r / long) + 0.004; if (d < wide) v = 1; else v = Math.max(v, Math.exp(-(d - wide) / 0.025) * 0.35 * (1 - r / long));
  }
  return [255, 255, 255, v * smooth(0.04, 0.14, r)];
}, 170);
await paint('ring', 2, 2, (x, y) => {
  const r = Math.hypot(x, y);
  return [255, 255, 255, smooth(0.95, 0.93, r) * (smooth(0.89, 0.91, r) + Math.exp(-Math.max(0, 0.9 - r) / 0.09) * 0.5)];
}, 320);
await paint('flame', 1, 1, flame, 256);

// Cut metal and cut stone as flat facets: the colour of a facet depends on where it faces. One lamp, up and to the left.
// Shapes are lists of points [x, y] that run clockwise on the screen.
const LAMP = [-0.55, -0.835], STEPS = [-1, -0.5, 0, 0.5, 0.85, 1];
export const CUT = '#07040f', HAIRLINE = '#f3d48c';

const channels = (c) => [0, 2, 4].map((i) => parseInt(c.replace('#', '').slice(i, i + 2), 16));
export const mix = (a, b, t) => { const x = channels(a), y = channels(b); return `#${x.map((v, k) => Math.round(v + (y[k] - v) * t).toString(16).padStart(2, '0')).join('')}`; };
export const lighten = (c, t) => mix(c, 'ffffff', t), darken = (c, t) => mix(c, '000000', t);

export const METALS = { gold: 'eaaa34', steel: 'a2b3dd', blue: '3f7ff5', red: 'e2303f', green: '36c45a', orange: 'ec7a28', cyan: '25c1d6', purple: '8a4ff0', ink: '4a4d78' };
export const metal = (name) => { const c = METALS[name] ?? name; return [mix(c, CUT, 0.88), mix(c, CUT, 0.66), mix(c, CUT, 0.26), mix(c, 'ffffff', 0.03), mix(c, 'fffaf0', 0.86), mix(c, 'fffdf8', 0.96)]; };
export const stone = (c) => [mix(c, '0a0418', 0.66), mix(c, '0a0418', 0.46), mix(c, '0a0418', 0.16), lighten(c, 0.26), lighten(c, 0.5), lighten(c, 0.68)];

export function tone(ramp, facing) {
  const k = Math.min(4, Math.max(0, STEPS.findIndex((s) => facing <= s) - 1));
  return mix(ramp[k], ramp[k + 1], Math.min(1, Math.max(0, (facing - STEPS[k]) / (STEPS[k + 1] - STEPS[k]))));
}

const f = (v) => v.toFixed(2);
export const path = (p) => `M${p.map(([x, y]) => `${f(x)} ${f(y)}`).join('L')}Z`;
export const fill = (p, c, a = 1) => `<path d="${path(p)}" fill="${c}" opacity="${a}"/>`;
export const stroke = (p, c, width, a = 1) => `<path d="${path(p)}" fill="none" stroke="${c}" stroke-width="${f(width)}" stroke-linejoin="miter" opacity="${a}"/>`;
export const ring = (p, a, b, c, alpha = 1) => `<path fill-rule="evenodd" d="${path(inset(p, a))}${path(inset(p, b))}" fill="${c}" opacity="${alpha}"/>`;

const normal = ([ax, ay], [bx, by]) => { const l = Math.hypot(bx - ax, by - ay) || 1; return [(by - ay) / l, (ax - bx) / l]; };   // points outward
export const facing = (a, b) => { const n = normal(a, b); return n[0] * LAMP[0] + n[1] * LAMP[1]; };

// The outline moved inward by d (outward when d is negative).
export function inset(p, d) {
  return p.map((at, i) => {
    const m = normal(p[(i + p.length - 1) % p.length], at), n = normal(at, p[(i + 1) % p.length]), k = d / Math.max(0.2, 1 + m[0] * n[0] + m[1] * n[1]);
    return [at[0] - (m[0] + n[0]) * k, at[1] - (m[1] + n[1]) * k];
  });
}

const quad = (p, c) => `<path d="${path(p)}" fill="${c}" stroke="${c}" stroke-width="0.35"/>`;

export function bevel(outer, inner, ramp, sign = 1) {
  return outer.map((a, i) => { const j = (i + 1) % outer.length, b = outer[j]; return quad([a, b, inner[j], inner[i]], tone(ramp, sign * facing(a, b))); }).join('');
}

// A raised bar that follows the outline, from a to b inside it, in its bed of ink; the crest catches the light.
export function bar(p, a, b, name, { sunk = 1, bed = 1, crest = 0.75 } = {}) {
  const m = a + (b - a) * 0.52, at = [a, m, b].map((d) => inset(p, d)), ramp = metal(name), c = METALS[name] ?? name;
  return ring(p, a - bed, b + bed, CUT) + bevel(at[0], at[1], ramp, sunk) + bevel(at[1], at[2], ramp, -sunk) + stroke(at[1], lighten(c, 0.8), (b - a) * 0.09, crest);
}

// A four-sided pyramid on a diamond of ink.
export function stud(x, y, r, ramp, tall = 1) {
  const d = (k) => [[x, y - r * k * tall], [x + r * k, y], [x, y + r * k * tall], [x - r * k, y]];
  return fill(d(1.32), CUT) + bevel(d(1), d(0.001), ramp);
}

// A cut stone: girdle, facets and table.
export function gem(p, c, deep = 0.42) {
  const cx = p.reduce((s, q) => s + q[0], 0) / p.length, cy = p.reduce((s, q) => s + q[1], 0) / p.length, scaled = (k) => p.map(([x, y]) => [cx + (x - cx) * k, cy + (y - cy) * k]);
  return fill(scaled(1.12), CUT) + bevel(p, scaled(1 - deep), stone(c)) + fill(scaled(1 - deep), lighten(c, 0.12)) + stroke(scaled(1 - deep), lighten(c, 0.6), 0.5, 0.8);
}

// A rectangle whose corners are scooped out with radius c, in n cuts each.
export function scoop(x, y, w, h, c, n = 5) {
  const corner = (cx, cy, from) => Array.from({ length: n + 1 }, (_, i) => { const t = from - (i / n) * Math.PI / 2; return [cx + Math.cos(t) * c, cy + Math.sin(t) * c]; });
  const q = Math.PI / 2;
  return [...corner(x, y, q), ...corner(x + w, y, 2 * q), ...corner(x + w, y + h, 3 * q), ...corner(x, y + h, 4 * q)];
}

// A blade of metal laid around each scooped corner: widest in the scoop, ending in a point on both edges.
// d: depth of its ridge inside the outline; half: its half width; long: its reach along the edges.
export function mounts(x, y, w, h, c, { d, half, long, name, n = 6, steps = 5 }) {
  const ramp = metal(name); let bed = '', top = '';
  for (const [ox, oy, sx, sy] of [[x, y, 1, 1], [x + w, y, -1, 1], [x + w, y + h, -1, -1], [x, y + h, 1, -1]]) {
    const R = c + d, open = Math.asin(d / R), rail = [];   // point, inward normal, width: along the top edge, through the scoop, down the side
    const reach = Math.cos(open) * R;
    const k = 1 / (1 + Math.sin(open)), knee = [Math.cos(open) * k, (1 + Math.sin(open)) * k];   // where the edge turns into the scoop
    for (let i = 0; i <= steps; i++) { const t = i / steps; rail.push([[reach + long * (1 - t), d], i < steps ? [0, 1] : knee, half * t ** 0.7]); }
    for (let i = 1; i < n; i++) { const t = open + (Math.PI / 2 - 2 * open) * (i / n); rail.push([[Math.cos(t) * R, Math.sin(t) * R], [Math.cos(t), Math.sin(t)], half * (1 + 0.25 * Math.sin(Math.PI * i / n))]); }
    for (let i = steps; i >= 0; i--) { const t = i / steps; rail.push([[d, reach + long * (1 - t)], i < steps ? [1, 0] : [knee[1], knee[0]], half * t ** 0.7]); }
    const put = ([px, py]) => [ox + sx * px, oy + sy * py], side = (k, extra = 0) => rail.map(([p, m, wide]) => put([p[0] + m[0] * k * (wide + extra), p[1] + m[1] * k * (wide + extra)]));
    const ridge = rail.map(([p]) => put(p)), out = side(-1), into = side(1), light = (a, b, s) => facing(a, b) * s * sx * sy;
    bed += fill([...side(-1, half * 0.42), ...side(1, half * 0.42).reverse()], CUT);
    for (let i = 0; i + 1 < ridge.length; i++) {
      top += quad([out[i], out[i + 1], ridge[i + 1], ridge[i]], tone(ramp, light(out[i], out[i + 1], -1)));
      top += quad([ridge[i], ridge[i + 1], into[i + 1], into[i]], tone(ramp, light(into[i], into[i + 1], 1)));
    }
  }
  return bed + top;
}

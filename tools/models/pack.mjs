// A pack: a folded front that carries a whole wrapper picture (tools/art), a plain back with a fin and a nib, pressed ends,
// and a top that tears off along a wavy edge. Points are those of the picture, 512 x 800 with y down, and heights above it.
// The weight of a corner says how far it follows the strip that is torn off.
import { Mesh, cross, glb, unit } from './lib/mesh.mjs';

const WIDE = 512, HIGH = 800, UNIT = 1.76 / HIGH;
const TEAR = HIGH / 2 - 0.7 / UNIT; // where it tears, in the picture
const END = 36, FOOT = 756; // the pressed ends begin
const RIBS = 32, TEETH = 12;

// The right half of the front: x, y, height. The folds run around the seal like the cut of a stone.
const P = {
  A: [256, 200, 58], B: [370, 244, 58], C: [370, 372, 58], D: [370, 500, 58], E: [256, 544, 58],
  F: [330, 184, 44], G: [428, 296, 44], H: [428, 448, 44], I: [340, 566, 44],
  J: [256, 146, 30], K: [402, 146, 22], L: [512, 146, -8], M: [512, 250, 4], N: [512, 372, 0], O: [512, 494, 4], P: [512, 590, -4],
  Q: [406, 660, 22], R: [256, 660, 30],
};
const FACETS = 'ABF BCG CDH DEI AFJ BGLF CHNG DIPH FJK FKL GLM GMN HNO HOP EIR IPQ IQR'.split(' ');
const SIDE = [[END, -1], ...[P.L, P.M, P.N, P.O, P.P].map(([, y, z]) => [y, z]), [FOOT, -1]]; // height along the long edges

const between = (line, at) => {
  const i = Math.min(Math.max(1, line.findIndex(([x]) => x >= at)), line.length - 1), [a, b] = [line[i - 1], line[i]];
  return a[1] + (b[1] - a[1]) * Math.min(Math.max((at - a[0]) / (b[0] - a[0]), 0), 1);
};

export function pack({ depth = 1, stone = 1 } = {}) {
  const place = ([x, y, z]) => [(x - WIDE / 2) * UNIT, (HIGH / 2 - y) * UNIT, z * UNIT * (Math.abs(z) > 9 ? depth : 1)];
  const uv = ([x, y]) => [x / UNIT / WIDE + 0.5, 0.5 - y / UNIT / HIGH];
  const mirrored = ([x, y, z]) => [WIDE - x, y, z];
  const line = (points) => points.map(place);
  const across = (count, point) => Array.from({ length: count + 1 }, (_, i) => point((i / count) * WIDE, i));
  const body = new Mesh(), top = new Mesh();
  const art = { uv }, strip = { uv, weight: 1 };

  // ---- Front ----
  const behind = place([256, 400, -900]);
  for (const name of FACETS)
    for (const side of [(p) => p, mirrored]) body.polygon('PackArt', line([...name].map((letter) => side(P[letter]))), { uv, inside: behind });
  const { A, B, C, D, E, J, K, L, Q, R } = P;
  body.polygon('PackArt', line([A, mirrored(B), mirrored(C), mirrored(D), E, D, C, B]), art);

  // Above the folds it narrows to the pressed end. The tear is wavy there, the same on both of its edges.
  const rim = [mirrored(L), mirrored(K), J, K, L];
  const height = (x, y) => between(rim.map(([at, , z]) => [at, z]), x) * (1 - (J[1] - y) / (J[1] - END));
  const wave = (i) => TEAR + (i % 2 ? 4 : -3.4) + 2.4 * Math.sin(i * 2.1);
  const torn = across(TEETH * 2, (x, i) => [x, wave(i), height(x, wave(i))]);
  const gathered = across(TEETH * 2, (x, i) => [x, END - 3, i % 2 ? 2.5 : -1.5]);
  // The ribbon is one band of metal: light glides over it instead of breaking at each fold below.
  const glides = ([x, y]) => {
    const at = (px, py) => place([px, py, height(px, py)]), from = (a, b) => a.map((v, i) => v - b[i]);
    return { normal: unit(cross(from(at(Math.min(x + 80, WIDE), y), at(Math.max(x - 80, 0), y)), from(at(x, y - 9), at(x, y + 9)))) };
  };
  const ribbon = [0, 55, 110, 159, 207, 256, 305, 353, 402, 457, 512].map((x) => [x, J[1], height(x, J[1])]);
  body.bridge('PackArt', line(ribbon), line(torn), art, ribbon.map(glides), torn.map(glides));
  top.bridge('PackArt', line(torn), line(gathered), strip);
  const foot = [0, 106, 256, 406, WIDE].map((x, i) => [x, FOOT + 3, i % 4 ? 2 : -1]);
  body.bridge('PackArt', line(foot), line([mirrored(P.P), mirrored(Q), R, Q, P.P]), art);

  // Pressed ends: ribs that stand out, and teeth along the edge
  const ribs = (y, teeth) => line(across(RIBS * 2, (x, i) => [x, y + teeth * [9, 4.5, 0, 4.5][i % 4], i % 2 ? 4 : -2]));
  top.bridge('PackArt', ribs(END, 0), ribs(0, 1), strip);
  body.bridge('PackArt', ribs(HIGH, -1), ribs(FOOT, 0), art);

  // ---- Back: a cushion of 0.7 of the depth ----
  const belly = (x, y) => {
    const inside = Math.min(Math.max((y - END) / (FOOT - END), 0), 1), wide = Math.sin((Math.PI * x) / WIDE);
    return (between(SIDE, y) - 2) * (1 - wide) - 3 * wide - 0.7 * 58 * wide ** 0.7 * Math.sin(Math.PI * inside) ** 0.6;
  };
  const smooth = ([x, y]) => {
    const at = (px, py) => place([px, py, belly(px, py)]), from = (a, b) => a.map((v, i) => v - b[i]);
    const u = from(at(Math.min(x + 9, WIDE), y), at(Math.max(x - 9, 0), y)), v = from(at(x, y - 9), at(x, y + 9));
    return { normal: unit(cross(v, u)) };
  };
  const row = (y) => across(8, (x) => [x, y, belly(x, y)]);
  const turned = (points) => [...points].reverse(); // seen from behind, left and right change places
  const cover = (mesh, look, ...heights) => {
    const rows = heights.map((y) => turned(row(y)));
    for (let i = 0; i + 1 < rows.length; i++) mesh.bridge('PackFoil', line(rows[i + 1]), line(rows[i]), look, rows[i + 1].map(smooth), rows[i].map(smooth));
  };
  cover(body, art, TEAR, ...SIDE.slice(1).map(([y]) => y), HIGH - 7);
  cover(top, strip, 7, END, TEAR);

  // On it lie the fin, which the program knows by its u, and a nib of gold.
  const front = place([256, 400, 0]);
  const fin = [86, 146, 250, 372, 494, 590, 680, FOOT - 6].map((y) => [[318, y, belly(318, y) - 2], [352, y, belly(352, y) - 6]]);
  for (let i = 0; i + 1 < fin.length; i++)
    body.quad('PackFoil', line([fin[i][0], fin[i][1], fin[i + 1][1], fin[i + 1][0]]), { inside: front, uv: (p) => [2 + uv(p)[0], uv(p)[1]] });
  const nib = (x, y, z) => place([190 + x, 372 + y, belly(190, 372) - z]);
  for (const [x, y] of [[-20, -54], [20, -54], [-20, 54], [20, 54]]) body.triangle('PackGold', [nib(0, 0, 11), nib(x, 0, 3), nib(0, y, 3)], { inside: front });

  // ---- The mouth: both torn edges are closed, and light stands between them ----
  body.bridge('PackGlow', line(torn), line(row(TEAR)), art);
  top.bridge('PackGlow', line(row(TEAR)), line(torn), strip);
  // v: from 0 to 0.25 on the strip, then the wall of light, from 0.75 to 1 on the body. Until it tears the wall has no
  // height.
  const edge = (dy, v, weight) => ({ at: line(torn.map(([x, y, z]) => [x, y + dy, z + 1.6])), own: torn.map(([x]) => ({ uv: [x / WIDE, v], weight })) });
  const rows = [edge(14, 1, 0), edge(0, 0.75, 0), edge(0, 0.25, 1), edge(-8, 0, 1)];
  for (let i = 0; i + 1 < rows.length; i++)
    for (let k = 0; k + 1 < torn.length; k++) {
      const four = (list) => [rows[i][list][k], rows[i][list][k + 1], rows[i + 1][list][k + 1], rows[i + 1][list][k]];
      body.quad('PackSeam', four('at'), { normal: [0, 0, 1] }, four('own'));
    }

  // ---- The stone at the seal's foot ----
  const cut = [[0, -1.25], [0.8, -0.42], [0.8, 0.42], [0, 1.25], [-0.8, 0.42], [-0.8, -0.42]];
  const round = (size, z) => cut.map(([x, y]) => place([256 + x * 25 * size * stone, 548.5 + y * 25 * size * stone, 57 + z]));
  const inside = place([256, 548.5, 40]);
  body.loft('PackGem', [round(0.96, -3), round(0.96, 3), round(0.52, 13)], { inside });
  body.polygon('PackGem', round(0.52, 13), { inside });

  return glb([{ name: 'Pack', mesh: body }, { name: 'PackTop', mesh: top }], {
    PackArt: { color: [0.5, 0.3, 0.6], metallic: 0.9, roughness: 0.25 },
    PackFoil: { color: [0.2, 0.12, 0.36], metallic: 0.9, roughness: 0.25 },
    PackGold: { color: [0.58, 0.42, 0.15], metallic: 1, roughness: 0.34 },
    PackGem: { color: [0.66, 0.36, 1], metallic: 0.2, roughness: 0.12 },
    PackSeam: { color: [0.05, 0.03, 0.1], roughness: 0.6 },
    PackGlow: { color: [0.1, 0.06, 0.2], roughness: 0.6 },
  });
}

// What stands on the table of stone (assets/board3d). The table shrinks both: see BoardSet3D.
import { Mesh, glb } from './lib/mesh.mjs';

const MATERIALS = {
  B3D_Stone: { color: [0.19, 0.2, 0.29], roughness: 0.8 },
  B3D_Metal: { color: [0.4, 0.3, 0.15], metallic: 0.85, roughness: 0.36 },
  B3D_Crystal: { color: [1, 0.8, 0.6], glow: [1, 0.7, 0.5] },
  B3D_Ember: { color: [1, 0.62, 0.2], glow: [1, 0.62, 0.2] },
};

// Four tines of stone, tipped with gold, that hold a drop of light.
export function obelisk() {
  const body = new Mesh();
  // distance from the axis, half width, half depth, height
  const ROWS = [[0.2, 0.13, 0.1, 0], [0.27, 0.14, 0.085, 0.3], [0.3, 0.125, 0.075, 0.62], [0.25, 0.095, 0.06, 1.05], [0.14, 0.06, 0.045, 1.5], [0.03, 0.02, 0.02, 1.95]];
  for (let tine = 0; tine < 4; tine++) {
    const turn = (tine * Math.PI) / 2, at = (out, side, y) => [out * Math.sin(turn) + side * Math.cos(turn), y, out * Math.cos(turn) - side * Math.sin(turn)];
    const rings = ROWS.map(([far, wide, deep, y]) => [at(far + deep, 0, y), at(far, wide, y), at(far - deep, 0, y), at(far, -wide, y)]);
    body.loft('B3D_Stone', rings.slice(0, -1));
    body.loft('B3D_Metal', rings.slice(-2));
    body.polygon('B3D_Metal', rings.at(-1));
  }
  body.lathe('B3D_Crystal', [[0, 0.25], [0.15, 0.62], [0.11, 0.95], [0, 1.5]], 6);
  return glb([{ name: 'Obelisk', mesh: body }], MATERIALS);
}

// An inkwell with eight sides in which fire stands.
export function brazier() {
  const body = new Mesh(), SHRUNK = 0.6, rows = (list) => list.map((row) => row.map((v) => v / SHRUNK));
  body.lathe('B3D_Metal', rows([[0.09, 0], [0.085, 0.03], [0.15, 0.09], [0.17, 0.15], [0.135, 0.2], [0.145, 0.225], [0.175, 0.24], [0.175, 0.262], [0.15, 0.27], [0.125, 0.262], [0.11, 0.225]]), 8);
  body.lathe('B3D_Ember', rows([[0.11, 0.225], [0, 0.225]]), 8);
  return glb([{ name: 'Brazier', mesh: body }], MATERIALS);
}

// Triangles in space, gathered by material, and binary glTF that holds them. One unit is what the game calls one; x right,
// y up, z towards the viewer; corners run counterclockwise seen from the front.
//
//   const body = new Mesh();
//   body.quad('Stone', [[0, 0, 0], [1, 0, 0], [1, 1, 0], [0, 1, 0]]);
//   body.lathe('Metal', [[0.1, 0], [0.2, 0.3]], 8);
//   await writeFile('thing.glb', glb([{ name: 'Thing', mesh: body }], { Stone: { color: [0.2, 0.2, 0.3] } }));

const dot = (a, b) => a.reduce((sum, v, i) => sum + v * b[i], 0);
const sub = (a, b) => a.map((v, i) => v - b[i]);
export const cross = (a, b) => [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
export const unit = (v) => { const l = Math.hypot(...v) || 1; return v.map((x) => x / l); };

export class Mesh {
  parts = new Map(); // material: { corners, indices, known }

  // Each corner may bring what is its own: { uv, color, weight, normal }; without a normal the triangle is flat. What
  // `look` says holds for all three; with { inside: point } it faces away from there, whatever the order of its corners.
  triangle(material, points, { inside, ...look } = {}, own = []) {
    let flat = cross(sub(points[1], points[0]), sub(points[2], points[0]));
    if (inside && dot(flat, sub(points[0], inside)) < 0) {
      points = [points[0], points[2], points[1]], own = [own[0], own[2], own[1]];
      flat = flat.map((v) => -v);
    }
    if (Math.hypot(...flat) < 1e-9 && !look.normal) return;
    let part = this.parts.get(material);
    if (!part) this.parts.set(material, (part = { corners: [], indices: [], known: new Map() }));
    points.forEach((at, i) => {
      const corner = { normal: unit(flat), uv: [0, 0], color: [1, 1, 1], weight: 0, ...look, ...own[i], at };
      if (typeof corner.uv === 'function') corner.uv = corner.uv(at);
      if (typeof corner.color === 'function') corner.color = corner.color(at, corner.normal);
      const key = [at, corner.normal, corner.uv, corner.color, corner.weight].flat().map((v) => Math.round(v * 1e5)).join();
      if (!part.known.has(key)) part.known.set(key, part.corners.push(corner) - 1);
      part.indices.push(part.known.get(key));
    });
  }

  // A polygon as a fan from its first corner.
  polygon(material, points, look, own = []) {
    for (let i = 1; i + 1 < points.length; i++)
      this.triangle(material, [points[0], points[i], points[i + 1]], look, [own[0], own[i], own[i + 1]]);
  }
  quad(material, points, look, own) { this.polygon(material, points, look, own); }

  // Between two lines of points that both run to the right, the lower one first; they may have different counts.
  bridge(material, low, high, look, ownLow = [], ownHigh = []) {
    const share = (line, i) => (line[i][0] - line[0][0]) / (line.at(-1)[0] - line[0][0]);
    for (let i = 0, k = 0; i + 1 < low.length || k + 1 < high.length;) {
      const lower = k + 1 >= high.length || (i + 1 < low.length && share(low, i + 1) <= share(high, k + 1) + 1e-6);
      const next = lower ? low[i + 1] : high[k + 1], ownNext = lower ? ownLow[i + 1] : ownHigh[k + 1];
      this.triangle(material, [low[i], next, high[k]], look, [ownLow[i], ownNext, ownHigh[k]]);
      if (lower) i++; else k++;
    }
  }

  // Turned around the y axis from rows of radius and height, the lowest first, with flat facets.
  lathe(material, rows, sides, look) {
    const at = ([r, y], i) => { const a = (i / sides) * 2 * Math.PI; return [r * Math.sin(a), y, r * Math.cos(a)]; };
    for (let k = 0; k + 1 < rows.length; k++)
      for (let i = 0; i < sides; i++)
        this.quad(material, [at(rows[k], i), at(rows[k], i + 1), at(rows[k + 1], i + 1), at(rows[k + 1], i)], look);
  }

  // Rings of points around the same middle, from below; each ring is closed and has as many points.
  loft(material, rings, look) {
    for (let k = 0; k + 1 < rings.length; k++)
      for (let i = 0, n = rings[k].length; i < n; i++)
        this.quad(material, [rings[k][i], rings[k][(i + 1) % n], rings[k + 1][(i + 1) % n], rings[k + 1][i]], look);
  }

  get triangles() { return [...this.parts.values()].reduce((sum, part) => sum + part.indices.length / 3, 0); }
}

// nodes: { name, mesh, position, rotation (quaternion), scale, children }; materials by name: { color, metallic, roughness,
// glow, bothSides }.
export function glb(nodes, materials = {}) {
  const json = { asset: { version: '2.0' }, scene: 0, scenes: [{ nodes: [] }], nodes: [], meshes: [], materials: [], accessors: [], bufferViews: [], buffers: [] };
  const chunks = [];
  let length = 0;
  const store = (array, type, count, bounds) => {
    const bytes = Buffer.from(array.buffer, array.byteOffset, array.byteLength);
    json.bufferViews.push({ buffer: 0, byteOffset: length, byteLength: bytes.length });
    const rest = (4 - (bytes.length % 4)) % 4;
    chunks.push(bytes, Buffer.alloc(rest));
    length += bytes.length + rest;
    const componentType = array instanceof Float32Array ? 5126 : array instanceof Uint32Array ? 5125 : 5123;
    return json.accessors.push({ bufferView: json.bufferViews.length - 1, componentType, count, type, ...bounds }) - 1;
  };
  const known = new Map();
  const material = (name) => {
    if (!known.has(name)) {
      const { color = [1, 1, 1], metallic = 0, roughness = 0.5, glow, bothSides } = materials[name] ?? {};
      known.set(name, json.materials.push({
        name, pbrMetallicRoughness: { baseColorFactor: [...color, 1], metallicFactor: metallic, roughnessFactor: roughness },
        ...(glow && { emissiveFactor: glow }), ...(bothSides && { doubleSided: true }),
      }) - 1);
    }
    return known.get(name);
  };
  const primitive = ([name, { corners, indices }]) => {
    const list = (key, width, type, bounds) => store(new Float32Array(corners.flatMap((c) => c[key])), type, corners.length, bounds);
    const edge = (pick) => [0, 1, 2].map((i) => pick(...corners.map((c) => Math.fround(c.at[i]))));
    const attributes = { POSITION: list('at', 3, 'VEC3', { min: edge(Math.min), max: edge(Math.max) }), NORMAL: list('normal', 3, 'VEC3') };
    if (corners.some((c) => c.uv.some(Boolean))) attributes.TEXCOORD_0 = list('uv', 2, 'VEC2');
    if (corners.some((c) => c.color.some((v) => v !== 1))) attributes.COLOR_0 = list('color', 3, 'VEC3');
    if (corners.some((c) => c.weight)) {
      attributes.TEXCOORD_0 ??= list('uv', 2, 'VEC2');
      attributes.TEXCOORD_1 = store(new Float32Array(corners.flatMap((c) => [c.weight, 0])), 'VEC2', corners.length);
    }
    const Whole = corners.length > 65535 ? Uint32Array : Uint16Array;
    return { attributes, indices: store(new Whole(indices), 'SCALAR', indices.length), material: material(name) };
  };
  const add = ({ name, mesh, position, rotation, scale, children = [] }) => {
    const node = { name };
    const own = json.nodes.push(node) - 1;
    if (position) node.translation = position;
    if (rotation) node.rotation = rotation;
    if (scale) node.scale = scale;
    if (mesh) node.mesh = json.meshes.push({ name, primitives: [...mesh.parts].map(primitive) }) - 1;
    if (children.length) node.children = children.map(add);
    return own;
  };
  json.scenes[0].nodes = nodes.map(add);
  json.buffers.push({ byteLength: length });

  const chunk = (kind, bytes, filler) => {
    const rest = (4 - (bytes.length % 4)) % 4, head = Buffer.alloc(8);
    head.writeUInt32LE(bytes.length + rest, 0), head.write(kind, 4, 'latin1');
    return Buffer.concat([head, bytes, Buffer.alloc(rest, filler)]);
  };
  const body = Buffer.concat([chunk('JSON', Buffer.from(JSON.stringify(json)), ' '), chunk('BIN\0', Buffer.concat(chunks), 0)]);
  const head = Buffer.alloc(12);
  head.write('glTF', 0, 'latin1'), head.writeUInt32LE(2, 4), head.writeUInt32LE(body.length + 12, 8);
  return Buffer.concat([head, body]);
}

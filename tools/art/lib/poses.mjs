// Reads the short form of subjects.json and gives every part its place.
// A part: "icon material/trim @x,y,size,turn ~ !glow ^eyes". Everything but the icon may be left out.
import { MATERIALS, rgb } from './palette.mjs';

export const HOUSE = {   // materials of each faction: body, second, third
  empire: ['steel/gold', 'crimson/gold', 'gold/steel'],
  forge: ['copper/brass', 'iron/brass', 'brass/copper'],
  wild: ['hide/bone', 'moss/leaf', 'bark/leaf'],
  veil: ['shroud/bone', 'bone/shroud', 'wine/bone'],
  primordials: ['storm/ice', 'stone/storm', 'flame/gold'],
  corsairs: ['sea/brass', 'sail/brass', 'tar/brass'],
  neutral: ['leather/brass', 'cloth/steel', 'steel/leather'],
};

// Who watches when a spell is cast.
const CROWDS = {
  empire: ['pikeman', 'swordman', 'archer', 'pikeman'], forge: ['robot-golem', 'vintage-robot', 'tracked-robot'], wild: ['deer', 'sitting-dog', 'bison'],
  veil: ['grim-reaper', 'hooded-figure', 'kneeling'], primordials: ['wing-cloak', 'hooded-figure'], neutral: ['pikeman', 'farmer', 'archer'],
};
const NO_CROWD = new Set(['sea', 'deck', 'abyss', 'isles', 'clouds', 'sky', 'bench']);

const SLOTS = {
  stand: [[0.5, 0.43, 0.9, 0], [0.8, 0.55, 0.5, 0], [0.2, 0.55, 0.5, 0]],
  fly: [[0.5, 0.39, 0.98, 0], [0.2, 0.18, 0.3, 0], [0.82, 0.62, 0.3, 0]],
  loom: [[0.5, 0.42, 1.16, 0], [0.5, 0.3, 0.4, 0], [0.2, 0.66, 0.3, 0]],
  rise: [[0.5, 0.4, 1.0, 0], [0.84, 0.5, 0.42, 0], [0.16, 0.52, 0.4, 0]],
  spell: [[0.5, 0.4, 0.82, 0], [0.5, 0.4, 0.42, 0], [0.5, 0.62, 0.4, 0]],
  bench: [[0.5, 0.43, 0.74, 0], [0.8, 0.6, 0.28, 0], [0.17, 0.6, 0.26, 0]],
  // body, head, arm (behind the back), item (in front)
  bust: [[0.5, 0.78, 1.18, 0], [0.5, 0.33, 0.47, 0], [0.62, 0.4, 1.25, 12], [0.22, 0.68, 0.44, -8]],
};
SLOTS.rank = SLOTS.bust;   // the same figure many times: x, y, size, light
const RANKS = [[0.14, 0.25, 0.4, -0.2], [0.86, 0.25, 0.4, -0.2], [0.5, 0.22, 0.4, -0.2], [0.16, 0.4, 0.6, -0.06], [0.84, 0.4, 0.6, -0.06], [0.5, 0.44, 0.74, 0.04]];

export function partOf(text, slot, house) {
  const p = { x: slot[0], y: slot[1], size: slot[2], rot: slot[3] };
  const words = text.split(/\s+/);
  p.id = words[0];
  let mat = house;
  for (const t of words.slice(1)) {
    if (t[0] === '@') { const v = t.slice(1).split(',').map(Number); ['x', 'y', 'size', 'rot'].forEach((k, i) => { if (v[i] !== undefined && !Number.isNaN(v[i])) p[k] = v[i]; }); }
    else if (t === '~') p.flip = true;
    else if (/^-[tb]\d+$/.test(t)) { p.cut ??= [0, 0]; p.cut[t[1] === 't' ? 0 : 1] = Number(t.slice(2)) / 100; }
    else if (t[0] === '!') p.glow = rgb(t.slice(1));
    else if (t[0] === '^') { p.allHoles = t[1] === '^'; p.eyes = rgb(t.slice(p.allHoles ? 2 : 1)); }
    else if (/^h\d+$/.test(t)) p.hole = Number(t.slice(1)) / 100;
    else mat = t;
  }
  [p.mat, p.trim] = mat.split('/');
  for (const m of [p.mat, p.trim]) if (m && !MATERIALS[m]) throw new Error(`no material "${m}"`);
  return p;
}

export function expand(entry, faction = 'neutral') {
  const pose = Object.keys(SLOTS).find((k) => entry[k]) ?? (entry.swarm ? 'swarm' : null);
  if (!pose) throw new Error('no pose');
  const [place, mood, disc] = entry.at.split('/'), house = HOUSE[faction] ?? HOUSE.neutral;
  const plan = { ...entry, place, mood, disc: disc ?? 'none', pose };
  if (pose === 'swarm') {
    const main = entry.swarm[0];
    plan.parts = [[0.18, 0.2, 0.34, -14], [0.83, 0.24, 0.3, 16], [0.85, 0.6, 0.32, 8], [0.46, 0.47, 0.78, 0]].map((s, i) => ({ ...partOf(main, s, house[0]), ...(i < 3 ? { x: s[0], y: s[1], size: s[2], rot: s[3], lift: -0.1, flip: i === 1 } : {}) }));
    return plan;
  }
  const parts = entry[pose].map((t, i) => (t ? partOf(t, SLOTS[pose][i] ?? SLOTS[pose][0], house[i % 3]) : null));
  if (pose === 'bust' || pose === 'rank') {
    // a face in the dark behind every helmet, hood and mask
    const hd = parts[1], [fx, fy, fs] = entry.face ?? [hd.x, hd.y + 0.012, hd.size];
    const face = { x: fx, y: fy, size: fs, mat: 'ink', line: 0.4, face: true, rim: 0, lift: -0.3 };
    const stare = entry.stare && { x: fx, y: fy, size: fs, mat: 'ink', glow: rgb(entry.stare), stare: true, line: 0 };
    plan.parts = [parts[2], fs && face, parts[0], parts[1], stare, ...parts.slice(3)].filter(Boolean);
    if (pose === 'rank') plan.parts = RANKS.flatMap(([x, y, k, lift]) => plan.parts.map((p) => ({ ...p, x: x + (p.x - 0.5) * k, y: y + (p.y - 0.4) * k, size: p.size * k, lift: (p.lift ?? 0) + lift })));
  } else {
    const [x, y, size] = entry.face ?? [];
    plan.parts = [size && { x, y, size, mat: 'ink', line: 0.4, face: true, rim: 0, lift: -0.3 }, ...parts].filter(Boolean);
  }
  if (pose === 'fly' || pose === 'spell') plan.shadow ??= false;
  if (pose === 'spell' && !NO_CROWD.has(place)) plan.crowd ??= CROWDS[faction];
  if (pose === 'bench') plan.ground ??= 0.63;
  plan.sightline = entry.aim ?? (pose === 'bust' ? [0.5, 0.31] : [0.5, 0.4]);
  return plan;
}

// node faces.mjs --out DIR
// What has to be seen of each card's picture when it fills a window: [x, y, width, height] in shares of the picture, the
// middle of a head with all that it wears, or of the whole subject.
import { readFileSync } from 'node:fs';
import { write } from './lib/files.mjs';
import { expand } from './lib/poses.mjs';

const subjects = JSON.parse(readFileSync(new URL('./subjects.json', import.meta.url), 'utf8'));
const out = process.argv[process.argv.indexOf('--out') + 1];
const HIGH = 936 / 640, FILLS = 0.92;   // a part hardly fills the square that it is drawn in
const OWN = {
  'Great Upheaval': [0.5, 0.42, 0.9, 0.78],
  'Broadside': [0.5, 0.45, 0.9, 0.62],
};

function seen(entry, faction) {
  const { pose, parts } = expand(entry, faction), largest = [...parts].sort((a, b) => b.size - a.size)[0];
  if (pose === 'rank') return [parts.filter((part) => part.face ?? part.id === entry.rank[1].split(' ')[0]).at(-1)];   // in front
  if (pose !== 'bust') return [largest];
  const face = parts.find((part) => part.face), head = parts.find((part) => !part.face && part.id === entry.bust[1].split(' ')[0]) ?? face;
  const worn = parts.filter((part) => part.size < 0.72 && Math.abs(part.x - head.x) < 0.12 && part.y < head.y && part.y > head.y - 0.3);
  return [head, ...worn];
}

const faces = {};
for (const [faction, list] of Object.entries(subjects)) for (const [name, entry] of Object.entries(list)) {
  const parts = seen(entry, faction), edge = (side, by) => Math[side](...parts.map(by));
  const half = (part) => part.size * FILLS / 2;
  const left = edge('min', (p) => p.x - half(p)), right = edge('max', (p) => p.x + half(p));
  const top = edge('min', (p) => p.y - half(p) / HIGH), bottom = edge('max', (p) => p.y + half(p) / HIGH);
  faces[name] = OWN[name] ?? [(left + right) / 2, (top + bottom) / 2, right - left, bottom - top].map((v) => Math.round(v * 1000) / 1000);
}
await write(out, { 'data/art_ia_faces.json': JSON.stringify({ faces }, null, '\t').replace(/\[\s+([^\]]*?)\s+\]/g, (_, list) => `[${list.replace(/\s+/g, ' ')}]`) + '\n' });

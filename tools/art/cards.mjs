// node cards.mjs --out DIR [--only NAME,NAME...] [--jobs N]
// Every card, and the lists by which the game finds its pictures. NAME: a card or a faction.
import { readFileSync } from 'node:fs';
import { slug } from './lib/files.mjs';
import { make } from './lib/jobs.mjs';

// Objectives show these cards' pictures from a folder of their own.
const OBJECTIVES = new Set(['Impact Ram', 'Overload Core', 'Ember Spark', 'Rally Banner', 'Ancient Tree']);
const subjects = JSON.parse(readFileSync(new URL('./subjects.json', import.meta.url), 'utf8'));

const jobs = [], whole = {}, parts = {};
for (const [faction, list] of Object.entries(subjects)) {
  for (const [name, entry] of Object.entries(list)) jobs.push({ name, groups: [faction], faction, entry, jpg: OBJECTIVES.has(name) });
  for (const name of Object.keys(list).sort()) {
    const s = slug(name);
    whole[name] = `art/ia/${s}.webp`;
    parts[name] = { background: `art/ia/parts/${s}_background.webp`, character: `art/ia/parts/${s}_character.webp`, source: whole[name] };
  }
}
const text = (list) => JSON.stringify(list, null, '\t') + '\n';
await make(new URL('./lib/card.mjs', import.meta.url), jobs, { 'data/art_ia.json': text(whole), 'data/art_ia_parts.json': text({ parts }) });

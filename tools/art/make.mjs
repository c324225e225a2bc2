// node make.mjs --out DIR [--only NAME,NAME...] [--jobs N]
// NAME: a card, a faction, or one of cards, backs, packs, frames, logo, tavern, backdrop.
import { readFileSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { runAll } from './lib/jobs.mjs';
import { slug } from './lib/draw.mjs';
import { BACKS, FINISHES, KINDS as PACKS } from './lib/backs.mjs';
import { FRAMES, SINGLES } from './lib/frames.mjs';

const options = { out: null, only: null, jobs: undefined };
for (let i = 2; i < process.argv.length; i += 2) {
  const key = process.argv[i].replace(/^--/, '');
  if (!(key in options) || process.argv[i + 1] === undefined) stop(`unknown option ${process.argv[i]}`);
  options[key] = process.argv[i + 1];
}
if (!options.out) stop('--out is missing');
const out = resolve(options.out), threads = options.jobs === undefined ? undefined : Number(options.jobs);
if (threads !== undefined && !(threads >= 1)) stop('--jobs must be a number from 1');

function stop(text) {
  console.error(`${text}\nusage: node make.mjs --out DIR [--only NAME,NAME...] [--jobs N]`);
  process.exit(2);
}

// Objectives show these cards' pictures from a folder of their own.
const OBJECTIVES = new Set(['Impact Ram', 'Overload Core', 'Ember Spark', 'Rally Banner', 'Ancient Tree']);
const subjects = JSON.parse(readFileSync(new URL('./subjects.json', import.meta.url), 'utf8'));

const jobs = [];
const add = (group, name, job) => jobs.push({ name, groups: [...group, slug(name)], out, ...job });
add(['tavern'], 'tavern', { kind: 'tavern' });   // the longest first
add(['backdrop'], 'backdrop', { kind: 'backdrop' });
add(['logo'], 'logo', { kind: 'logo' });
for (const [faction, list] of Object.entries(subjects)) for (const [name, entry] of Object.entries(list)) add(['cards', faction], name, { kind: 'card', faction, entry, jpg: OBJECTIVES.has(name) });
for (const id in BACKS) add(['backs'], `back ${id}`, { kind: 'back', id });
for (const id in PACKS) add(['packs'], `pack ${id}`, { kind: 'pack', id, file: `pack_${id}` });
for (const id in { ...BACKS, ...FINISHES }) add(['packs'], `pack finish ${id}`, { kind: 'pack', id, file: `pack_finish_${id}` });
for (const f of FRAMES) for (const tag of ['10', '15']) add(['frames'], [...f, tag].join(' '), { kind: 'frame', frame: f, tag });
for (const id in SINGLES) add(['frames'], id, { kind: 'single', id });

const only = options.only?.split(',').map(slug), chosen = only ? jobs.filter((j) => j.groups.some((g) => only.includes(g))) : jobs;
if (!chosen.length) stop(`nothing is called "${options.only}"`);

// The lists by which the game finds the pictures always name every card.
const whole = {}, parts = {};
for (const list of Object.values(subjects)) for (const name of Object.keys(list).sort()) {
  const s = slug(name);
  whole[name] = `art/ia/${s}.webp`;
  parts[name] = { background: `art/ia/parts/${s}_background.webp`, character: `art/ia/parts/${s}_character.webp`, source: whole[name] };
}
await mkdir(join(out, 'data'), { recursive: true });
await writeFile(join(out, 'data/art_ia.json'), JSON.stringify(whole, null, '\t') + '\n');
await writeFile(join(out, 'data/art_ia_parts.json'), JSON.stringify({ parts }, null, '\t') + '\n');

const start = Date.now();
let done = 0;
const failed = await runAll(chosen, threads, () => { if (++done % 25 === 0 || done === chosen.length) console.log(`${done} of ${chosen.length}`); });
for (const f of failed) console.error(`${f.name}: ${f.error}`);
console.log(`${chosen.length - failed.length} jobs in ${((Date.now() - start) / 1000).toFixed(1)} s`);
process.exit(failed.length ? 1 : 0);

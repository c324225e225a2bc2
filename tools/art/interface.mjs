// node interface.mjs --out DIR [--only NAME,NAME...] [--jobs N]
// What stands around the cards. NAME: backs, packs, frames, logo, tavern, backdrop.
import { BACKS, FINISHES, KINDS as PACKS } from './lib/backs.mjs';
import { FRAMES, SINGLES } from './lib/frames.mjs';
import { make } from './lib/jobs.mjs';

const jobs = ['tavern', 'backdrop', 'logo'].map((name) => ({ name, groups: [], kind: name }));  // the longest first
const add = (group, name, job) => jobs.push({ name, groups: [group], ...job });
for (const id in BACKS) add('backs', `back ${id}`, { kind: 'back', id });
for (const id in PACKS) add('packs', `pack ${id}`, { kind: 'pack', id, file: `pack_${id}` });
for (const id in { ...BACKS, ...FINISHES }) add('packs', `pack finish ${id}`, { kind: 'pack', id, file: `pack_finish_${id}` });
for (const f of FRAMES) for (const tag of ['10', '15']) add('frames', [...f, tag].join(' '), { kind: 'frame', frame: f, tag });
for (const id in SINGLES) add('frames', id, { kind: 'single', id });
await make(new URL('./lib/chrome.mjs', import.meta.url), jobs);

// node check.mjs [DATA.json ...]   Checks subjects.json. With the game's data files (give them all): every card has its picture, and no picture is left over.
import { readFileSync } from 'node:fs';
import { hasIcon } from './lib/icons.mjs';
import { MOODS } from './lib/palette.mjs';
import { expand } from './lib/poses.mjs';
import { PLACES } from './lib/scenery.mjs';

const subjects = JSON.parse(readFileSync(new URL('./subjects.json', import.meta.url), 'utf8'));
const problems = [], names = new Set();
for (const [faction, list] of Object.entries(subjects)) {
  const seen = new Map();
  for (const [name, entry] of Object.entries(list)) {
    if (names.has(name)) problems.push(`${name}: listed twice`);
    names.add(name);
    try {
      const plan = expand(entry, faction), ids = plan.parts.map((p) => p.id).filter(Boolean);
      if (!PLACES[plan.place]) problems.push(`${name}: no place "${plan.place}"`);
      if (!MOODS[plan.mood]) problems.push(`${name}: no mood "${plan.mood}"`);
      for (const id of ids) if (!hasIcon(id)) problems.push(`${name}: no icon "${id}"`);
      const key = [...new Set(ids)].sort().join(' ');
      if (seen.has(key)) problems.push(`${name}: same silhouettes as ${seen.get(key)}`);
      seen.set(key, name);
    } catch (e) { problems.push(`${name}: ${e.message}`); }
  }
}
// Cards, tokens, prizes, characters, reprisals have a name and a faction; equipment modules have a name and a kind.
const needed = new Set(), files = process.argv.slice(2);
const visit = (v) => {
  if (!v || typeof v !== 'object') return;
  if (typeof v.name === 'string' && (v.faction || v.kind === 'equipment')) needed.add(v.name);
  Object.values(v).forEach(visit);
};
for (const file of files) visit(JSON.parse(readFileSync(file, 'utf8')));
for (const name of needed) if (!names.has(name)) problems.push(`${name}: has no picture`);
if (files.length) for (const name of names) if (!needed.has(name)) problems.push(`${name}: no card of this name`);
console.log(problems.length ? problems.join('\n') : `${names.size} subjects, no problem`);
process.exit(problems.length ? 1 : 0);

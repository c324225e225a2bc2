// node great.mjs --out DIR
// Figures and grounds of the cards that fill the whole screen in a match, and of all legendary ones, at twice the usual size.
import { readFileSync } from 'node:fs';
import { raw, slug, write } from './lib/files.mjs';
import { picture, WIDTH, HEIGHT } from './lib/picture.mjs';
import { expand } from './lib/poses.mjs';

const read = (path) => JSON.parse(readFileSync(new URL(path, import.meta.url), 'utf8'));
const { cards } = read('../../data/presentation/card_moments.json');
const legendary = new Set(read('../../data/progression/catalog.json').items.filter((item) => item.rarity === 'legendary').map((item) => item.id));
const out = process.argv[process.argv.indexOf('--out') + 1];

const fills = (moment) => ['cinematic', 'takeover'].includes(moment?.preset ?? moment);
for (const [faction, list] of Object.entries(read('./subjects.json'))) for (const [name, entry] of Object.entries(list)) {
  if (!fills(cards[name]?.deploy) && !fills(cards[name]?.order_reveal) && !legendary.has(`card:${name}`)) continue;
  const p = picture(name, expand(entry, faction), 2 * WIDTH, 2 * HEIGHT), path = `art/ia/great/${slug(name)}`;
  await write(out, {
    [`${path}_background.webp`]: raw(p.background, 3, p).webp({ quality: 70, effort: 4 }),
    [`${path}_character.webp`]: raw(p.character, 4, p).webp({ quality: 76, alphaQuality: 80, effort: 4 }),
  });
}

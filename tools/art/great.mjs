// node great.mjs --out DIR
// Figures and grounds of the cards that fill the whole screen in a match, at twice the usual size.
import { readFileSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { slug } from './lib/draw.mjs';
import { picture, WIDTH, HEIGHT } from './lib/picture.mjs';
import { expand } from './lib/poses.mjs';

const read = (path) => JSON.parse(readFileSync(new URL(path, import.meta.url), 'utf8'));
const { cards } = read('../../data/presentation/card_moments.json');
const folder = join(process.argv[process.argv.indexOf('--out') + 1], 'art/ia/great');
await mkdir(folder, { recursive: true });

const fills = (moment) => ['cinematic', 'takeover'].includes(moment?.preset ?? moment);
for (const [faction, list] of Object.entries(read('./subjects.json'))) for (const [name, entry] of Object.entries(list)) {
  if (!fills(cards[name]?.deploy) && !fills(cards[name]?.order_reveal)) continue;
  const p = picture(name, expand(entry, faction), 2 * WIDTH, 2 * HEIGHT);
  const save = (part, channels, options) => sharp(p[part], { raw: { width: p.width, height: p.height, channels } }).webp({ effort: 4, ...options }).toFile(join(folder, `${slug(name)}_${part}.webp`));
  await save('background', 3, { quality: 70 });
  await save('character', 4, { quality: 76, alphaQuality: 80 });
}

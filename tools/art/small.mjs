// node small.mjs --out DIR --from DIR
// Every card's picture of the second folder again at half its size, for cards in lists and on the board.
import { mkdir, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';

const option = (name) => process.argv[process.argv.indexOf(name) + 1];
const pictures = join(option('--from'), 'art/ia'), folder = join(option('--out'), 'art/ia/small');
await mkdir(folder, { recursive: true });
for (const file of (await readdir(pictures)).filter((name) => name.endsWith('.webp')))
  await sharp(join(pictures, file)).resize({ width: 320 }).webp({ quality: 84, effort: 4 }).toFile(join(folder, file));

// node wrappers.mjs --out DIR --from DIR
// Every pack wrapper of the second folder again at half its size, for the ring in which a player chooses one of many.
import { mkdir, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';

const option = (name) => process.argv[process.argv.indexOf(name) + 1];
const pictures = join(option('--from'), 'assets/ui/art'), folder = join(option('--out'), 'assets/ui/art/small');
await mkdir(folder, { recursive: true });
for (const file of (await readdir(pictures)).filter((name) => /^pack_.*\.png$/.test(name)))
  await sharp(join(pictures, file)).resize({ width: 512 }).webp({ quality: 88, effort: 4 }).toFile(join(folder, file.replace('.png', '.webp')));

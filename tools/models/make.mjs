// Every model of the game: node make.mjs --out DIR [--only NAME] writes DIR/assets/board3d/NAME.glb, in a moment.
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pack } from './pack.mjs';
import { brazier, obelisk } from './table.mjs';

const MODELS = {
  pack_standard: () => pack(),
  pack_collection: () => pack({ depth: 1.16, stone: 1.22 }),
  obelisk,
  brazier,
};

const option = (name) => { const i = process.argv.indexOf(`--${name}`); return i < 0 ? undefined : process.argv[i + 1]; };
const folder = join(option('out') ?? 'out', 'assets/board3d');
await mkdir(folder, { recursive: true });
for (const [name, make] of Object.entries(MODELS))
  if (!option('only') || option('only') === name) await writeFile(join(folder, `${name}.glb`), make());

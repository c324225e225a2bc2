// node make.mjs --out DIR   Writes DIR/assets/fonts.
import { copyFile, mkdir, readFile, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { decompress } from 'wawoff2';

// The symbol fonts are asked in the order symbols2, symbols, math, emoji.
const COPIES = {
  'glyphs_symbols2.ttf': '@expo-google-fonts/noto-sans-symbols-2/400Regular/NotoSansSymbols2_400Regular.ttf',
  'glyphs_symbols.ttf': '@expo-google-fonts/noto-sans-symbols/600SemiBold/NotoSansSymbols_600SemiBold.ttf',
  'glyphs_math.ttf': '@expo-google-fonts/noto-sans-math/400Regular/NotoSansMath_400Regular.ttf',
  'glyphs_emoji.ttf': '@expo-google-fonts/noto-emoji/600SemiBold/NotoEmoji_600SemiBold.ttf',
};
// The main font comes in one file for each of its alphabets: the first writes the game's texts, the others players' names.
const EXO = '@fontsource-variable/exo-2', ALPHABETS = {
  'Exo2-Variable.ttf': 'latin',
  'Exo2-Variable-latin-ext.ttf': 'latin-ext',
  'Exo2-Variable-vietnamese.ttf': 'vietnamese',
  'Exo2-Variable-cyrillic.ttf': 'cyrillic',
  'Exo2-Variable-cyrillic-ext.ttf': 'cyrillic-ext',
};

if (process.argv[2] !== '--out' || !process.argv[3]) {
  console.error('usage: node make.mjs --out DIR');
  process.exit(2);
}
const folder = resolve(process.argv[3], 'assets/fonts'), source = (path) => fileURLToPath(new URL(`./node_modules/${path}`, import.meta.url));
await mkdir(folder, { recursive: true });
for (const [name, alphabet] of Object.entries(ALPHABETS))
  await writeFile(join(folder, name), await decompress(await readFile(source(`${EXO}/files/exo-2-${alphabet}-wght-normal.woff2`))));
await copyFile(source(`${EXO}/LICENSE`), join(folder, 'Exo2-Variable_licence.txt'));
for (const [name, path] of Object.entries(COPIES)) {
  await copyFile(source(path), join(folder, name));
  await copyFile(source(path.replace(/[^/]+\/[^/]+$/, 'LICENSE_FONT')), join(folder, name.replace('.ttf', '_licence.txt')));
}
console.log(`${Object.keys({ ...ALPHABETS, ...COPIES }).length} fonts`);

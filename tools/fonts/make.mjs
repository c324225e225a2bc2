// node make.mjs --out DIR   Writes DIR/assets/fonts.
import { copyFile, mkdir, readFile, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { decompress } from 'wawoff2';

// The symbol fonts are asked in the order symbols2, symbols, math, emoji.
const COPIES = {
  'Exo2-Medium.ttf': '@expo-google-fonts/exo-2/500Medium/Exo2_500Medium.ttf',   // names in scripts that the variable font lacks
  'glyphs_symbols2.ttf': '@expo-google-fonts/noto-sans-symbols-2/400Regular/NotoSansSymbols2_400Regular.ttf',
  'glyphs_symbols.ttf': '@expo-google-fonts/noto-sans-symbols/600SemiBold/NotoSansSymbols_600SemiBold.ttf',
  'glyphs_math.ttf': '@expo-google-fonts/noto-sans-math/400Regular/NotoSansMath_400Regular.ttf',
  'glyphs_emoji.ttf': '@expo-google-fonts/noto-emoji/600SemiBold/NotoEmoji_600SemiBold.ttf',
};
const VARIABLE = '@fontsource-variable/exo-2/files/exo-2-latin-wght-normal.woff2';

if (process.argv[2] !== '--out' || !process.argv[3]) {
  console.error('usage: node make.mjs --out DIR');
  process.exit(2);
}
const folder = resolve(process.argv[3], 'assets/fonts'), source = (path) => fileURLToPath(new URL(`./node_modules/${path}`, import.meta.url));
await mkdir(folder, { recursive: true });
await writeFile(join(folder, 'Exo2-Variable.ttf'), await decompress(await readFile(source(VARIABLE))));
for (const [name, path] of Object.entries(COPIES)) {
  await copyFile(source(path), join(folder, name));
  await copyFile(source(path.replace(/[^/]+\/[^/]+$/, 'LICENSE_FONT')), join(folder, name.replace('.ttf', '_licence.txt')));
}
console.log(`${Object.keys(COPIES).length + 1} fonts`);

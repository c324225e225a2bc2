// node check.mjs [DIR]   Checks that the fonts in DIR (default: ../../build/assets-root) have every character that the game writes.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const here = (path) => fileURLToPath(new URL(path, import.meta.url));
const folder = join(process.argv[2] ?? here('../../build/assets-root'), 'assets/fonts');
const FONTS = ['Exo2-Variable', 'glyphs_symbols2', 'glyphs_symbols', 'glyphs_math', 'glyphs_emoji'];
const SIGNS = '·×−—…→•›“”↻√∞⊘⏱⏻①▣▤▲▼◆◇◈◧◫★☠♥♨⚔⚙⚡⛨✋✖✚✦✶❄📜';

// The tables of a font, and the characters that it has outlines for.
function read(name) {
  const d = readFileSync(join(folder, `${name}.ttf`)), tables = {}, has = new Set();
  for (let i = 0, o = 12; i < d.readUInt16BE(4); i++, o += 16) tables[d.toString('latin1', o, o + 4)] = d.readUInt32BE(o + 8);
  const map = tables.cmap;
  for (let i = 0; i < d.readUInt16BE(map + 2); i++) {
    const t = map + d.readUInt32BE(map + 8 + 8 * i), format = d.readUInt16BE(t);
    if (format === 12) {
      for (let g = 0, o = t + 16; g < d.readUInt32BE(t + 12); g++, o += 12) for (let c = d.readUInt32BE(o); c <= d.readUInt32BE(o + 4); c++) has.add(c);
    } else if (format === 4) {
      const n = d.readUInt16BE(t + 6), at = (k, s) => d.readUInt16BE(t + 14 + k * n + (k ? 2 : 0) + s);
      for (let s = 0; s < n; s += 2) for (let c = at(1, s); c <= at(0, s) && c < 0xffff; c++) {
        const range = at(3, s), o = t + 16 + 3 * n + s + range + 2 * (c - at(1, s));
        if (range ? d.readUInt16BE(o) : (c + at(2, s)) & 0xffff) has.add(c);
      }
    }
  }
  return { name, tables, has };
}

const fonts = FONTS.map(read), wanted = new Set(SIGNS), problems = [];
for (const file of ['en', 'es']) for (const c of readFileSync(here(`../../i18n/${file}.json`), 'utf8')) if (c > '~') wanted.add(c);
for (const { name, tables } of fonts) if (!tables.glyf && !tables['CFF ']) problems.push(`${name}: has no outlines`);
if (!fonts[0].tables.fvar) problems.push('Exo2-Variable: has no weight axis');
for (const c of wanted) {
  const code = c.codePointAt(0);
  if (code === 0xfe0f || code === 0x200d) continue;   // they draw nothing, but change the character before them
  const font = fonts.find((f) => f.has.has(code));
  if (!font) problems.push(`${c} U+${code.toString(16).toUpperCase()}: in no font`);
  else if (process.env.LIST) console.log(c, font.name);
}
console.log(problems.length ? problems.join('\n') : `${wanted.size} signs, no problem`);
process.exit(problems.length ? 1 : 0);

// node make-site.mjs PROGRAM_DIR ASSETS_DIR SITE_DIR KEPT_DIR STAMP
// Writes the page, the program and the game's files as a site. Every file but index.html is named after its content, so
// that browsers may keep it forever, and has compressed copies, so that the server needn't compress it. Slow results are
// cached in KEPT_DIR, which several checkouts may share.
import { createHash } from 'node:crypto';
import { execFile } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync, readFileSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import subsetFont from 'subset-font';

if (process.argv.length !== 7) {
  console.error('usage: node make-site.mjs PROGRAM_DIR ASSETS_DIR SITE_DIR KEPT_DIR STAMP');
  process.exit(2);
}
const [program, assets, site, kept] = process.argv.slice(2, 6).map((path) => resolve(path)), stamp = process.argv[6];
const source = fileURLToPath(new URL('..', import.meta.url));
for (const folder of [site, kept]) mkdirSync(folder, { recursive: true });

// The first part is loaded before the first screen; the others follow in this order while the player is in the menu. A
// file belongs to the first part that matches it.
const PARTS = [
  ['start', /^\/(data|i18n|card_skins|shaders|assets\/fonts|card_backs|assets\/logo)|^\/assets\/ui\/art\/(?!pack_|small\/)|^\/assets\/ui\/menu\/tavern\.|^\/assets\/audio\/sfx\/(back|click|confirm|open|close|toggle|transition|error)_/],
  ['match', /^\/assets\/(audio\/sfx|board3d|ui\/table)\//],
  ['more', /^\/assets\/ui/],
  ['music', /^\/assets\/audio\/music/],
];

const digest = (bytes) => createHash('sha256').update(bytes).digest('hex').slice(0, 16);
const used = new Set(['index.html', 'art']);

// Returns the cached file for these bytes, or makes it. Another checkout may be making the same one.
const making = new Map();
function made(bytes, ending, make) {
  const place = join(kept, digest(bytes) + ending), unfinished = `${place}-${process.pid}${ending}`;
  if (!making.has(place)) making.set(place, existsSync(place) ? place : make(unfinished).then(() => {
    renameSync(unfinished, place);
    return place;
  }));
  return making.get(place);
}

const BROTLI = { params: { [constants.BROTLI_PARAM_QUALITY]: 11, [constants.BROTLI_PARAM_LGWIN]: 24 } };
const PACKERS = {
  '.br': (bytes) => promisify(brotliCompress)(bytes, BROTLI),
  '.gz': (bytes) => promisify(gzip)(bytes, { level: 9 }),
};
function pack(file, bytes) {
  return Promise.all(Object.entries(PACKERS).map(async ([ending, packer]) => {
    used.add(file + ending);
    copyFileSync(await made(bytes, ending, async (place) => writeFileSync(place, await packer(bytes))), join(site, file + ending));
  }));
}
async function offer(name, bytes, packs = true) {
  const dot = name.lastIndexOf('.'), file = `${name.slice(0, dot)}-${digest(bytes)}${name.slice(dot)}`;
  used.add(file);
  writeFileSync(join(site, file), bytes);
  if (packs) await pack(file, bytes);
  return { file, bytes: bytes.length };
}

// Converts large pictures to WebP, which is much smaller without a visible difference. They keep their names, since the
// game detects a picture's format by its content.
async function smaller(path, bytes) {
  const lossless = bytes.length < 40_000 || /logo\.png$/.test(path);
  const place = await made(bytes, '.webp', (place) => promisify(execFile)('ffmpeg', ['-loglevel', 'error', '-y', '-i', path,
    '-c:v', 'libwebp', '-lossless', lossless ? '1' : '0', '-quality', lossless ? '100' : '92', '-compression_level', '6', place]));
  const packed = readFileSync(place);
  return packed.length < bytes.length ? packed : bytes;
}

// The page gets only those characters of the symbol fonts that texts and code use: a few dozen out of thousands.
const signs = new Set();
function readSigns(folder) {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    if (entry.isDirectory()) readSigns(join(folder, entry.name));
    else if (/\.(json|cpp|h)$/.test(entry.name)) for (const sign of readFileSync(join(folder, entry.name), 'utf8')) signs.add(sign);
  }
}
for (const folder of ['data', 'i18n', 'src']) readSigns(join(source, folder));

const files = new Map(), pictures = [];
const credits = [join(source, 'CREDITS.md')];  // and the licences of what the page contains
function collect(root, folder) {
  for (const entry of readdirSync(join(root, folder), { withFileTypes: true })) {
    const path = `${folder}/${entry.name}`;
    if (entry.isDirectory()) collect(root, path);
    else if (entry.name.endsWith('_licence.txt')) credits.push(join(root, path));
    else files.set(path, readFileSync(join(root, path)));
    if (path.endsWith('.png')) pictures.push([path, join(root, path)]);
  }
}
for (const folder of ['/data', '/i18n', '/card_skins', '/shaders']) collect(source, folder);
for (const folder of ['/data', '/assets', '/card_backs']) collect(assets, folder);
const LIBRARIES = ['emscripten', 'libfreetype-dev', 'libfribidi-dev', 'libglm-dev', 'libharfbuzz-dev', 'libpolyclipping-dev', 'libstb-dev',
  'libwebp-dev', 'nlohmann-json3-dev'];
credits.push(...LIBRARIES.map((name) => `/usr/share/doc/${name}/copyright`), '/usr/share/common-licenses/LGPL-2.1');
await Promise.all(Array.from({ length: availableParallelism() }, async () => {
  for (let next; (next = pictures.pop()); ) files.set(next[0], await smaller(next[1], files.get(next[0])));
}));

for (const [path, bytes] of files)
  if (path.includes('/glyphs_')) files.set(path, await subsetFont(bytes, [...signs].join(''), { targetFormat: 'truetype' }));

const logoPicture = files.get('/assets/logo.png');

const parts = await Promise.all(PARTS.map(([name, wanted]) => {
  const list = [], contents = [];
  let at = 0;
  for (const [path, bytes] of [...files].filter(([path]) => wanted.test(path))) {
    list.push([path, at, bytes.length]);
    contents.push(bytes);
    at += bytes.length;
    files.delete(path);
  }
  const head = Buffer.from(JSON.stringify(list)), length = Buffer.alloc(4);
  length.writeUInt32LE(head.length);
  return offer(`${name}.data`, Buffer.concat([length, head, ...contents])).then((part) => ({ name, ...part }));
}));
if (files.size) throw new Error(`No part has ${[...files.keys()].slice(0, 5)}`);

const texts = Object.fromEntries(['en', 'es'].map((language) => {
  const all = JSON.parse(readFileSync(join(source, `i18n/${language}.json`)));
  return [language, Object.fromEntries(Object.entries(all).filter(([key]) => key.startsWith('page.')).map(([key, text]) => [key.slice(5), text]))];
}));
const build = {
  script: await offer('quillmark.js', readFileSync(join(program, 'quillmark.js'))),
  program: await offer('quillmark.wasm', readFileSync(join(program, 'quillmark.wasm'))),
  decoder: await offer('decoder.js', readFileSync(join(source, 'web/decoder.js'))),
  parts, texts, stamp,
};
await pack('art/manifest.json', readFileSync(join(site, 'art/manifest.json')));  // the one long text among the card pictures
const back = join(assets, 'card_backs/default/back.webp');  // with the quill that the desktop's window wears too
const iconPicture = await made(readFileSync(back), '.png', (place) => promisify(execFile)('ffmpeg', ['-loglevel', 'error', '-y',
  '-i', back, '-vf', 'crop=430:430:105:255,scale=64:64', place]));
const logo = await offer('logo.webp', logoPicture, false), icon = await offer('icon.png', readFileSync(iconPicture), false), script = await offer('page.js', readFileSync(join(source, 'web/page.js')));
const licences = await offer('credits.txt', Buffer.from(credits.map((file) => readFileSync(file, 'utf8')).join('\n\n')));
const page = readFileSync(join(source, 'web/index.html'), 'utf8')
  .replace('{{build}}', () => JSON.stringify(build).replaceAll('<', '\\u003c'))
  .replace('{{page}}', script.file)
  .replace('{{logo}}', logo.file)
  .replace('{{icon}}', icon.file)
  .replace('{{credits}}', licences.file);
// Keeps the previous site's files until the next run, for players whose page is still loading them.
const index = join(site, 'index.html'), before = existsSync(index) ? readFileSync(index, 'utf8') : '';
writeFileSync(index, page);
for (const file of readdirSync(site))
  if (!used.has(file) && !before.includes(file.replace(/\.(br|gz)$/, ''))) rmSync(join(site, file), { recursive: true });

const packed = (name) => readFileSync(join(site, `${name}.br`)).length;
for (const { name, file, bytes } of [{ name: 'program', ...build.program }, { name: 'script', ...build.script }, ...parts])
  console.log(`${name.padEnd(8)} ${(bytes / 1e6).toFixed(2)} MB, packed ${(packed(file) / 1e6).toFixed(2)}`);

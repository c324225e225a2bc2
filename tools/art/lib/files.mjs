// How what was drawn becomes files in the names, sizes and formats that the game reads.
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import sharp from 'sharp';

export const slug = (name) => name.toLowerCase().replace(/[^a-z0-9]+/g, '_').replace(/^_+|_+$/g, '');

export const raw = (data, channels, { width, height }) => sharp(data, { raw: { width, height, channels } });
export const flat = (picture) => raw(picture.flat, 3, picture);

// files: path below the folder: text or picture
export async function write(folder, files) {
  for (const [path, content] of Object.entries(files)) {
    const file = join(folder, path);
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, typeof content === 'string' ? content : await content.toBuffer());
  }
}

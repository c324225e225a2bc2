// The files of one card.
import { flat, raw, slug } from './files.mjs';
import { picture } from './picture.mjs';
import { expand } from './poses.mjs';

export function draw({ name, entry, faction, jpg, thumb }) {
  const p = picture(name, expand(entry, faction)), s = slug(name);
  if (thumb) return { [`${s}.png`]: flat(p).resize(thumb).png() };
  return {
    [`art/ia/${s}.webp`]: flat(p).webp({ quality: 80, effort: 4 }),
    [`art/ia/parts/${s}_background.webp`]: raw(p.background, 3, p).webp({ quality: 70, effort: 4 }),
    [`art/ia/parts/${s}_character.webp`]: raw(p.character, 4, p).webp({ quality: 76, alphaQuality: 80, effort: 4 }),
    ...(jpg && { [`art/cards/${s}.jpg`]: flat(p).jpeg({ quality: 84 }) }),
  };
}

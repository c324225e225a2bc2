// The files of everything that stands around the cards, by kind.
import { cardBack, wrapper, manifest } from './backs.mjs';
import { flat } from './files.mjs';
import { frame, SINGLES } from './frames.mjs';
import { tavern, backdrop } from './halls.mjs';
import { logo } from './logo.mjs';

const UI = 'assets/ui/art';

const KINDS = {
  back: ({ id }) => ({ [`card_backs/${id}/back.webp`]: flat(cardBack(id)).webp({ quality: 84 }), [`card_backs/${id}/manifest.json`]: JSON.stringify(manifest(id), null, '\t') + '\n' }),
  pack: ({ id, file }) => ({ [`${UI}/${file}.png`]: flat(wrapper(id)).png({ palette: true, quality: 92 }) }),
  frame: async ({ frame: [kind, look, state], tag }) => ({ [`${UI}/${kind}_${look}_${state}_${tag}.png`]: await frame(kind, look, state, tag) }),
  single: async ({ id }) => ({ [`${UI}/${id}.png`]: await SINGLES[id]() }),
  logo: async () => ({ 'assets/logo.png': await logo() }),
  tavern: () => ({ 'assets/ui/menu/tavern.webp': flat(tavern()).webp({ quality: 84 }) }),
  backdrop: () => ({ [`${UI}/backdrop.webp`]: flat(backdrop()).webp({ quality: 84 }) }),
};

export const draw = (job) => KINDS[job.kind](job);

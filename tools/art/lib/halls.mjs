// The wide paintings behind the menus.
import { picture } from './picture.mjs';
import { partOf } from './poses.mjs';

const part = (t, o) => ({ ...partOf(t, [0.5, 0.5, 0.2, 0], 'bark/brass'), ...o });
const W = 1920, H = 1080;

// The table's middle lies at 51.9 % of the width and 69 % of the height: the menu lays its cards there.
export function tavern() {
  const x = 0.519 * W, y = 0.69 * H;
  const foot = `<path d="M${x - 70} ${y + 40}L${x + 70} ${y + 40}L${x + 46} ${y + 190}L${x + 190} ${y + 262}L${x - 190} ${y + 262}L${x - 46} ${y + 190}Z"/>`;
  const rim = `<ellipse cx="${x}" cy="${y + 26}" rx="432" ry="118"/><rect x="${x - 432}" y="${y}" width="864" height="26"/>`;
  const top = `<ellipse cx="${x}" cy="${y}" rx="432" ry="112"/>`;
  const plan = {
    place: 'tavern', mood: 'inn', disc: 'moon', sun: [0.52, 0.27, 0.04], unit: 1.55, ground: 0.64, pose: 'hall', shadow: false, lines: 'rings', aim: [0.519, 0.5],
    sightline: [0.519, 0.34], glow: 'ffb860', fx: ['embers:90'], front: 'none',
    parts: [
      { svg: foot, x: 0.5, y: 0.5, size: 0.8, mat: 'bark', trim: 'bark', lift: -0.2 }, { svg: rim, size: 0.7, mat: 'bark', lift: -0.16 }, { svg: top, size: 3.4, mat: 'board', lift: 0.1, rim: 0.3 },
      part('lit-candelabra brass/gold @.351,.578,.085'), part('candles ivory/gold @.694,.607,.05'), part('beer-stein brass/ivory @.37,.7,.042'), part('quill-ink cloth/ivory @.672,.69,.045'), part('two-coins gold/gold @.43,.757,.034'),
      part('lantern-flame brass/gold @.258,.2,.075 h70 ^^ffc860'), part('lantern-flame brass/gold @.785,.18,.085 h70 ^^ffc860'), part('lantern-flame brass/gold @.43,.1,.055 h70 ^^ffc860'), part('lantern-flame brass/gold @.61,.1,.055 h70 ^^ffc860'),
    ],
  };
  return picture('tavern', plan, W, H);
}

// A quiet night for every other screen: texts and frames stand on it, so it is sunk deep into the ink.
export function backdrop() {
  const p = picture('backdrop', { place: 'night', mood: 'quiet', disc: 'moon', sun: [0.72, 0.3, 0.075], unit: 1.7, ground: 0.98, pose: 'hall', shadow: false, lines: 'rings', sightline: [0.72, 0.3], glow: '8a6ad8', fx: ['stars:90'], where: (x, y) => y < H * 0.44 && Math.hypot(x - W * 0.72, y - H * 0.3) > W * 0.1, parts: [] }, W, H);
  const ink = [10, 9, 24];
  for (let i = 0; i < p.flat.length; i++) p.flat[i] = ink[i % 3] + (p.flat[i] - ink[i % 3]) * 0.24;
  return p;
}

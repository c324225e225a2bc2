// The rules give the same matches in a page as on the desktop, to the last random number.
import assert from 'node:assert/strict';
import { execFile } from 'node:child_process';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';

const root = fileURLToPath(new URL('../..', import.meta.url)), run = promisify(execFile);
const SERIES = [
  ['--decks', 'random:7,random:9', '--levels', 'veteran,novice', '--matches', '100'],
  ['--decks', 'essence:green,essence:red', '--levels', 'apprentice', '--matches', '100', '--objectives', '--evolve'],
  ['--decks', 'catalog', '--levels', 'novice', '--matches', '100', '--board', 'classic', '--seed', '500'],
];

const digests = async (program, ...before) => (await Promise.all(SERIES.map(async (series) => {
  const { stdout } = await run(program, [...before, 'sim', '--events', ...series], { cwd: root, maxBuffer: 1 << 30 });
  return stdout.trim().split('\n').map((line) => JSON.parse(line)).map(({ seed, winner, turns, event_digest, state_digest }) =>
    [seed, winner, turns, event_digest, state_digest].join(' '));
}))).flat();

test('300 matches have the same digests in both builds', { timeout: 1_800_000 }, async () => {
  const [desktop, web] = await Promise.all([digests('build/bin/quillmark-tools'), digests('node', 'build/web/bin/quillmark-tools.js')]);
  assert.equal(desktop.length, 300);
  assert.deepEqual(web, desktop);
});

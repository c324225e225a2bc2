// A desktop window and a page play each other on the server. Both have the same size, so that the page's button
// positions also fit the window.
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { open } from './browser.mjs';
import { startServer } from './server.mjs';

const root = fileURLToPath(new URL('../..', import.meta.url));

// Clicks at the positions it reads, and locks in whenever there are none.
const PLAYER = `
  "$1/build/bin/quillmark" --online --size 1280x720 --user-dir "$2/desktop" --server-url "ws$3" --auth-url "http$3" --dev-anonymous &
  trap 'kill $!' EXIT
  window=$(timeout 300 xdotool search --sync --onlyvisible --name Quillmark | head -n 1)
  xdotool windowfocus "$window"
  echo ready
  while kill -0 $!; do
    if read -r -t 2 x y; then xdotool mousemove --window "$window" "$x" "$y" sleep 0.2 mousedown 1 sleep 0.1 mouseup 1; echo pressed; else xdotool key l; fi
  done`;

test('A window and a page play each other to the result', { timeout: 1_800_000 }, async () => {
  const server = await startServer(root);
  const window = spawn('xvfb-run', ['-a', '-s', '-screen 0 1400x900x24', 'bash', '-c', PLAYER, 'player', root, server.folder, server.url.slice(4, -1)],
    { stdio: ['pipe', 'pipe', 'ignore'], detached: true });
  const game = await open(server.url, { args: ['--online', '--dev-anonymous'] });
  try {
    const closed = new Promise((_, fail) => window.once('exit', () => fail(new Error('The window has closed.'))));
    const answer = () => Promise.race([closed, new Promise((go) => window.stdout.once('data', go))]);
    await answer();
    // The window's state is unknown here, so a press that came too early is repeated.
    const pressUntil = (what, [x, y], test) => game.until(what, async () => {
      window.stdin.write(`${x} ${y}\n`);
      await answer();
      return test(await game.probe());
    });
    const quick = await game.until('The quick match', () => game.probe('QuickButton'));
    await game.press(quick.press);
    await pressUntil('The rival', quick.press, (now) => now?.screen === 'BattleView');
    const keep = await game.until('The opening hand', async () => (await game.probe()).press);
    await game.until('The kept hand', async () => {  // the first press may only skip the meeting of the players
      await game.press(keep);
      await game.frames(30);
      return (await game.probe()).wait;
    });
    await pressUntil('The first turn', keep, (now) => !now.wait);  // with a card to play or without
    assert.ok(await game.playMatch(25) > 2);
  } finally {
    await game.close();
    process.kill(-window.pid);
    await server.stop();
  }
});

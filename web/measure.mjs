// node web/measure.mjs [MATCHES]
// Measures the page for docs/web.md: what is loaded when, how long the main thread is blocked, and the memory after some
// matches in a row. Prints each step of more than 50 ms with its causes, and after its duration the CPU time, which depends
// less on other work on the machine.
import { fileURLToPath } from 'node:url';
import { Steps, causes } from './steps.mjs';
import { open } from './test/browser.mjs';
import { startServer } from './test/server.mjs';

const matches = Number(process.argv[2] ?? 1), LONG = 50, SHOWN = 8;
const root = fileURLToPath(new URL('..', import.meta.url));
const server = await startServer(root);

// Runs in the page: adds up the memory of all textures
function watch() {
  const textures = new Map(), bound = {};
  const gl = WebGL2RenderingContext.prototype;
  const wrap = (name, note) => {
    const real = gl[name];
    gl[name] = function (...given) { note(...given); return real.apply(this, given); };
  };
  const size = (format) => ({ 0x8229: 1, 0x822b: 2, 0x881a: 8, 0x8814: 16 })[format] ?? 4;  // R8, RG8, RGBA16F, RGBA32F
  wrap('bindTexture', (target, texture) => { bound[target] = texture; });
  wrap('texStorage2D', (target, levels, format, w, h) => textures.set(bound[target], w * h * size(format) * (levels > 1 ? 4 / 3 : 1)));
  wrap('texImage2D', (target, level, format, w, h) => { if (!level && typeof h === 'number') textures.set(bound[target], w * h * size(format)); });
  wrap('deleteTexture', (texture) => textures.delete(texture));
  window.textureBytes = () => [...textures.values()].reduce((sum, bytes) => sum + bytes, 0);
}

const megabytes = (bytes) => `${(bytes / 1e6).toFixed(1)} MB`;
const game = await open(server.url, { args: ['--auth-provider', 'stub'], before: watch });
const steps = new Steps(game.page, `${root}build/web/bin/quillmark.js.symbols`);
try {
  const start = Date.now();
  const tell = async (what) => {
    const seconds = ((Date.now() - start) / 1000).toFixed(1);
    const { loaded, heap, textures } = await game.page.evaluate(() => ({
      loaded: performance.getEntriesByType('resource').reduce((sum, file) => sum + file.transferSize, 0),
      heap: Module.HEAP8.length, textures: textureBytes(),
    }));
    const all = await steps.end(), frames = all.filter(({ drew }) => drew).map(({ took }) => took).sort((a, b) => a - b);
    const at = (share) => (frames[Math.floor(frames.length * share)] ?? 0).toFixed(1);
    console.log(`${what.padEnd(20)} ${seconds} s, loaded ${megabytes(loaded)}, program ${megabytes(heap)}, textures ${megabytes(textures)}, ` +
      `frames: half in ${at(0.5)} ms, 99 of 100 in ${at(0.99)}, longest ${at(0.99999)} (${frames.length})`);
    const long = all.filter(({ took }) => took > LONG).sort((a, b) => b.took - a.took);
    for (const step of long.slice(0, SHOWN)) console.log(`  ${step.took.toFixed()} ms, ${step.worked.toFixed()} of work: ${causes(step)}`);
    if (long.length > SHOWN) console.log(`  and ${long.length - SHOWN} more above ${LONG}`);
    await steps.begin();
  };
  await game.page.evaluate(() => performance.setResourceTimingBufferSize(2000));
  await steps.begin();
  await game.screen('AuthGate');
  await game.until('The forms', () => game.probe('play_offline'));
  await tell('the gate');
  await game.pressNamed('play_offline');
  await game.screen('MainMenu');
  await tell('the menu');
  await game.pressNamed('SkipTutorial');
  await game.pressNamed('DeclineTelemetry');
  await game.pressNamed('TavernBattle');
  for (let match = 1; match <= matches; ++match) {
    await game.screen('BattleView');
    await game.until('The opening hand', async () => (await game.probe()).press);
    await tell('the opening hand');
    if (match === 1) {
      await game.until('Planning', async () => {
        const now = await game.probe();
        if (now.press && !now.drag) await game.press(now.press);
        return now.drag;
      });
      await new Promise((go) => setTimeout(go, 4000));
      await tell('until planning');
      await new Promise((go) => setTimeout(go, 5000));
      await tell('planning');
    }
    await game.playMatch(15);
    await tell(`match ${match} is over`);
    if (match < matches) await game.until('The next match', async () => {
      const now = await game.probe();
      if (now?.over) await game.press(now.press), await new Promise((go) => setTimeout(go, 2000));
      return now && !now.over;
    });
  }
} finally {
  await game.close();
  await server.stop();
}

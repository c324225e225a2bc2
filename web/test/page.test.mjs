// What the page does beyond the game itself, and one whole match each with mouse and touch.
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { open } from './browser.mjs';
import { startServer } from './server.mjs';

const root = fileURLToPath(new URL('../..', import.meta.url));
let server;
before(async () => { server = await startServer(root); });
after(() => server?.stop());

const options = { args: ['--auth-provider', 'stub'] };
// Answers the questions of a first visit.
async function enter(game, by = 'play_offline') {
  await game.screen('AuthGate');
  await game.pressNamed(by);
  await game.screen('MainMenu');
  await game.pressNamed('SkipTutorial');
}

for (const [hand, window] of Object.entries({
  mouse: { width: 1280, height: 720 },
  finger: { width: 844, height: 390, touch: true },
}))
  test(`A match is played to its end by ${hand}`, { timeout: 1_800_000 }, async () => {
    const game = await open(server.url, { ...options, ...window });
    try {
      await enter(game);
      await game.pressNamed('DeclineTelemetry');
      await game.pressNamed('TavernBattle');
      await game.screen('BattleView');
      assert.ok(await game.playMatch(25) > 2);
      assert.deepEqual(game.problems, []);
    } finally {
      await game.close();
    }
  });

test('A visitor waits for the files of the first screen alone', { timeout: 1_200_000 }, async () => {
  const game = await open(server.url);  // without arguments, as for every player
  try {
    await game.screen('AuthGate');
    assert.equal(await game.page.evaluate(() => Module.partHere('match')), false);
  } finally {
    await game.close();
  }
});

test('A guest finds session and settings again after a reload', { timeout: 1_200_000 }, async () => {
  const game = await open(server.url, { ...options, profile: join(server.folder, 'guest') });
  try {
    await enter(game, 'continue_as_guest');
    const kept = () => game.page.evaluate(() => Object.keys(localStorage).sort());
    await game.until('The saved session', async () => (await kept()).some((name) => name.endsWith('/qk_auth.dat')));
    await game.page.reload({ timeout: 0 });
    await game.screen('MainMenu');  // past the gate
    assert.equal(await game.probe('SkipTutorial'), null);
    assert.deepEqual(game.problems, []);  // nothing saved yet is no problem

    const anew = () => game.until('The page that begins anew', () => game.page.evaluate(() => !window.isOld).catch(() => false));
    const lose = () => game.page.evaluate(() => {  // as an iPhone does to a page in the background; nothing can be created then
      const gl = Module.canvas.getContext('webgl2');
      for (const name in gl) if (name.startsWith('create')) gl[name] = () => null;
      window.isOld = true;
      gl.getExtension('WEBGL_lose_context').loseContext();
    });
    await lose();  // with pictures still to be read
    await anew();
    await game.screen('MainMenu');
    await lose();  // so soon again, it waits for the player
    await game.until('The button', () => game.page.evaluate(() => document.activeElement.id === 'again'));
    await game.page.keyboard.press('Enter');
    await anew();
    await game.screen('MainMenu');
  } finally {
    await game.close();
  }
});

test('What one tab saves, another does not undo', { timeout: 1_200_000 }, async () => {
  const first = await open(server.url, options), second = await first.inAnotherTab(server.url, options);
  try {
    for (const game of [first, second]) {
      await game.page.bringToFront();
      await game.screen('AuthGate');
      await game.pressNamed('play_offline');
      await game.screen('MainMenu');
    }
    await second.pressNamed('SkipTutorial');
    await second.pressNamed('DeclineTelemetry');
    await first.page.bringToFront();
    await first.pressNamed('SkipTutorial');
    assert.match(await first.page.evaluate(() => localStorage['quillmark:/user/settings.cfg']), /telemetry_usage="no"/);
  } finally {
    await first.close();
  }
});

test('Whoever allows no storage and hides the device plays all the same', { timeout: 600_000 }, async () => {
  const forbid = () => {
    for (const storage of ['localStorage', 'sessionStorage'])
      Object.defineProperty(window, storage, { get() { throw new DOMException('Access is denied', 'SecurityError'); } });
    const ask = WebGL2RenderingContext.prototype.getParameter;
    WebGL2RenderingContext.prototype.getParameter = function (name) { return name === this.MAX_TEXTURE_SIZE ? 2048 : ask.call(this, name); };
    Object.defineProperty(window, 'devicePixelRatio', { value: 2 });
  };
  const game = await open(server.url, { ...options, before: forbid });
  try {
    await enter(game);
    assert.equal(await game.page.evaluate(() => Module.canvas.width), 2048);
    assert.deepEqual(game.problems, []);
  } finally {
    await game.close();
  }
});

for (const [how, hinder] of Object.entries({
  'does not start': () => {
    const { Worker } = window;
    window.Worker = function () { return new Worker('/missing.js'); };
  },
  'is forbidden': () => { window.Worker = function () { throw new DOMException('Access is denied', 'SecurityError'); }; },
}))
  test(`Where the worker that decodes pictures ${how}, the game decodes them itself`, { timeout: 600_000 }, async () => {
    const game = await open(server.url, { ...options, before: hinder });
    try {
      await game.screen('AuthGate');
      const isReadAtOnce = () => {
        const next = `/${Date.now()}.webp`;
        FS.writeFile(next, '');
        return !Module.isLate(next);
      };
      await game.until('A picture that is asked for later', () => game.page.evaluate(isReadAtOnce), 60);
    } finally {
      await game.close();
    }
  });

test("A phone's way back leads through the game before it leaves the page", { timeout: 600_000 }, async () => {
  const game = await open(server.url, { ...options, width: 390, height: 844, touch: true });
  try {
    await enter(game);
    await game.pressNamed('DeclineTelemetry');
    await game.pressNamed('CollectionButton');
    await game.screen('CollectionScreen');
    const back = () => game.page.evaluate(() => history.back());
    await back();
    await game.screen('MainMenu');
    await back();  // the menu has no use for it
    await game.until('The way out', () => game.page.evaluate(() => history.state === null));
  } finally {
    await game.close();
  }
});

test("A tap on a text field asks for a phone's keyboard at once, since iPhones ignore it later", { timeout: 600_000 }, async () => {
  const watch = () => {
    HTMLInputElement.prototype.focus = function (how) { window.asked ??= window.event?.type ?? 'later', HTMLElement.prototype.focus.call(this, how); };
  };
  const game = await open(server.url, { args: ['account-gate'], width: 390, height: 844, touch: true, before: watch });
  try {
    await game.pressNamed('email_or_username');
    assert.equal(await game.until('The keyboard', () => game.page.evaluate(() => window.asked)), 'touchend');
  } finally {
    await game.close();
  }
});

test("A height that the browser's zoom rounds is no phone's keyboard, which would keep the keys out of the menu", { timeout: 600_000 }, async () => {
  const zoom = () => Object.defineProperty(VisualViewport.prototype, 'height', { get: () => innerHeight - 0.4 });
  const game = await open(server.url, { ...options, before: zoom });
  try {
    await enter(game);
    await game.pressNamed('DeclineTelemetry');
    await game.frames(30);
    for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) await game.page.keyboard.press(key), await game.frames(10);
    await game.until('Another screen', async () => (await game.probe()).screen !== 'MainMenu', 60);
  } finally {
    await game.close();
  }
});

test("The board's picture comes from the player's device and is there after a reload", { timeout: 600_000 }, async () => {
  const game = await open(server.url, { ...options, profile: join(server.folder, 'picture') });
  try {
    await enter(game);
    await game.pressNamed('DeclineTelemetry');
    await game.pressNamed('ProfileButton');
    await game.screen('ProfileScreen');
    const choose = async (answer) => {
      const asked = game.page.waitForFileChooser();
      await game.pressNamed('AddPicture');
      await answer(await asked);
    };
    await choose((dialog) => dialog.cancel());
    await choose((dialog) => dialog.accept([join(root, 'docs/pictures/match/planning.webp')]));
    await game.until('The choice', () => game.page.evaluate(() => /image:planning/.test(localStorage['quillmark:/user/settings.cfg'])));
    await game.page.reload({ timeout: 0 });
    await game.until('The picture', () => game.page.evaluate(() => window.Module?.calledRun && FS.analyzePath('/user/board_skins/planning.jpg').exists));
    assert.deepEqual(game.problems, []);
  } finally {
    await game.close();
  }
});

test('The page says why there is no game', { timeout: 600_000 }, async () => {
  const told = (game) => game.page.evaluate(() => !document.getElementById('cover').hidden && document.getElementById('line').textContent);
  const blind = await open(server.url, { before: () => { HTMLCanvasElement.prototype.getContext = () => null; } });
  try {
    await blind.until('The program', () => blind.probe());
    await blind.frames(5);
    assert.match(await told(blind), /WebGL 2/);
  } finally {
    await blind.close();
  }
  const locked = await open(server.url, { before: () => { delete window.WebAssembly; } });
  try {
    assert.match(await told(locked), /WebAssembly/);
  } finally {
    await locked.close();
  }
  const broken = await open(server.url);
  try {
    await broken.screen('AuthGate');
    await broken.page.evaluate(() => { HEAP32.fill(-1, 1000, 12_000_000); });
    await broken.until('The end of the program', () => told(broken));
    await broken.frames(5);
    assert.match(await told(broken), /has stopped/);
  } finally {
    await broken.close();
  }
});

test("A name in letters that the game's fonts lack is put together and drawn by the browser", { timeout: 600_000 }, async () => {
  const watch = () => {
    const draw = CanvasRenderingContext2D.prototype.fillText;
    window.drawn = [];
    CanvasRenderingContext2D.prototype.fillText = function (word, ...place) { drawn.push(word), draw.call(this, word, ...place); };
  };
  const game = await open(server.url, { args: ['name-prompt'], before: watch });
  try {
    await game.pressNamed('NameField');
    const hand = await game.page.createCDPSession();  // types through an input method
    await hand.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Enter', windowsVirtualKeyCode: 229 });  // on a Mac it ends a word
    await game.frames(60);
    assert.ok(await game.probe('NameField'));  // and must not send the name
    await game.page.keyboard.sendCharacter('אב');
    await hand.send('Input.imeSetComposition', { text: '𠮷', selectionStart: 2, selectionEnd: 2 });
    await hand.send('Input.insertText', { text: 'ג' });
    await game.until('The whole word', () => game.page.evaluate(() => drawn.some((word) => word.endsWith('אבג'))), 60);
    assert.deepEqual(game.problems, []);
  } finally {
    await game.close();
  }
});

test("The browser's own commands reach no match, and work while a field is written in", { timeout: 600_000 }, async () => {
  const command = async (game, key) => {  // whether the browser may handle it
    await game.page.evaluate(() => addEventListener('keydown', (event) => setTimeout(() => { window.free = !event.defaultPrevented; })));
    await game.page.keyboard.down('Control');
    await game.page.keyboard.press(key);
    await game.page.keyboard.up('Control');
    await game.frames(20);
    return game.page.evaluate(() => free);
  };
  const game = await open(server.url, { args: ['battle-planning'] });
  try {
    await game.until('Planning', () => game.probe('LockButton'));
    assert.equal(await command(game, 'l'), true);
    assert.ok(!(await game.probe()).wait);  // no turn was locked
  } finally {
    await game.close();
  }
  const gate = await open(server.url);
  try {
    await gate.until('The field in focus', () => gate.page.evaluate(() => document.activeElement.tagName === 'INPUT'));
    assert.equal(await command(gate, 'r'), true);
    assert.equal(await command(gate, 'a'), false);  // selects the text in the game's own field
  } finally {
    await gate.close();
  }
});

async function signIn(game) {
  await game.screen('AuthGate');
  await game.until('The prepared sign-in', () => game.page.evaluate(() => performance.getEntriesByType('resource').some((asked) => asked.name.endsWith('/auth/oauth/start'))));
  await game.pressNamed('sign_with_google');
  const page = await game.until("The provider's page", async () => (await game.browser.pages()).find((open) => open.url().includes('/auth/oauth/page')));
  await page.type('[name=name]', 'wren');
  await page.click('button');
  await game.screen('MainMenu');
}

for (const [way, opensTabs] of [['in a new tab', true], ['in place of the game', false]])
  test(`A provider's page signs in ${way}`, { timeout: 1_200_000 }, async () => {
    const game = await open(server.url, options);
    try {
      if (!opensTabs) await game.page.evaluate(() => { window.open = () => null; });
      await signIn(game);
      assert.equal((await game.browser.pages()).length, 1);
    } finally {
      await game.close();
    }
  });

test('A pack is paid once and opens, although its first answer is lost', { timeout: 1_200_000 }, async () => {
  const cut = () => {
    const { fetch } = window;
    window.bought = [];
    window.fetch = async (address, wanted) => {
      const reply = await fetch(address, wanted);
      if (address.endsWith('/game/packs/open') && bought.push(new TextDecoder().decode(wanted.body)) === 1) throw new TypeError('Failed to fetch');
      return reply;
    };
  };
  const game = await open(server.url, { ...options, before: cut });
  try {
    await signIn(game);
    for (const button of ['SkipTutorial', 'ConfirmName', 'DeclineTelemetry', 'ShopButton', 'Buy', 'PackFinishOpen']) await game.pressNamed(button);
    await game.until('The pack', () => game.probe('PackOpening'));
    const [first, again] = await game.page.evaluate(() => bought);
    assert.equal(again, first);
  } finally {
    await game.close();
  }
});

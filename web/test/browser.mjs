// Opens the game's page in a headless Chromium and plays there with real mouse and touch events.
import puppeteer from 'puppeteer-core';

const PICTURES_IN_SOFTWARE = ['--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist'];
const later = (ms) => new Promise((go) => setTimeout(go, ms));

export async function open(url, { profile, ...visit } = {}) {
  const browser = await puppeteer.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium', headless: 'new', userDataDir: profile, timeout: 0, protocolTimeout: 0,
    args: ['--no-sandbox', '--autoplay-policy=user-gesture-required', ...PICTURES_IN_SOFTWARE],
  });
  const [page] = await browser.pages();
  return new Game(browser, page, await prepare(page, url, visit));
}

async function prepare(page, url, { width = 1280, height = 720, touch = false, args = [], before }) {
  const problems = [];
  page.on('pageerror', (error) => problems.push(String(error.stack ?? error)));
  page.on('console', (line) => { if (line.type() === 'error' || /^(error|warning):/.test(line.text())) problems.push(line.text()); });
  await page.setViewport({ width, height, isMobile: touch, hasTouch: touch, deviceScaleFactor: touch ? 2 : 1 });
  await page.evaluateOnNewDocument((given) => { window.quillmarkArguments = given; }, args);
  if (before) await page.evaluateOnNewDocument(before);
  await page.goto(url, { timeout: 0 });
  return { problems, touch };
}

export class Game {
  constructor(browser, page, { problems, touch }) {
    Object.assign(this, { browser, page, problems, touch });
  }

  // The game's report of its state; with a name, the place of that control
  probe(name = '') {
    return this.page.evaluate((wanted) => window.Module?._qm_probe && Module.calledRun ? JSON.parse(Module.ccall('qm_probe', 'string', ['string'], [wanted])) : null, name)
      .catch((leaving) => { if (/navigation|detached/.test(leaving)) return null; throw leaving; });
  }
  // The limit is generous for busy machines: it only ends what would never happen.
  async until(what, test, seconds = 300) {
    for (const end = Date.now() + seconds * 1000; Date.now() < end; await later(100)) {
      const found = await test();
      if (found) return found;
    }
    throw new Error(`${what}: not within ${seconds} s\n${this.problems.join('\n')}`);
  }
  // Waits for frames, after which the game has handled all input so far.
  frames(count = 2) {
    return this.page.evaluate((left) => new Promise((go) => {
      const next = () => { if (left--) requestAnimationFrame(next); else go(); };
      next();
    }), count);
  }
  screen(name, seconds) {
    return this.until(`The screen ${name}`, async () => (await this.probe())?.screen === name, seconds);
  }

  async press([x, y]) {
    if (this.touch) return this.page.touchscreen.tap(x, y);
    await this.page.mouse.move(x, y);
    await this.frames();
    await this.page.mouse.down();
    await this.frames();
    await this.page.mouse.up();
  }
  async drag([fromX, fromY], [toX, toY]) {
    const steps = 8, at = (i) => [fromX + ((toX - fromX) * i) / steps, fromY + ((toY - fromY) * i) / steps];
    const hand = this.touch ? await this.page.touchscreen.touchStart(fromX, fromY) : this.page.mouse;
    if (!this.touch) await hand.move(fromX, fromY), await this.frames(8), await hand.down();
    for (let i = 1; i <= steps; ++i) await this.frames(), await hand.move(...at(i));
    await this.frames(5);
    await (this.touch ? hand.end() : hand.up());
  }
  async pressNamed(name, seconds) {
    const button = await this.until(`The button ${name}`, () => this.probe(name), seconds);
    await this.frames(30);  // a faster press counts as the second half of a double one
    await this.press(button.press);
  }

  // Plays until the result is shown; returns the number of cards that were played.
  async playMatch(minutes = 10) {
    let cards = 0, last = null;
    await this.until('The end of the match', async () => {
      const now = await this.probe();
      if (now.over) return true;
      if (now.wait || (!now.press && !now.drag)) return false;
      const again = JSON.stringify(now) === JSON.stringify(last);
      if (last?.drag && !again) ++cards;
      last = now;
      if (now.drag && again) await this.pressNamed('LockButton');  // a move that doesn't work is skipped
      else await (now.drag ? this.drag(...now.drag) : this.press(now.press));
      await this.frames(12);  // what the move starts has started
      return false;
    }, minutes * 60);
    return cards;
  }
  async inAnotherTab(url, visit) {
    const page = await this.browser.newPage();
    return new Game(this.browser, page, await prepare(page, url, visit));
  }
  close() { return this.browser.close(); }
}

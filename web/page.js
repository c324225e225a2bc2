// The page around the game: loads the program and its files, shows the progress, and reports problems. `build` names
// the files of this build; web/make-site.mjs writes it into index.html.
(() => {
  const texts = build.texts[navigator.language.startsWith('es') ? 'es' : 'en'];
  const canvas = document.getElementById('canvas'), cover = document.getElementById('cover');
  const bar = document.getElementById('bar'), line = document.getElementById('line');
  document.documentElement.lang = navigator.language.startsWith('es') ? 'es' : 'en';
  line.textContent = texts.loading;

  // A browser's sound takes a while to start the first time, so it starts while the files load.
  setTimeout(() => window.AudioContext && new AudioContext().close());

  let loaded = 0;
  const all = build.program.bytes + build.parts[0].bytes;
  const count = (response) => {  // moves the bar with every piece that arrives
    const reader = response.body.getReader();
    return new Response(new ReadableStream({
      async pull(stream) {
        const {done, value} = await reader.read();
        if (done) return stream.close();
        loaded += value.length;
        bar.style.transform = `scaleX(${Math.min(loaded / all, 1)})`;
        stream.enqueue(value);
      },
    }), {headers: response.headers});
  };
  const get = async (file) => {
    const response = await fetch(file);
    if (!response.ok) throw new Error(`${file}: ${response.status}`);
    return response;
  };
  const told = () => cover.className === 'problem';
  const say = (text) => {  // covers the page with a message and a button to reload
    if (told()) return;  // later problems follow from the first one
    window.onbeforeunload = null;  // the match is lost already, so don't ask before leaving
    cover.hidden = false;
    cover.className = 'problem';
    line.textContent = text;
    const again = document.getElementById('again');
    again.textContent = texts.again;
    again.onclick = () => location.reload();
    again.hidden = false;
    again.focus();
  };
  for (const type of ['keydown', 'keyup'])  // before the game's own listeners, which would take Enter from the button
    addEventListener(type, (event) => { if (told()) event.stopImmediatePropagation(); }, true);

  // Pictures that the program asked for, by their path: null while loading, false after a failure. Their size is
  // limited, since the program may never fetch some of them.
  const pictures = new Map(), MOST_PIXELS = 24e6;
  let decoder, decodes = Boolean(window.OffscreenCanvas), held = 0;  // otherwise the game decodes them itself
  const plain = (path) => path.replace(/^\/+/, '/');  // the game may write two slashes at the start
  const forget = (path) => {
    held -= (pictures.get(path)?.pixels.length ?? 0) / 4;
    pictures.delete(path);
  };
  const came = ({data}) => {
    pictures.set(data.path, data.pixels ? data : false);
    held += (data.pixels?.length ?? 0) / 4;
    for (const [path, picture] of pictures) if (held > MOST_PIXELS && picture && picture !== data) forget(path);
  };
  const giveUp = () => {
    decodes = false;
    pictures.forEach((picture, path) => picture ?? pictures.set(path, false));
  };
  const decode = (path, bytes) => {
    pictures.set(path, decodes ? null : false);
    if (!decodes) return;
    if (!decoder) {
      try {
        decoder = new Worker(build.decoder.file);
      } catch (forbidden) {  // by a sandboxed frame
        return giveUp();
      }
      decoder.onmessage = came;
      decoder.onerror = giveUp;
    }
    decoder.postMessage({path, bytes}, [bytes.buffer]);
  };

  // A part holds many files: the length of their list, the list, their contents.
  const FIRST_SEEN = /^\/(assets\/(logo|ui\/menu\/tavern)|card_backs\/(arcane|riptide|default|gilded|crimson)\/back\.webp)/;
  const unpack = (buffer) => {
    const length = new DataView(buffer).getUint32(0, true), start = 4 + length;
    for (const [path, at, size] of JSON.parse(new TextDecoder().decode(new Uint8Array(buffer, 4, length)))) {
      Module.FS.mkdirTree(path.slice(0, path.lastIndexOf('/')));
      const bytes = new Uint8Array(buffer, start + at, size);
      Module.FS.writeFile(path, bytes, {canOwn: true});
      if (FIRST_SEEN.test(path)) decode(path, bytes.slice());
    }
  };
  const first = get(build.parts[0].file).then(count).then((response) => response.arrayBuffer());
  const here = new Set();
  let later, hurry;  // `hurry()` loads all of them at once
  const CALM = 10_000;  // milliseconds in which a match can start before other files are loaded

  // In pieces, with pauses: all at once would block the game.
  const receive = async ({file, bytes}) => {
    const PAUSE_AFTER = 500_000;
    const all = new Uint8Array(bytes), reader = (await get(file)).body.getReader();
    let at = 0, pause = PAUSE_AFTER;
    for (let piece; !(piece = await reader.read()).done; at += piece.value.length) {
      all.set(piece.value, at);
      if (at < pause) continue;
      await new Promise((go) => setTimeout(go));
      pause = at + PAUSE_AFTER;
    }
    if (at !== bytes) throw new Error(`${file}: ${at} bytes`);
    return all.buffer;
  };

  const fetchLater = async (calm) => {
    for (const part of build.parts.slice(1)) {
      if (part.name !== 'match') await calm;
      for (let wait = 1; !here.has(part.name); wait *= 2) {
        try {
          unpack(await receive(part));
          here.add(part.name);
        } catch (interrupted) {
          await new Promise((go) => setTimeout(go, Math.min(wait, 30) * 1000));
        }
      }
    }
  };

  window.Module = {
    canvas,
    arguments: window.quillmarkArguments || [],  // for tests; a URL can't set them
    preRun: [() => {
      Module.addRunDependency('files');
      first.then(async (buffer) => {
        unpack(buffer);
        Module.FS.writeFile('/build_info.json', JSON.stringify({build: build.stamp}));  // for the update check
        here.add(build.parts[0].name);
        if (/^[^-]/.test(Module.arguments[0] ?? '')) {  // a developer's page, which may need any file
          Module.fetchParts();
          await later;
        }
        Module.removeRunDependency('files');
      }).catch(failed);
    }],
    instantiateWasm(imports, done) {
      get(build.program.file).then(count).then((response) => WebAssembly.instantiateStreaming(response, imports))
        .then((program) => done(program.instance), failed);
      return {};
    },
    shown() { cover.hidden = !told(); },  // the first picture is drawn, or there will be none
    isLate(asked) {
      const path = plain(asked);
      if (!pictures.has(path)) decode(path, Module.FS.readFile(path));
      return pictures.get(path) === null;
    },
    takePicture(asked) {
      const path = plain(asked), picture = pictures.get(path);
      if (picture) forget(path);
      return picture;
    },
    partHere: (name) => here.has(name),
    // Loads the other parts one after the other: what a match needs at once, the rest a little later
    fetchParts(upTo) {
      if (!later) later = fetchLater(new Promise((go) => { hurry = go; setTimeout(go, CALM); }));
      if (upTo !== 'match') hurry();
    },
    stopped() { say(texts.stopped); },
    noPicture() { say(texts.no_picture); },
    print: console.log,
    printErr: console.warn,
  };
  function failed(reason) {
    console.error(reason);
    say(texts.failed);
  }
  canvas.addEventListener('contextmenu', (event) => event.preventDefault());
  // Phones do this to a page in the background. The game reloads when the player returns, but not over and over.
  canvas.addEventListener('webglcontextlost', () => {
    say(texts.picture_lost);
    const OFTEN = 60_000, LAST = 'quillmark_picture_lost', now = Date.now();
    try {
      if (now - sessionStorage.getItem(LAST) < OFTEN) return;
      sessionStorage.setItem(LAST, now);
    } catch (closed) {  // without storage, reloads can't be counted
      return;
    }
    const TIME_TO_READ = 2000;
    const anew = () => { if (!document.hidden) setTimeout(() => location.reload(), TIME_TO_READ); };
    document.addEventListener('visibilitychange', anew);
    anew();
  });

  if (!window.WebAssembly) return say(texts.no_picture);  // an iPhone in lockdown mode has none
  const program = document.createElement('script');
  program.src = build.script.file;
  program.onerror = failed;
  addEventListener('error', ({filename, error}) => {  // an error before the first picture, which then never comes
    if (filename === program.src && !cover.hidden) failed(error);
  });
  document.body.append(program);
})();

// The browser functions that the program calls: requests, connections, saved files, new tabs. src/base/browser.h
// declares them for C++, which polls their results once a frame. Texts are passed as pointers to UTF-8.
mergeInto(LibraryManager.library, {
  $browser: {
    last: 0,
    requests: {},
    sockets: {},
    frame: function () {},
    give: function (text) {  // a text that the program frees
      var size = lengthBytesUTF8(text) + 1, at = _malloc(size);
      stringToUTF8(text, at, size);
      return at;
    },
  },
  $browser__deps: ['malloc'],

  // ---- Requests. A state below 0: still on its way; else a HttpReply::Result.

  qm_request_begin__deps: ['$browser'],
  qm_request_begin: function (method, url, headers, body, length, seconds, most) {
    var DONE = 0, REFUSED = 1, NO_CONNECTION = 2, TIMED_OUT = 3, TOO_LONG = 4, FAILED = 5;
    var id = ++browser.last, stop = new AbortController();
    var request = browser.requests[id] = {state: -1, status: 0, headers: '', body: null, stop: stop};
    var wanted = {method: UTF8ToString(method), headers: JSON.parse(UTF8ToString(headers)), signal: stop.signal};
    if (length) wanted.body = HEAPU8.slice(body, body + length);
    var timer = setTimeout(function () { end(TIMED_OUT); }, seconds * 1000);
    function end(state) {
      if (request.state >= 0) return;
      request.state = state;
      clearTimeout(timer);
      if (state !== DONE) stop.abort();
    }
    var address = UTF8ToString(url);
    if (!/^https?:/.test(address)) return end(REFUSED), id;
    var isOffline = !navigator.onLine;  // else a request that fails may have reached the server
    fetch(address, wanted).then(function (reply) {
      request.status = reply.status;
      reply.headers.forEach(function (value, name) { request.headers += name + ': ' + value + '\n'; });
      var reader = reply.body ? reply.body.getReader() : null, parts = [], size = 0;
      function more(part) {
        if (part.value) parts.push(part.value), size += part.value.length;
        if (size > most) return end(TOO_LONG);
        if (!part.done) return reader.read().then(more);
        request.body = new Uint8Array(size);
        for (var i = 0, at = 0; i < parts.length; at += parts[i++].length) request.body.set(parts[i], at);
        end(DONE);
      }
      return reader ? reader.read().then(more) : more({done: true});
    }).catch(function () { end(isOffline ? NO_CONNECTION : FAILED); });
    return id;
  },
  qm_request_state__deps: ['$browser'],
  qm_request_state: function (id) { return browser.requests[id].state; },
  qm_request_status__deps: ['$browser'],
  qm_request_status: function (id) { return browser.requests[id].status; },
  qm_request_headers__deps: ['$browser'],
  qm_request_headers: function (id) { return browser.give(browser.requests[id].headers); },
  qm_request_length__deps: ['$browser'],
  qm_request_length: function (id) { var body = browser.requests[id].body; return body ? body.length : 0; },
  qm_request_read__deps: ['$browser'],
  qm_request_read: function (id, to) { HEAPU8.set(browser.requests[id].body, to); },
  qm_request_end__deps: ['$browser'],
  qm_request_end: function (id) {
    browser.requests[id].stop.abort();
    delete browser.requests[id];
  },

  // ---- Connections. States as in WebSocket::State: 0 closed, 1 connecting, 2 open.

  qm_socket_open__deps: ['$browser'],
  qm_socket_open: function (url, most) {
    var id = ++browser.last, line = browser.sockets[id] = {state: 1, texts: [], reason: '', socket: null};
    try {
      line.socket = new WebSocket(UTF8ToString(url));
    } catch (refused) {  // such as an unprotected connection from an https page
      line.state = 0;
      return id;
    }
    line.socket.onopen = function () { line.state = 2; };
    line.socket.onclose = function (event) { line.state = 0, line.reason = event.reason; };
    line.socket.onmessage = function (event) {
      if (typeof event.data !== 'string') return;
      if (event.data.length > most) line.socket.close();
      else line.texts.push(event.data);
      if (document.hidden) browser.frame();  // hidden pages may get one frame a minute, and the server waits
    };
    return id;
  },
  qm_socket_state__deps: ['$browser'],
  qm_socket_state: function (id) { return browser.sockets[id].state; },
  qm_socket_waiting__deps: ['$browser'],
  qm_socket_waiting: function (id) { return browser.sockets[id].socket.bufferedAmount; },
  qm_socket_send__deps: ['$browser'],
  qm_socket_send: function (id, text) { browser.sockets[id].socket.send(UTF8ToString(text)); },
  qm_socket_receive__deps: ['$browser'],
  qm_socket_receive: function (id) {
    var texts = browser.sockets[id].texts;
    return texts.length ? browser.give(texts.shift()) : 0;
  },
  qm_socket_reason__deps: ['$browser'],
  qm_socket_reason: function (id) { return browser.give(browser.sockets[id].reason); },
  qm_socket_close__deps: ['$browser'],
  qm_socket_close: function (id, reason) {
    var line = browser.sockets[id];
    if (line.state) line.socket.close(1000, UTF8ToString(reason));
    line.state = 0;
  },
  qm_socket_end__deps: ['$browser'],
  qm_socket_end: function (id) { delete browser.sockets[id]; },

  // ---- Saved files: each is an entry of the page's storage, written at once, since a page closes without notice. Each
  // byte is stored as a character from 0 to 255.

  $saved: {
    PREFIX: 'quillmark:',
    forbidden: false,  // the player allows no storage: this visit leaves nothing behind, which is no fault
    take: function (key, text) {  // into the program's file system; a null text removes the file
      if (key.indexOf(saved.PREFIX) !== 0) return;
      var path = key.substr(saved.PREFIX.length);
      if (FS.analyzePath(path).exists) FS.unlink(path);  // a new file is known by its number, also within one second
      if (text === null) return;
      for (var bytes = new Uint8Array(text.length), at = 0; at < text.length; ++at) bytes[at] = text.charCodeAt(at);
      FS.mkdirTree(path.substr(0, path.lastIndexOf('/')));
      FS.writeFile(path, bytes);
    },
    read: function () {  // before the program starts
      try {
        Object.keys(localStorage).forEach(function (key) { saved.take(key, localStorage.getItem(key)); });
        // Takes over what another tab saves; otherwise this tab would later write its old file over it.
        addEventListener('storage', function (event) { if (event.key) saved.take(event.key, localStorage.getItem(event.key)); });
      } catch (denied) {
        saved.forbidden = true;
      }
    },
  },
  $saved__deps: ['$FS'],
  $saved__postset: 'addOnPreMain(saved.read);',  // access to a forbidden storage throws, which only `read` catches
  qm_saved_keep__deps: ['$saved'],
  qm_saved_keep: function (path) {  // saves the file as it is now, or its removal. False: there is no room
    if (saved.forbidden) return 1;
    var file = UTF8ToString(path), key = saved.PREFIX + file;
    try {
      if (!FS.analyzePath(file).exists) {
        Object.keys(localStorage).forEach(function (kept) {  // the file, or everything in the folder
          if (kept === key || kept.indexOf(key + '/') === 0) localStorage.removeItem(kept);
        });
        return 1;
      }
      for (var bytes = FS.readFile(file), text = '', at = 0; at < bytes.length; at += 8192)
        text += String.fromCharCode.apply(null, bytes.subarray(at, at + 8192));
      localStorage.setItem(key, text);
      return 1;
    } catch (full) {
      return 0;
    }
  },

  // ---- A picture that the player chooses. Not every browser tells that the player chose none.

  $chosen: {path: null, input: null},
  qm_picture_ask__deps: ['$chosen'],
  qm_picture_ask: function (endings) {  // opens the browser's dialog; call it within a press
    var LIGHT = 200000, WIDEST = 1280;  // bytes, pixels
    if (chosen.input) chosen.input.remove();
    var input = chosen.input = document.body.appendChild(document.createElement('input'));  // iOS may forget one outside the page
    input.hidden = true, chosen.path = null;
    function keep(name, content) {
      content.arrayBuffer().then(function (bytes) {
        FS.writeFile('/tmp/' + name, new Uint8Array(bytes));
        chosen.path = '/tmp/' + name;
      });
    }
    input.type = 'file', input.accept = UTF8ToString(endings);
    input.addEventListener('change', function () {
      var file = input.files[0];
      if (file.size <= LIGHT) return keep(file.name, file);
      // The page's storage has little room, so a heavy picture is made smaller.
      createImageBitmap(file).then(function (picture) {
        var canvas = document.createElement('canvas'), share = Math.min(1, WIDEST / Math.max(picture.width, picture.height));
        canvas.width = Math.ceil(picture.width * share), canvas.height = Math.ceil(picture.height * share);
        var pen = canvas.getContext('2d');
        pen.fillStyle = '#172540', pen.fillRect(0, 0, canvas.width, canvas.height);  // as the board, since a JPEG has no clear parts
        pen.drawImage(picture, 0, 0, canvas.width, canvas.height);
        canvas.toBlob(function (smaller) { keep(file.name.replace(/\.[^.]*$/, '') + '.jpg', smaller); }, 'image/jpeg', 0.8);
      }, function () { keep(file.name, file.slice(0, LIGHT)); });  // no picture, which the game tells from its beginning
    });
    input.click();
  },
  qm_picture_chosen__deps: ['$chosen', '$browser'],
  qm_picture_chosen: function () { return chosen.path === null ? 0 : browser.give(chosen.path); },

  // ---- The page around the game

  // Runs a script and gives its value as text. See run_in_page.
  qm_page_run__deps: ['$browser'],
  qm_page_run: function (script) {
    var value;
    try {
      value = (0, eval)(UTF8ToString(script));
    } catch (failed) {
      console.error(failed);
    }
    return value === undefined || value === null ? 0 : browser.give(String(value));
  },

  // The browser calls `frame` for each frame. A hidden page goes on slowly, so that a search for a rival or a match on
  // a server doesn't end.
  qm_page_frames__deps: ['$browser'],
  qm_page_frames: function (frame, data) {
    function call() {
      // Safari creates nothing for a lost context, and the game would try forever. Elsewhere a match goes on meanwhile.
      if (GLctx && GLctx.isContextLost() && !GLctx.createTexture()) return;
      try {
        {{{ makeDynCall('vi', 'frame') }}}(data);
      } catch (failed) {
        clearInterval(slow);
        browser.frame = function () {};
        Module.stopped(failed);
        throw failed;
      }
    }
    browser.frame = call;
    var frames = 0;
    function next() {
      call();
      if (++frames === 2) Module.shown();
      requestAnimationFrame(next);
    }
    var slow = setInterval(function () { if (document.hidden) call(); }, 1000);
    requestAnimationFrame(next);
  },
  qm_page_part: function (name) { return Module.partHere(UTF8ToString(name)); },
  qm_page_fetch_parts: function (upTo) { Module.fetchParts(UTF8ToString(upTo)); },
  qm_picture_late: function (path) { return Module.isLate(UTF8ToString(path)); },
  $taken: { picture: null },
  qm_picture_take__deps: ['$taken'],
  qm_picture_take: function (path, size) {
    taken.picture = Module.takePicture ? Module.takePicture(UTF8ToString(path)) : null;
    if (!taken.picture) return 0;
    HEAP32[size >> 2] = taken.picture.width;
    HEAP32[(size >> 2) + 1] = taken.picture.height;
    return 1;
  },
  qm_picture_upload__deps: ['$taken'],
  qm_picture_upload: function (levels) {
    var TEXTURE_2D = 0x0DE1, RGBA = 0x1908, UNSIGNED_BYTE = 0x1401;
    var picture = taken.picture, width = picture.width, height = picture.height;
    for (var level = 0, at = 0; level < levels; ++level) {
      GLctx.texSubImage2D(TEXTURE_2D, level, 0, 0, width, height, RGBA, UNSIGNED_BYTE, picture.pixels, at);
      at += width * height * 4;
      width = Math.max(width >> 1, 1), height = Math.max(height >> 1, 1);
    }
    taken.picture = null;
    return picture.solid;
  },
  qm_page_cannot_draw: function () { Module.noPicture(); },
  qm_page_device: function () {
    var touch = matchMedia('(pointer: coarse)').matches, agent = navigator.userAgent;
    var tablet = /Macintosh/.test(agent) && navigator.maxTouchPoints > 1;  // iPads report themselves as Macs
    return (touch ? 1 : 0) | (/Android/.test(agent) ? 2 : 0) | (tablet || /iPhone|iPad|iPod/.test(agent) ? 4 : 0);
  },
  $pressed: {
    now: false,
    watch: function () {
      ['mousedown', 'keydown', 'touchend'].forEach(function (type) {
        addEventListener(type, function () {
          pressed.now = true;
          if (AL.currentCtx) AL.currentCtx.audioCtx.resume();  // suspended until now; a phone call may suspend it again
        }, true);
      });
      document.addEventListener('visibilitychange', function () {  // a phone in a pocket is silent, as with any other program
        if (!AL.currentCtx || !matchMedia('(pointer: coarse)').matches) return;
        if (document.hidden) AL.currentCtx.audioCtx.suspend();
        else if (pressed.now) AL.currentCtx.audioCtx.resume();
      });
    },
  },
  $pressed__deps: ['$AL'],
  $pressed__postset: 'if (typeof window == "object") pressed.watch();',
  qm_page_pressed__deps: ['$pressed'],
  qm_page_pressed: function () { return pressed.now; },
  qm_page_insets: function (to) {
    var style = getComputedStyle(Module.canvas), sides = ['left', 'top', 'right', 'bottom'];
    for (var i = 0; i < 4; ++i) HEAPF64[(to >> 3) + i] = parseFloat(style.getPropertyValue('scroll-margin-' + sides[i])) || 0;
  },
  qm_page_keyboard: function () {
    var seen = window.visualViewport;
    return seen && seen.scale === 1 ? Math.max(0, Math.floor(innerHeight - seen.height - seen.offsetTop)) : 0;  // one of them is rounded
  },
  qm_page_cursor: function (name) { Module.canvas.style.cursor = UTF8ToString(name); },
  // A phone's back gesture would leave the page, and a match with it. So the page adds a few entries to the browser's
  // history, during a touch, since browsers skip entries that were added without one. Each step back then goes to the
  // game, until the entries are used up or the game had no use for a step: the next one leaves the page as usual.
  $back: {
    PLACES: 3,
    at: 0,
    asked: 0,
    watch: function () {
      back.at = history.state || 0;
      addEventListener('touchend', function () { while (back.at < back.PLACES) history.pushState(++back.at, ''); }, true);
      addEventListener('popstate', function (event) {
        var to = event.state || 0;
        if (to < back.at) ++back.asked;
        back.at = to;
      });
    },
  },
  $back__postset: 'if (typeof window == "object") back.watch();',
  qm_page_back__deps: ['$back'],
  qm_page_back: function () { return back.asked > 0 && back.asked--; },
  qm_page_back_unused__deps: ['$back'],
  qm_page_back_unused: function () {
    if (back.at) history.go(-back.at);
    back.at = 0;
  },

  // ---- Words in letters that the game's own fonts lack

  $words: {
    pen: null,  // the 2D context of a hidden canvas
    take: function (weight, pixels) {
      if (!words.pen) words.pen = document.createElement('canvas').getContext('2d', {willReadFrequently: true});
      words.pen.font = weight + ' ' + pixels + 'px sans-serif';
      return words.pen;
    },
  },
  qm_word_width__deps: ['$words'],
  qm_word_width: function (text, weight) {
    var SIZE = 100;
    return words.take(weight, SIZE).measureText(UTF8ToString(text)).width / SIZE;
  },
  qm_word_draw__deps: ['$words', 'malloc'],
  qm_word_draw: function (text, weight, pixels, outline, shift, place) {
    var word = UTF8ToString(text), pen = words.take(weight, pixels), box = pen.measureText(word);
    var left = Math.floor(shift - box.actualBoundingBoxLeft - outline), top = Math.ceil(box.actualBoundingBoxAscent + outline);
    var width = Math.max(1, Math.ceil(shift + box.actualBoundingBoxRight + outline) - left);
    var height = Math.max(1, Math.ceil(box.actualBoundingBoxDescent + outline) + top);
    pen.canvas.width = width, pen.canvas.height = height;  // which clears it, and forgets the font
    pen = words.take(weight, pixels);
    pen.fillStyle = pen.strokeStyle = '#fff', pen.lineJoin = 'round', pen.lineWidth = outline * 2;
    pen.fillText(word, shift - left, top);
    if (outline) pen.strokeText(word, shift - left, top);
    var rgba = pen.getImageData(0, 0, width, height).data, cover = _malloc(width * height);
    for (var i = 0; i < width * height; ++i) HEAPU8[cover + i] = rgba[i * 4 + 3];
    HEAP32.set([left, top, width, height], place >> 2);
    return cover;
  },

  // ---- Writing goes through a hidden text field of the page, so that phones show their keyboard and all input methods
  // work. Each change is passed on as a difference to the field's last text.

  $writing: {
    FILLER: '  ',  // characters that Backspace can delete
    field: null,
    held: '',
    texts: [],
    make: function () {
      var field = writing.field = document.createElement('input'), off = {autocomplete: 'off', autocorrect: 'off',
        autocapitalize: 'off', spellcheck: 'false', enterkeyhint: 'done', 'aria-hidden': 'true'};
      for (var name in off) field.setAttribute(name, off[name]);
      field.style.cssText = 'position:fixed;left:0;top:0;width:1px;height:1px;border:0;padding:0;opacity:0;font-size:16px';
      document.body.appendChild(field);
      field.addEventListener('input', function (event) {
        var old = Array.from(writing.held), text = Array.from(field.value), same = 0;  // not UTF-16 halves
        while (same < old.length && old[same] === text[same]) ++same;
        for (var i = same; i < old.length; ++i) writing.texts.push('\b');
        if (text.length > same) writing.texts.push(text.slice(same).join(''));
        writing.held = field.value;
        if (!event.isComposing) writing.refill();
      });
      field.addEventListener('compositionend', function () { setTimeout(writing.refill, 0); });
    },
    refill: function () { writing.field.value = writing.held = writing.FILLER; },
  },
  qm_text_begin__deps: ['$writing'],
  qm_text_begin: function (on) {
    if (!writing.field) writing.make();
    if (!on) return writing.field.blur();
    if (document.activeElement !== writing.field) writing.refill();
    writing.field.focus({preventScroll: true});
  },
  qm_text_next__deps: ['$writing', '$browser'],
  qm_text_next: function () { return writing.texts.length ? browser.give(writing.texts.shift()) : 0; },
  // Call it within a press. The newer clipboard functions work only on https pages.
  qm_text_copy: function (text) {
    var before = document.activeElement, field = document.createElement('textarea');
    field.value = UTF8ToString(text);
    field.style.cssText = 'position:fixed;left:0;top:0;opacity:0';
    document.body.appendChild(field);
    field.select();
    document.execCommand('copy');
    field.remove();
    if (before) before.focus({preventScroll: true});
  },
});

// Reads the browser's trace: how long each step of the page's main thread takes, and which functions take the time.
import { readFileSync } from 'node:fs';

const CATEGORIES = ['devtools.timeline', 'disabled-by-default-devtools.timeline', 'disabled-by-default-v8.cpu_profiler'];

// The linker lists the program's functions in order, with their full C++ types; this keeps only the names.
function readNames(file) {
  const plain = (name) => {
    let text = name.replace(/\\(..)/g, (_, code) => String.fromCharCode(parseInt(code, 16))), before;
    do before = text, text = text.replace(/<[^<>]*>|\((?!anonymous)[^()]*\)/g, ''); while (text !== before);
    return text.replace(/\bqm::|\(anonymous namespace\)::| const$/g, '').trim();
  };
  return readFileSync(file, 'utf8').split('\n').map((line) => plain(line.slice(line.indexOf(':') + 1)));
}

export class Steps {
  #page; #names;
  constructor(page, namesFile) { this.#page = page, this.#names = readNames(namesFile); }

  begin() { return this.#page.tracing.start({ categories: CATEGORIES }); }

  // All steps since `begin`: duration and CPU time in milliseconds, whether a frame was drawn, and samples of the
  // calls.
  async end() {
    const all = JSON.parse(new TextDecoder().decode(await this.#page.tracing.stop())).traceEvents;
    const frame = all.find(({ name }) => name === 'FireAnimationFrame');
    const main = all.filter(({ pid, tid }) => pid === frame?.pid && tid === frame.tid).sort((a, b) => a.ts - b.ts);
    const steps = main.filter(({ name, dur }) => name === 'RunTask' && dur)
      .map(({ ts, dur, tdur }) => ({ start: ts, end: ts + dur, took: dur / 1000, worked: tdur / 1000, drew: false, samples: [] }));
    let next = 0;
    const at = (time) => {  // `time` must not decrease between calls
      while (steps[next]?.end < time) ++next;
      return steps[next]?.start <= time ? steps[next] : null;
    };
    for (const { name, ts } of main) if (name === 'FireAnimationFrame' && at(ts)) steps[next].drew = true;

    const profile = main.find(({ name }) => name === 'Profile'), calls = new Map();
    let now = profile?.args.data.startTime;
    next = 0;
    for (const { args: { data: { cpuProfile = {}, timeDeltas } } } of all.filter(({ name, id, pid }) => name === 'ProfileChunk' && id === profile?.id && pid === frame.pid)) {
      for (const { id, parent, callFrame } of cpuProfile.nodes ?? []) calls.set(id, { name: this.#name(callFrame.functionName), from: calls.get(parent) });
      (cpuProfile.samples ?? []).forEach((id, i) => at(now += timeDeltas[i])?.samples.push(calls.get(id)));
    }
    return steps;
  }
  #name(called) {
    const number = /^wasm-function\[(\d+)\]$/.exec(called);
    return number ? this.#names[number[1]] : called;
  }
}

// The innermost calls that take most of a step, and the calls that share their time
export function causes({ samples }) {
  const MOST = 0.6, SOME = 0.15, SHOWN = 3;
  const paths = samples.map((call) => {
    const path = [];
    for (; call?.from; call = call.from) if (!/^(std::|Signal::|task_detail::|js-to-wasm|wasm-to-js|scene_detail::run_frames)/.test(call.name)) path.unshift(call.name);
    return path;
  });
  const way = [];
  for (let level = 0, left = paths; ; ++level) {
    const count = new Map();
    for (const path of left) if (path[level]) count.set(path[level], (count.get(path[level]) ?? 0) + 1);
    const [first, ...others] = [...count].sort((a, b) => b[1] - a[1]).filter(([, times]) => times > samples.length * SOME);
    if (first?.[1] > samples.length * MOST) {
      way.push(first[0]);
      left = left.filter((path) => path[level] === first[0]);
      continue;
    }
    const parts = [first, ...others].filter(Boolean).map(([name, times]) => `${name} ${Math.round((100 * times) / samples.length)}%`);
    return [...way.slice(-SHOWN), parts.join(', ')].filter(Boolean).join(' > ') || 'the browser itself';
  }
}

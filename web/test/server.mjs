// quillmark-server on a free port of this machine, with accounts of its own.
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export async function startServer(root) {
  const folder = mkdtempSync(join(tmpdir(), 'quillmark-web-'));
  const program = spawn(join(root, 'build/bin/quillmark-server'), ['--port', '0', '--data', join(folder, 'server.db'),
    '--anonymous', '--dev-logins', '--rehearsal', '--web', join(root, 'build/web/site')], { stdio: ['ignore', 'pipe', 'inherit'] });
  const url = await new Promise((tell, fail) => {
    let told = '';
    program.stdout.on('data', (text) => {
      told += text;
      const found = /^Open (\S+) in a browser/m.exec(told);
      if (found) tell(found[1]);
    });
    program.on('exit', (code) => fail(new Error(`The server ended with ${code}`)));
  });
  return {
    folder, url: `${url}/`,
    stop: () => new Promise((go) => {
      program.removeAllListeners('exit').on('exit', () => {
        rmSync(folder, { recursive: true, force: true });
        go();
      });
      program.kill();
    }),
  };
}

import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { temporaryFolder } from './temporaryFolder';

const CLIENTS = 'HKLM\\Software\\Clients\\Mail';
const NAME = 'Essai';

const reg = (...args: string[]) => execFileSync('reg', args, { encoding: 'utf8' });

/**
 * Lets Windows have a mail program, which writes each message into the file that `OSTREL_TEST_MAIL` names and answers
 * what `OSTREL_TEST_MAPI` says.
 */
export function installMailProgram(atEnd: (end: () => void) => void) {
  const folder = temporaryFolder(atEnd);
  const before = /REG_SZ\s+(.*?)\r?\n/.exec(reg('query', CLIENTS, '/ve'))?.[1] ?? '';
  atEnd(() => {
    reg('add', CLIENTS, '/ve', '/d', before, '/f');
    reg('delete', `${CLIENTS}\\${NAME}`, '/f');
  });
  /** Makes it the user's; the old one knows no Unicode. */
  return function choose(program: 'modern' | 'old') {
    const path = join(folder, `${program}.dll`);
    const source = join(import.meta.dirname, 'mailProgram.c');
    const options = program === 'old' ? ['-DOLD'] : [];
    if (!existsSync(path)) execFileSync('x86_64-w64-mingw32-gcc', [source, ...options, '-shared', '-s', '-o', path]);
    reg('add', `${CLIENTS}\\${NAME}`, '/v', 'DLLPath', '/d', path, '/f');
    reg('add', CLIENTS, '/ve', '/d', NAME, '/f');
  };
}

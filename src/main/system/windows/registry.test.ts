import { execFileSync } from 'node:child_process';
import { expect, onTestFinished, test } from 'vitest';

test.runIf(process.platform === 'win32')(
  'texts of the registry are read, and what is not there is nothing',
  async () => {
    const { readMachineClass } = await import('./registry');
    const key = 'HKLM\\SOFTWARE\\Classes\\.essai-ostrel';
    const reg = (...args: string[]) => execFileSync('reg', args, { stdio: 'ignore' });
    reg('add', `${key}\\PersistentHandler`, '/ve', '/d', '{é}', '/f');
    onTestFinished(() => void reg('delete', key, '/f'));
    expect(['.essai-ostrel\\PersistentHandler', '.essai-ostrel', '.absent'].map(readMachineClass)).toEqual([
      '{é}',
      undefined,
      undefined,
    ]);
  },
);

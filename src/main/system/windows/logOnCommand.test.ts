import { execFileSync } from 'node:child_process';
import { expect, onTestFinished, test } from 'vitest';

test.runIf(process.platform === 'win32')(
  'a command for the log-on comes and goes, and stays off once its user has switched it off, until he wants it again',
  async () => {
    const { setLogOnCommand } = await import('./logOnCommand');
    const explorer = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion';
    const approved = `${explorer}\\Explorer\\StartupApproved\\Run`;
    const name = 'Essai Ostrel';
    const reg = (...args: string[]) => execFileSync('reg', args, { encoding: 'utf8', stdio: 'pipe' });
    const commands = () => reg('query', `${explorer}\\Run`);
    onTestFinished(() => setLogOnCommand(name, undefined));

    setLogOnCommand(name, '"C:\\É t\\a.exe" --imprimante');
    expect(commands()).toContain('t\\a.exe" --imprimante');
    setLogOnCommand(name, undefined);
    expect(commands()).not.toContain(name);

    reg('add', approved, '/v', name, '/t', 'REG_BINARY', '/d', '030000000000000000000000', '/f');
    setLogOnCommand(name, 'a.exe');
    expect(commands()).not.toContain(name);
    setLogOnCommand(name, 'a.exe', true);
    expect(commands()).toContain(name);
    expect(reg('query', approved)).not.toContain(name);

    const forAll = `${explorer.replace('HKCU', 'HKLM')}\\Run`;
    onTestFinished(() => void reg('delete', forAll, '/v', name, '/f'));
    reg('add', forAll, '/v', name, '/d', 'a.exe');
    setLogOnCommand(name, 'a.exe');
    expect(commands()).not.toContain(name);
  },
);

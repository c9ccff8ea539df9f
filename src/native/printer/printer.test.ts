import { execFile, execFileSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { runWindowsTool } from '../../../test/windowsTool';
import { runTool } from '../../main/tools/runTool';

const test = testWith.windows;

const SPOOL = 'C:\\ProgramData\\Ostrel PDF\\Spool';
const SYSTEM = 'C:\\windows\\system32';
const PRINT = 'HKLM\\System\\CurrentControlSet\\Control\\Print';
const DRIVER = `${PRINT}\\Environments\\Windows x64\\Drivers\\Version-3\\Microsoft Print To PDF`;
const reg = (...args: string[]) => execFileSync('reg', [...args, '/f'], { stdio: 'pipe' });

const exe = join(import.meta.dirname, '../../../resources/outils/imprimante-changer.exe');
const change = async (action: string) => (await runTool('imprimante-changer', ['--action', action], { exe })).data;
const state = async () => (await runWindowsTool('imprimante-etat')).data;
const prints = () => readdirSync(SPOOL);

const run = promisify(execFile);
/** Programs beside this file, compiled while the printer is being installed. */
async function compile(name: string) {
  const program = join(temporaryFolder(), `${name}.exe`);
  const options = ['-std=c++20', '-static', '-municode', '-D_WIN32_WINNT=0x0A00', '-o', program];
  await run('x86_64-w64-mingw32-g++', [join(import.meta.dirname, `${name}.cpp`), ...options, '-lwinspool']);
  return async (...args: string[]) => (await run(program, args)).stdout;
}

/** Windows has this driver, and Wine has none: any will do, since it isn't asked for anything. */
function addDriver() {
  for (const file of ['Driver', 'Data File', 'Configuration File']) reg('add', DRIVER, '/v', file, '/d', 'wineps.drv');
  reg('add', DRIVER, '/v', 'Version', '/t', 'REG_DWORD', '/d', '3');
}

/** Wine looks here for whose port it is. Windows asks the port monitors. */
function tellOfPort() {
  const mark = portLibraries().join().slice('ostrel-port-'.length, -'.dll'.length);
  reg('add', `${PRINT}\\Monitors\\Ostrel PDF ${mark}\\Ports\\OSTREL-${mark}:`);
}
const portLibraries = () => readdirSync(SYSTEM).filter(name => name.startsWith('ostrel-port-'));

/** A run that was stopped may have left something too. */
async function clean() {
  if (process.platform !== 'win32') return;
  if (existsSync(dirname(SPOOL)) || portLibraries().length) await change('uninstall');
  reg('add', DRIVER);
  reg('delete', DRIVER);
  rmSync(dirname(SPOOL), { recursive: true, force: true });
}
beforeAll(clean);
afterAll(clean);

test('without the printer « Ostrel PDF » its state is told, and its queue can’t be read', async () => {
  expect(await state()).toEqual({ installed: false, healthy: false, driver: false, spool: SPOOL });
  expect(await runWindowsTool('travaux-liste', ['--imprimante', 'Ostrel PDF'])).toMatchObject({ code: 1 });
  // Windows has turned the driver off.
  expect([await change('install'), existsSync(SPOOL)]).toEqual([{ exit: 3 }, false]);
});

test('five prints at once are five whole files, which outlive the printer', async () => {
  addDriver();
  const [print, answer] = await Promise.all([compile('printTrial'), change('install')]);
  expect(answer).toEqual({ exit: 0 });
  expect(await state()).toEqual({ installed: true, healthy: true, driver: true, spool: SPOOL });
  tellOfPort();
  const sizes = [5000, 70_000, 300, 1_000_000, 4096];
  await print(...sizes.map(String));
  const found = prints().map(name => readFileSync(join(SPOOL, name), 'latin1'));
  expect(found.map(text => text.length).sort()).toEqual(sizes.sort());
  expect(found.every(text => /^%PDF-1.7\nx+\n%%EOF$/.test(text))).toBe(true);

  // Somebody has given it another port.
  reg('add', `${PRINT}\\Printers\\Ostrel PDF`, '/v', 'Port', '/d', 'LPT1:');
  expect(await state()).toMatchObject({ installed: true, healthy: false });
  expect(await change('install')).toEqual({ exit: 0 });
  expect(await state()).toMatchObject({ healthy: true });
  expect(prints()).toHaveLength(5);

  expect(await change('uninstall')).toEqual({ exit: 0 });
  expect([await state(), existsSync(SPOOL), portLibraries()]).toMatchObject([{ installed: false }, false, []]);
  await change('install');
  expect(prints()).toHaveLength(5);
});

test('the port keeps whole prints alone, for whoever has printed, and follows no link', async () => {
  addDriver();
  const [play] = await Promise.all([compile('portTrial'), change('install')]);
  for (const name of prints()) rmSync(join(SPOOL, name));
  // Of a power cut.
  writeFileSync(join(SPOOL, 'impression-7.part'), '%PDF');
  const cases = {
    whole: 'impression-12.pdf',
    again: 'impression-12-2.pdf impression-12.pdf',
    // Printed by a part of the system for the user.
    service: 'impression-12.pdf',
    cancelled: '',
    full: '',
    unfinished: '',
    postscript: '',
    link: null,
    // A folder that any user may change.
    open: null,
    many: '',
  };
  const lines = (await play(...Object.keys(cases))).trim().split('\n');
  const rights = 'O:SYD:P(A;;FA;;;SY)(A;;0x130089;;;S-1-5-21-0-0-0-1000)';
  expect(lines.map(line => JSON.parse(line))).toEqual(
    Object.entries(cases).map(([name, files]) => ({
      case: name,
      isDone: files !== null && name !== 'full',
      files: files ?? '',
      rights: files === null ? '' : rights,
      asUser: false,
      isLent: true,
      left: 0,
    })),
  );
});

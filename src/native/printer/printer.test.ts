import { execFileSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect } from 'vitest';
import {
  addPdfDriver,
  changePrinter,
  clearPrinter,
  compileForWindows,
  PRINT_KEY,
  portLibraries,
  printingProgram,
  SPOOL,
} from '../../../test/pdfPrinter';
import { takeTurns } from '../../../test/takeTurns';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { changeRegistry } from '../../../test/windowsRegistry';
import { runWindowsTool } from '../../../test/windowsTool';

const test = testWith.windows;

const state = async () => (await runWindowsTool('imprimante-etat')).data;
const prints = () => readdirSync(SPOOL);

const folder = temporaryFolder(afterAll);
let print: Awaited<ReturnType<typeof printingProgram>>;
let play: Awaited<ReturnType<typeof compileForWindows>>;
beforeAll(async () => {
  if (process.platform !== 'win32') return;
  const trial = join(import.meta.dirname, 'portTrial.cpp');
  [print, play] = await Promise.all([printingProgram(folder), compileForWindows(trial, folder)]);
});
takeTurns();
const clear = () => (process.platform === 'win32' ? clearPrinter() : undefined);
beforeAll(clear);
afterAll(clear);

test('without the printer « Ostrel PDF » its state is told, and its queue can’t be read', async () => {
  const queue = runWindowsTool('travaux-liste', ['--imprimante', 'Ostrel PDF']);
  // Windows has turned the driver off.
  expect(await Promise.all([state(), queue, changePrinter('install')])).toMatchObject([
    { installed: false, healthy: false, driver: false, spool: SPOOL },
    { code: 1 },
    { exit: 3 },
  ]);
  expect(existsSync(SPOOL)).toBe(false);
});

test('five prints at once are five whole files, which outlive the printer', async () => {
  addPdfDriver();
  expect(await changePrinter('install')).toEqual({ exit: 0 });
  const texts = [5000, 70_000, 300, 1_000_000, 4096].map(size => `%PDF-1.7\n${'x'.repeat(size)}\n%%EOF`);
  const files = texts.map((text, at) => {
    writeFileSync(join(folder, `${at}.pdf`), text);
    return join(folder, `${at}.pdf`);
  });
  const [now] = await Promise.all([state(), print(...files)]);
  expect(now).toEqual({ installed: true, healthy: true, driver: true, spool: SPOOL });
  expect(
    prints()
      .map(name => readFileSync(join(SPOOL, name), 'latin1'))
      .sort(),
  ).toEqual(texts.sort());

  // Somebody has given it another port.
  changeRegistry({ [`${PRINT_KEY}\\Printers\\Ostrel PDF`]: { Port: 'LPT1:' } });
  expect(await state()).toMatchObject({ installed: true, healthy: false });
  expect(await changePrinter('install')).toEqual({ exit: 0 });
  expect(await state()).toMatchObject({ healthy: true });
  expect(prints()).toHaveLength(5);

  // Another printer stands on the port, which Windows keeps as long as it is in use.
  const other = `${PRINT_KEY}\\Printers\\PDF de Marie`;
  execFileSync('reg', ['copy', `${PRINT_KEY}\\Printers\\Ostrel PDF`, other, '/f']);
  changeRegistry({ [other]: { Name: 'PDF de Marie' } });
  expect(await changePrinter('uninstall')).toEqual({ exit: 0 });
  expect((await runWindowsTool('imprimantes')).data).not.toContainEqual(
    expect.objectContaining({ name: 'PDF de Marie' }),
  );
  expect([await state(), existsSync(SPOOL), portLibraries()]).toMatchObject([{ installed: false }, false, []]);
  await changePrinter('install');
  expect(prints()).toHaveLength(5);
});

test('the port keeps whole prints alone, for whoever has printed, and follows no link', async () => {
  addPdfDriver();
  await changePrinter('install');
  for (const name of prints()) rmSync(join(SPOOL, name));
  // Of a power cut.
  writeFileSync(join(SPOOL, 'impression-7.part'), '%PDF');
  const cases = {
    whole: 'impression-12.pdf',
    again: 'impression-12-2.pdf impression-12.pdf',
    // Printed by a part of the system for the user.
    service: 'impression-12.pdf',
    // A colleague has the folder open, and lets nobody else.
    held: 'impression-12.pdf',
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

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
  reg,
  SPOOL,
} from '../../../test/pdfPrinter';
import { takeTurns } from '../../../test/takeTurns';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { runWindowsTool } from '../../../test/windowsTool';

const test = testWith.windows;

const state = async () => (await runWindowsTool('imprimante-etat')).data;
const prints = () => readdirSync(SPOOL);

const clear = () => (process.platform === 'win32' ? clearPrinter() : undefined);
takeTurns();
beforeAll(clear);
afterAll(clear);

test('without the printer « Ostrel PDF » its state is told, and its queue can’t be read', async () => {
  expect(await state()).toEqual({ installed: false, healthy: false, driver: false, spool: SPOOL });
  expect(await runWindowsTool('travaux-liste', ['--imprimante', 'Ostrel PDF'])).toMatchObject({ code: 1 });
  // Windows has turned the driver off.
  expect([await changePrinter('install'), existsSync(SPOOL)]).toEqual([{ exit: 3 }, false]);
});

test('five prints at once are five whole files, which outlive the printer', async () => {
  addPdfDriver();
  const [print, answer] = await Promise.all([printingProgram(), changePrinter('install')]);
  expect(answer).toEqual({ exit: 0 });
  expect(await state()).toEqual({ installed: true, healthy: true, driver: true, spool: SPOOL });
  const folder = temporaryFolder();
  const texts = [5000, 70_000, 300, 1_000_000, 4096].map(size => `%PDF-1.7\n${'x'.repeat(size)}\n%%EOF`);
  const files = texts.map((text, at) => {
    writeFileSync(join(folder, `${at}.pdf`), text);
    return join(folder, `${at}.pdf`);
  });
  await print(...files);
  expect(
    prints()
      .map(name => readFileSync(join(SPOOL, name), 'latin1'))
      .sort(),
  ).toEqual(texts.sort());

  // Somebody has given it another port.
  reg('add', `${PRINT_KEY}\\Printers\\Ostrel PDF`, '/v', 'Port', '/d', 'LPT1:');
  expect(await state()).toMatchObject({ installed: true, healthy: false });
  expect(await changePrinter('install')).toEqual({ exit: 0 });
  expect(await state()).toMatchObject({ healthy: true });
  expect(prints()).toHaveLength(5);

  // Another printer stands on the port, which Windows keeps as long as it is in use.
  const other = `${PRINT_KEY}\\Printers\\PDF de Marie`;
  reg('copy', `${PRINT_KEY}\\Printers\\Ostrel PDF`, other);
  reg('add', other, '/v', 'Name', '/d', 'PDF de Marie');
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
  const [play] = await Promise.all([
    compileForWindows(join(import.meta.dirname, 'portTrial.cpp')),
    changePrinter('install'),
  ]);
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

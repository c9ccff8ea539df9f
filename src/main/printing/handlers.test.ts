import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../test/fakeShell';
import { systemTemporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { printingMembers } from '../../bridge/printing';
import { note } from '../journal/journal';
import { serve } from '../shell/serve';
import { type RunTool, runTool } from '../tools/runTool';
import { createPrinting } from './handlers';
import { removeInterruptedPrints } from './sheetFolders';

vi.mock(import('../journal/journal'), async original => ({ ...(await original()), note: vi.fn() }));

temporaryProfile();
let folder: string;
let shell: FakeShell;
let page: FakeView;
beforeEach(() => {
  vi.mocked(note).mockClear();
  folder = systemTemporaryFolder();
  shell = new FakeShell();
  page = shell.createView();
  shell.createWindow({ bounds: { x: 0, y: 0, width: 800, height: 600 } }).add(page);
});

/** The printing of a program whose helper does this. What is given to that one lies in `job`. */
function play(script: string, isWindows = true) {
  const exe = join(folder, 'ostrel-outils');
  const preparation = `
    const fs = require('node:fs');
    const [command, ...args] = process.argv.slice(2);
    const env = Object.fromEntries(Object.entries(process.env).filter(([name]) => name.startsWith('OSTREL_P')));
    const list = fs.readFileSync(env.OSTREL_PRINT_MANIFEST, 'utf8');
    const files = list.split('\\r\\n').map(line => fs.readFileSync(line.split('\\t')[0], 'utf8'));
    fs.writeFileSync(__dirname + '/job', JSON.stringify({ command, args, env, list, files }));
  `;
  writeFileSync(exe, `#!${process.execPath}\n${preparation}${script}`, { mode: 0o755 });
  const run: RunTool = (command, args, options) => runTool(command, args, { ...options, exe });
  const printing = createPrinting({ isWindows, runTool: run, dialogs: shell.dialogs });
  serve(shell, printingMembers, printing.handlers);
  return printing;
}
const job = () => JSON.parse(readFileSync(join(folder, 'job'), 'utf8'));
const answer = (data: unknown) => `console.log(${JSON.stringify(JSON.stringify(data))});`;
const left = () => readdirSync(join(folder, 'Ostrel PDF', 'impression'));
const noted = () =>
  vi
    .mocked(note)
    .mock.calls.flatMap(([level, category, text]) =>
      category === 'impression' ? `${level} ${text.replace(/\d+ ms|\d,\d s/, '…')}` : [],
    );

async function send(...sheets: object[]) {
  const token = await shell.ask(page, 'beginSheets');
  for (const [index, sheet] of sheets.entries()) {
    await shell.ask(page, 'addSheet', token, { bytes: Buffer.from(`sheet ${index + 1}`), ...sheet });
  }
  return token;
}

testWith.scripts('the printer gets every sheet with its paper and tray, and nothing stays on the disk', async () => {
  play(answer({ status: 'ok' }));
  const token = await send(
    { width: 8.2677, height: 11.6929, source: 'Bac\t1\r\nhaut' },
    { width: 16.5354, height: 11.6929, source: 'Bac 2', jpeg: true },
    {},
  );
  const [name] = left();
  const ask = { printer: 'Accueil "2" & $(touch x)', documentName: '-rf; Bail', copies: 3, duplex: 'short' };
  expect(await shell.ask(page, 'directPrint', ask, token)).toBe('ok');

  const at = join(folder, 'Ostrel PDF', 'impression', `${name}`);
  expect(job()).toEqual({
    command: 'imprimer',
    args: [],
    env: {
      OSTREL_PRINTER: 'Accueil "2" & $(touch x)',
      OSTREL_PRINT_NAME: '-rf; Bail',
      OSTREL_PRINT_COPIES: '3',
      OSTREL_PRINT_DUPLEX: 'short',
      OSTREL_PRINT_MANIFEST: join(at, 'pages.txt'),
      OSTREL_PRINT_FILE: '',
      OSTREL_PROFILE: process.env.OSTREL_PROFILE,
    },
    list: [
      `${at}/page-0001.png\t8.2677\t11.6929\tBac 1 haut`,
      `${at}/page-0002.jpg\t16.5354\t11.6929\tBac 2`,
      `${at}/page-0003.png\t8.2700\t11.6900\t`,
    ].join('\r\n'),
    files: ['sheet 1', 'sheet 2', 'sheet 3'],
  });
  expect(left()).toEqual([]);
  expect(noted()).toEqual([
    'INFO « -rf; Bail » · imprimante « Accueil "2" & $(touch x) » · 3 page(s) · 3 exemplaire(s) · recto verso (bord court) · … · envoyée',
  ]);
});

testWith.scripts.each([
  ['does not know the printer', answer({ status: 'invalid' }), 'invalid', 'imprimante indisponible'],
  ['says why it fails', `${answer({ error: 'Plus de papier.' })} process.exitCode = 1`, /^Plus de papier\.$/, 'échec'],
  ['dies', 'process.kill(process.pid)', /s’est arrêté brutalement/, 'échec'],
  [
    'has a printer that stands still',
    answer({ status: 'ok', isWaiting: true }),
    'waiting',
    'envoyée, mais l’imprimante est arrêtée',
    'L’imprimante Cave est arrêtée',
  ],
])(
  'a helper program that %s leaves nothing behind, and whoever has closed the page hears of it',
  async (_, script, result, line, box = '« Document » n’a pas été imprimé') => {
    const { needsPage } = play(script);
    const print = async () =>
      shell
        .ask(page, 'directPrint', { printer: 'Cave', copies: 0, duplex: 'Long' }, await send({}))
        .catch(e => e.message);
    expect(await print()).toEqual(result instanceof RegExp ? expect.stringMatching(result) : result);
    expect([left(), shell.dialogs.boxes]).toEqual([[], []]);
    expect(noted()).toEqual([
      expect.stringMatching(
        `AVERT « Document » · imprimante « Cave » · 1 page\\(s\\) · 1 exemplaire\\(s\\) · recto · … · ${line}`,
      ),
    ]);

    const token = await send({});
    const printed = shell.ask(page, 'directPrint', { printer: 'Cave' }, token).catch(() => {});
    await vi.waitUntil(() => !needsPage(page));
    page.close();
    await printed;
    expect(shell.dialogs.boxes).toMatchObject([{ message: expect.stringContaining(box) }]);
  },
);

test('sheets whose page goes, or which an abrupt end of the program has left, are removed', async () => {
  const { needsPage } = play('');
  const token = await send({}, {});
  const other = shell.createView();
  await expect(shell.ask(other, 'directPrint', {}, token)).rejects.toThrow('Impression interrompue');
  expect([needsPage(page), needsPage(other)]).toEqual([true, false]);
  page.close();
  expect(needsPage(page)).toBe(false);
  await vi.waitFor(() => expect(left()).toEqual([]));
  expect(noted()).toEqual([expect.stringMatching('^AVERT abandonnée')]);
  expect(shell.dialogs.boxes).toEqual([]);

  page = other;
  await send({});
  page.kill();
  await vi.waitFor(() => expect(left()).toEqual([]));
  expect(shell.dialogs.boxes).toMatchObject([{ message: 'Impression interrompue : recommencez.' }]);

  await send({});
  await removeInterruptedPrints();
  expect(left()).toEqual([]);
});

testWith.scripts.each([
  [
    'the printer chosen',
    `console.log('@pret');${answer({ status: 'ok', printer: 'Cave' })}`,
    { status: 'ok', printer: 'Cave' },
    'INFO … · envoyée à « Cave »',
  ],
  ['no printer', `console.log('@pret');${answer({ status: 'ok' })}`, /inattendue/, 'AVERT … · échec'],
  [
    'why it fails, before its dialog',
    `${answer({ error: 'Aucun spouleur.' })} process.exitCode = 1`,
    { status: 'unavailable' },
    'AVERT … · moteur d’impression indisponible',
  ],
  ['a cancel', answer({ status: 'cancel' }), { status: 'cancel' }, 'INFO … · annulée'],
  ['a printer that is gone', answer({ status: 'invalid' }), { status: 'invalid' }, 'AVERT … · imprimante indisponible'],
  ['nothing, before its dialog', '', { status: 'unavailable' }, 'AVERT … · moteur d’impression indisponible'],
  ['nothing, after its dialog', `console.log('@pret')`, /inattendue/, 'AVERT … · échec'],
])('the system’s dialog answers %s', async (_, script, expected, line) => {
  play(script);
  const setBlocked = vi.spyOn(page.window as NonNullable<typeof page.window>, 'setBlocked');
  const outcome = await shell.ask(page, 'directPrintDialog', { printer: 'Cave' }, await send({})).catch(e => e.message);
  expect(outcome).toEqual(expected instanceof RegExp ? expect.stringMatching(expected) : expected);
  expect(job()).toMatchObject({ command: 'imprimer-boite', env: { OSTREL_PRINTER: 'Cave' } });
  expect(setBlocked.mock.calls).toEqual(script.includes('@pret') ? [[true], [false]] : []);
  expect(left()).toEqual([]);
  expect(noted()[0]?.replace(/« Document.*page\(s\) · /, '')).toContain(line);
});

test('off Windows there are no printers, and no dialog', async () => {
  play('', false);
  expect(await shell.ask(page, 'directPrinters')).toEqual([]);
  expect(await shell.ask(page, 'directPrintDialog', {}, await send({}))).toEqual({ status: 'unavailable' });
  expect([left(), noted(), existsSync(join(folder, 'job'))]).toEqual([[], [], false]);
});

test('printers as the helper program lists them', async () => {
  const run = (async (command: string) => {
    const data = [{ name: 'Cave', isDefault: 1, sources: ['Bac 1', 2] }, { name: 3 }, null, { name: 'Accueil' }];
    return { code: 0, data: command === 'imprimantes' && data, stdout: '' };
  }) as RunTool;
  const { handlers } = createPrinting({ isWindows: true, runTool: run, dialogs: shell.dialogs });
  serve(shell, printingMembers, handlers);
  expect(await shell.ask(page, 'directPrinters')).toEqual([
    { name: 'Cave', isDefault: true, sources: ['Bac 1', '2'] },
    { name: 'Accueil', isDefault: false, sources: [] },
  ]);
});

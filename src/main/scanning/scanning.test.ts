import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../test/fakeShell';
import { systemTemporaryFolder, temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { haveTwainSource } from '../../../test/twainSource';
import { type ScannedPage, type ScanResult, scanningMembers } from '../../bridge/scanning';
import { imageKind } from '../../core/images/imageKind';
import { pixelsPerInch } from '../../core/pictures/pixelsPerInch';
import { DEFAULT_SCANNER_SETTINGS } from '../../core/scanning/scannerSettings';
import { serve } from '../shell/serve';
import { type RunTool, runTool } from '../tools/runTool';
import { ToolError } from '../tools/toolError';
import { createScanning } from './handlers';
import { twainScan } from './scanCommands';
import { listScanners } from './scannerLists';
import { scanPages } from './scanPages';

temporaryProfile();
const SCANNER = join(import.meta.dirname, '../../../test/ostrel-outils');
const [JPEG, PNG, BMP] = ['\xff\xd8\xff', '\x89PNG\r\n\x1a\n', `BM${'\0'.repeat(12)}\x28\0\0\0`];
const plugged: RunTool = (command, args, options) => runTool(command, args, { ...options, exe: SCANNER });

let folder: string;
let shell: FakeShell;
let page: FakeView;
beforeEach(() => {
  folder = systemTemporaryFolder();
  shell = new FakeShell();
  page = shell.createView();
});

/** Beside the paper. */
const left = () => readdirSync(folder).filter(name => !name.startsWith('ostrel-test-'));

function play(run: RunTool, sheets: Record<string, string> = {}) {
  const paper = temporaryFolder();
  for (const [name, content] of Object.entries(sheets)) writeFileSync(join(paper, name), content, 'latin1');
  vi.stubEnv('OSTREL_TEST_PAPER', paper);
  serve(
    shell,
    scanningMembers,
    createScanning(run, () => true),
  );
}
const next = (token: unknown) => shell.ask(page, 'nextScanned', token) as Promise<ScannedPage | ScanResult>;

/** The names of all pages, then how it ended. */
async function scan(name: string, ...values: unknown[]) {
  const token = await shell.ask(page, name, ...values);
  const came: unknown[] = [];
  for (;;) {
    const step = await next(token).catch((error: Error) => error.message);
    came.push(typeof step === 'object' && 'name' in step ? `${step.name} ${step.bytes.length}` : step);
    if (typeof step === 'string' || 'status' in step) return came;
  }
}

testWith.scripts('pages come in their order, named by what they are, and nothing stays on the disk', async () => {
  play(plugged, { '1.jpg': JPEG, '2.jpg': BMP, '3.png': PNG, '4.tif': 'II*\0', '5.jpg': '?' });
  const all = ['Numérisation 1.jpg 3', 'Numérisation 2.bmp 18', 'Numérisation 3.png 8', 'Numérisation 4.jpg 1'];
  expect(await scan('scanWithSettings', '', { source: 'duplex' })).toEqual([...all, { status: 'ok', simplex: true }]);
  expect(await scan('scanWithSettings', '', {})).toEqual([all[0], { status: 'ok', simplex: false }]);
  expect(await scan('scanPage', 7)).toEqual(['Numérisation 7.jpg 3', { status: 'ok', simplex: false }]);
  expect(left()).toEqual([]);
});

testWith.scripts('a jam comes after the pages that are good', async () => {
  vi.stubEnv('OSTREL_TEST_JAM', '2');
  play(plugged, { '1.jpg': JPEG, '2.jpg': JPEG, '3.jpg': JPEG });
  const jam = 'Bourrage papier : retirez la feuille.';
  expect(await scan('scanFeeder')).toEqual(['Numérisation 1.jpg 3', 'Numérisation 2.jpg 3', jam]);
  expect(left()).toEqual([]);
});

testWith.scripts(
  'a page is taken while the next is scanned; a stop, or a page that goes, ends the scanner',
  async () => {
    vi.stubEnv('OSTREL_TEST_PACE', '150');
    play(plugged, Object.fromEntries(Array.from({ length: 600 }, (_, at) => [`${1000 + at}.jpg`, JPEG])));
    for (const stop of [(token: unknown) => shell.ask(page, 'stopScan', token), () => page.gone.emit('crashed', 1)]) {
      const token = await shell.ask(page, 'scanFeeder');
      expect(await next(token)).toMatchObject({ name: 'Numérisation 1.jpg' });
      await stop(token);
      while ('name' in (await next(token).catch(() => ({ status: 'stopped' }))));
      await vi.waitFor(() => expect(left()).toEqual([]));
    }
  },
);

test.each<[string, unknown, string, string]>([
  ['scanFeeder', { status: 'nodevice' }, 'wia-chargeur', 'nodevice'],
  ['scanFeeder', { status: 'nofeeder' }, 'wia-chargeur', 'nofeeder'],
  ['scanFeeder', { status: 'cancel' }, 'wia-chargeur', 'empty'],
  ['scanWithSettings', { status: 'nofeeder' }, 'wia-reglages', 'nofeeder'],
  ['scanWithSettings', {}, 'wia-reglages', 'empty'],
  ['scanPage', { status: 'cancel' }, 'wia-boite', 'cancel'],
  ['scanPage', {}, 'wia-boite', 'cancel'],
  ['scanTwain', { status: 'DSM: NODSM (2)' }, 'twain-numeriser', 'nodriver'],
  ['scanTwain', { status: 'ok' }, 'twain-numeriser', 'cancel'],
])('%s without pages and %j', async (name, data, command, status) => {
  const run = vi.fn<RunTool>(async () => ({ code: 0, data, stdout: '' }));
  play(run);
  expect(await scan(name)).toEqual([{ status }]);
  expect(run.mock.calls[0]?.[0]).toBe(command);
});

test('a feeder is that of the scanner which the user has chosen', async () => {
  const run = vi.fn<RunTool>(async () => ({ code: 0, data: {}, stdout: '' }));
  play(run);
  await scan('scanFeeder', 'Epson');
  expect(run.mock.calls[0]?.[1]?.slice(2)).toEqual(['--nom', 'Epson']);
});

test.each([
  ['Epson', {}, '--nom Epson --dpi 300 --intention 1 --largeur 8268 --hauteur 11693 --source flatbed --papier a4'],
  ['', { paper: 'bed', color: 'bw' }, '--dpi 300 --intention 4 --largeur 0 --hauteur 0 --source flatbed --papier bed'],
])('the scanner "%s" gets the settings %j', async (device, changed, args) => {
  const run = vi.fn<RunTool>(async () => ({ code: 0, data: {}, stdout: '' }));
  play(run);
  await scan('scanWithSettings', device, { ...DEFAULT_SCANNER_SETTINGS, contrast: -5, ...changed });
  expect(run.mock.calls[0]?.[1]?.slice(2).join(' ')).toBe(`${args} --luminosite 0 --contraste -5`);
});

test('without a helper program the user is told how to scan all the same', async () => {
  play(async () => {
    throw new ToolError('absent', '');
  });
  const advice = expect.stringContaining('numérisez avec le programme de votre scanner');
  expect(await scan('scanFeeder')).toEqual([advice]);
  await expect(shell.ask(page, 'scanDevices')).rejects.toHaveProperty('message', advice);

  play(async command => ({ code: 0, data: command === 'wia-liste' ? [' A ', null, ''] : { a: 1 }, stdout: '' }));
  expect(await shell.ask(page, 'scanDevices')).toEqual({ wia: ['A'], twain: [] });
  play(async command => ({ code: command === 'wia-liste' ? 1 : 0, data: ['B'], stdout: '' }));
  expect(await shell.ask(page, 'scanDevices')).toEqual({ wia: [], twain: ['B'] });
});

test('TWAIN drivers are asked only where the program for them is', async () => {
  const run = vi.fn<RunTool>(async () => ({ code: 0, data: ['A'], stdout: '' }));
  expect(await listScanners(run, () => false)).toEqual({ wia: ['A'], twain: [] });
  expect(run).toHaveBeenCalledTimes(1);
});

test('drivers that crash are not taken for scanners that are missing', async () => {
  const crash = (...commands: string[]) =>
    play(async command => {
      if (commands.includes(command)) throw new ToolError('crash', '');
      return { code: 0, data: ['A'], stdout: '' };
    });
  crash('wia-liste');
  expect(await shell.ask(page, 'scanDevices')).toEqual({ wia: [], twain: ['A'] });
  crash('wia-liste', 'twain-liste');
  await expect(shell.ask(page, 'scanDevices')).rejects.toThrow('s’est arrêté brutalement');
});

const TWAIN_TOOL = join(import.meta.dirname, '../../../resources/outils/ostrel-outils-32.exe');
const TWAIN_SCANNER = 'Numériseur "Élysée" du 1er étage';

/** Format and resolution of all pages that this driver gives, then how it ended. */
async function scanTwain(source: string, sheets?: string, closing = '', signal = new AbortController().signal) {
  const driver = { OSTREL_TEST_CLOSING: closing, ...(sheets !== undefined && { OSTREL_TEST_SHEETS: sheets }) };
  const run: RunTool = (command, args, options) =>
    runTool(command, args, { ...options, env: { ...options?.env, ...driver }, exe: TWAIN_TOOL });
  const pages = scanPages(run, twainScan(source, ''), signal);
  const came: unknown[] = [];
  for (;;) {
    const { value, done } = await pages.next().catch((error: Error) => ({ value: error.message, done: true }));
    if (done || typeof value === 'string' || !('bytes' in value)) return [...came, value];
    came.push(`${imageKind(value.bytes)} ${pixelsPerInch(value.bytes)}`);
  }
}

testWith.windows('pages come through a TWAIN driver, whatever it does', async () => {
  haveTwainSource();
  play((command, args, options) => runTool(command, args, { ...options, exe: TWAIN_TOOL }));
  expect(await shell.ask(page, 'scanDevices')).toHaveProperty('twain.0', TWAIN_SCANNER);

  const [photo, fax, done] = ['jpg 200', 'png 200', { status: 'ok', simplex: false }];
  const jam = expect.stringMatching(/^Bourrage papier/);
  const broken = 'Le pilote du scanner n’a pas donné la page suivante : vérifiez le scanner, puis recommencez.';
  const cases: [sheets: string | undefined, came: unknown[], closing?: string][] = [
    ['24 8 1', [photo, photo, fax, done]],
    ['1 1 1 jam', [fax, fax, fax, jam]],
    ['1 stuck', [fax, jam]],
    ['long', ['bmp 200', done]],
    ['1 short', [fax, broken]],
    ['none', [broken]],
    ['1 crash', [fax, expect.stringContaining('à cause d’un pilote')]],
    ['1 cancel', [fax, done]],
    ['1', [fax, done], 'crash'],
    ['1', [fax, done], 'hang'],
    ['empty', [{ status: 'empty' }]],
    ['', [{ status: 'cancel' }]],
    [undefined, [{ status: 'nodevice' }]],
  ];
  await Promise.all(
    cases.map(async ([sheets, came, closing]) =>
      expect(await scanTwain(TWAIN_SCANNER, sheets, closing), `${sheets} ${closing}`).toEqual(came),
    ),
  );
  expect(await scanTwain('Epson')).toEqual([{ status: 'nodriver' }]);

  // Ended at once, it would leave some scanners busy.
  const state = join(temporaryFolder(), 'state');
  vi.stubEnv('OSTREL_TEST_STATE', state);
  for (const sheets of ['nobody clicks', '1 '.repeat(999)]) {
    const ending = new AbortController();
    const ended = scanTwain(TWAIN_SCANNER, sheets, '', ending.signal);
    await vi.waitUntil(() => existsSync(state) && readFileSync(state, 'utf8') === 'in use');
    ending.abort(new Error('arrêté'));
    expect((await ended).at(-1)).toBe('arrêté');
    expect(readFileSync(state, 'utf8')).toBe('free');
  }
  expect(left()).toEqual([]);
});

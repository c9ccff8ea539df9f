import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { beforeAll, expect, onTestFinished, vi } from 'vitest';
import { startPrinters } from '../../../../../test/printerQueue';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import { answerDialog, CANCEL, OK } from '../../../../../test/windowsDialog';
import { runWindowsTool } from '../../../../../test/windowsTool';
import type { DirectPrintJob } from '../../../../bridge/printing';
import { listPrinters, printDirect, printWithDialog } from '../../../printing/directPrint';
import { manifest, type SheetFile } from '../../../printing/manifest';
import type { ShellWindow } from '../../../shell/shell';

const test = testWith.windows;
let printers: Awaited<ReturnType<typeof startPrinters>>;
beforeAll(async () => {
  if (process.platform !== 'win32') return;
  printers = await startPrinters();
  return printers.end;
});

const A4 = [8.2677, 11.6929] as const;
const A3_ACROSS = [16.5354, 11.6929] as const;

/** A sheet with a red corner at its upper left and a blue one at its upper right; the rest is transparent in a PNG. */
function drawn(folder: string, name: string, [width, height]: readonly [number, number], source = ''): SheetFile {
  const canvas = createCanvas(width * 20, height * 20);
  const context = canvas.getContext('2d');
  const fill = (color: string, share: number, left: number) => {
    context.fillStyle = color;
    context.fillRect(left * canvas.width, 0, share * canvas.width, share * canvas.height);
  };
  const isJpeg = name.endsWith('.jpg');
  if (isJpeg) fill('white', 1, 0);
  fill('red', 0.25, 0);
  fill('blue', 0.25, 0.75);
  const file = join(folder, name);
  writeFileSync(file, isJpeg ? canvas.toBuffer('image/jpeg') : canvas.toBuffer('image/png'));
  return { file, width, height, source };
}

/** Prints the sheets, and gives the settings that the printer got, and the corners of its pages. */
async function print(folder: string, job: Partial<DirectPrintJob>, ...sheets: SheetFile[]) {
  const list = join(folder, 'pages.txt');
  writeFileSync(list, manifest(sheets));
  const whole = { printer: 'Accueil', documentName: 'Délibération', copies: 1, duplex: 'none' as const, ...job };
  expect(await printDirect(runWindowsTool, whole, list, null)).toBe('ok');
  const [text = '', ...others] = printers.takePrints();
  expect(others).toEqual([]);
  const features = Array.from(text.matchAll(/^%%BeginFeature: \*(.*)$/gm), ([, feature]) => feature);
  return { title: titleOf(text), features: features.sort(), pages: await corners(folder, text) };
}

const titleOf = (print: string) => /^%%Title: \(?([^)\r\n]*)/m.exec(print)?.[1];

/** A letter for each corner of each page, clockwise from the upper left: red, blue, or white. */
async function corners(folder: string, print: string) {
  const file = join(folder, 'print.ps');
  writeFileSync(file, print, 'latin1');
  const options = ['-q', '-dBATCH', '-dNOPAUSE', '-sDEVICE=png16m', '-r10'];
  execFileSync('gs', [...options, `-sOutputFile=${join(folder, 'page%d.png')}`, file]);
  const pages = print.match(/^%%Page: /gm) ?? [];
  const seen = pages.map(async (_, at) => {
    const image = await loadImage(readFileSync(join(folder, `page${at + 1}.png`)));
    const { width, height } = image;
    const context = createCanvas(width, height).getContext('2d');
    context.drawImage(image, 0, 0);
    const [right, bottom] = [width - 1, height - 1];
    const places = [
      [0, 0],
      [right, 0],
      [right, bottom],
      [0, bottom],
    ] as const;
    return places
      .map(([x, y]) => {
        const [red = 0, , blue = 0] = context.getImageData(x, y, 1, 1).data;
        return red > 200 && blue > 200 ? 'w' : red > 200 ? 'r' : blue > 200 ? 'b' : '?';
      })
      .join('');
  });
  return Promise.all(seen);
}

test('sheets fill their paper up to its edges, from the tray that was named', async () => {
  // Whatever began before them, in another test, makes Wine forget them once more.
  await vi.waitFor(async () =>
    expect(await listPrinters(runWindowsTool)).toContainEqual({
      name: 'Accueil',
      isDefault: true,
      sources: expect.arrayContaining(['Bac 1', 'Bac à en-tête']),
    }),
  );

  const folder = temporaryFolder();
  expect(await print(folder, {}, drawn(folder, 'a.png', A4, 'Bac à en-tête'))).toEqual({
    title: 'D\\351lib\\351ration',
    features: ['Duplex None', 'InputSlot Lower', 'PageSize A4'],
    pages: ['rbww'],
  });
  // Three sides, made twice: the second copy begins on a sheet of its own. Scans differ a little in size.
  const across = drawn(folder, 'b.jpg', A3_ACROSS, 'Bac 1');
  const scan = { ...across, width: 16.5 };
  expect(await print(folder, { copies: 2, duplex: 'short' }, across, scan, scan)).toMatchObject({
    features: ['Duplex DuplexTumble', 'InputSlot Upper', 'PageSize A3'],
    pages: ['bwwr', 'bwwr', 'bwwr', 'wwww', 'bwwr', 'bwwr', 'bwwr'],
  });
});

test('the dialog of Windows proposes the printer, and its user may cancel', async () => {
  const folder = temporaryFolder();
  const list = join(folder, 'pages.txt');
  writeFileSync(list, manifest([drawn(folder, 'a.png', A4)]));
  const choose = async (button: number) => {
    const outcome = printWithDialog(runWindowsTool, { printer: 'Accueil', documentName: 'Budget' }, list, null);
    await answerDialog(button);
    return outcome;
  };
  expect(await choose(CANCEL)).toEqual({ status: 'cancel' });
  expect(printers.takePrints()).toEqual([]);
  expect(await choose(OK)).toEqual({ status: 'ok', printer: 'Accueil' });
  expect(printers.takePrints().map(titleOf)).toEqual(['Budget']);
});

test('a printer that makes a file asks for its name; one that is offline, or gone, is told as such', async () => {
  const folder = temporaryFolder();
  const list = join(folder, 'pages.txt');
  writeFileSync(list, manifest([drawn(folder, 'a.png', A4)]));
  // The window that has printed may close meanwhile.
  const gone = { alive: false, handle: () => '987654' } as ShellWindow;
  const print = (printer: string) =>
    printDirect(runWindowsTool, { printer, documentName: 'Budget', copies: 1, duplex: 'none' }, list, gone);

  const key = 'HKLM\\System\\CurrentControlSet\\Control\\Print\\Printers\\Accueil';
  execFileSync('reg', ['add', key, '/v', 'Port', '/d', 'PORTPROMPT:', '/f']);
  execFileSync('reg', ['add', key, '/v', 'Attributes', '/t', 'REG_DWORD', '/d', '1024', '/f']);
  onTestFinished(() => void execFileSync('reg', ['delete', key, '/f']));
  const target = join(folder, 'été.prn');
  const outcomes = [];
  for (const button of [CANCEL, OK]) {
    const outcome = print('Accueil');
    await answerDialog(button, target);
    outcomes.push(await outcome, existsSync(target));
  }
  expect(outcomes).toEqual(['cancel', false, 'waiting', true]);
  expect(titleOf(readFileSync(target, 'latin1'))).toBe('Budget');
  expect(await print('Cave')).toBe('invalid');
});

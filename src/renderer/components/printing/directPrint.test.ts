import { beforeEach, expect, test, vi } from 'vitest';
import { openFiles } from '../../../../test/engineInNode';
import { handmade } from '../../../../test/fixtures/handmade';
import { playWindow } from '../../../../test/playWindow';
import type { Desktop } from '../../../bridge/contract';
import type { SheetPicture } from '../../../bridge/printing';
import { askPrinters, loadPrinterPrefs, savePrinterProposal } from '../../state/printing';
import { documentFeature } from '../document/feature';
import { printPages } from './printPages';

vi.mock('../../platform/onWindows', () => ({ onWindows: true }));
const drawn = vi.hoisted(() => ({ sheets: [] as { width: number; height: number }[], browser: 0 }));
vi.mock('../../pdf/printing/drawSheets', () => ({
  async *drawSheets(_bytes: Uint8Array, { onProgress }: { onProgress(done: number, total: number): void }) {
    const { length } = drawn.sheets;
    for (const [index, sheet] of drawn.sheets.entries()) {
      onProgress(index, length);
      if (!sheet.width) throw new Error('Rendu de page impossible');
      yield { blob: new Blob([`${index + 1}`], { type: 'image/jpeg' }), ...sheet };
    }
    onProgress(length, length);
  },
}));
vi.mock('../../pdf/printing/printPdf', () => ({ printPdf: async () => void drawn.browser++ }));

const A4 = { width: 8.27, height: 11.69 };
const A3 = { width: 16.54, height: 11.69 };
beforeEach(() => void Object.assign(drawn, { sheets: [A4, A3], browser: 0 }));

async function play(members: Partial<Desktop>) {
  const sent: SheetPicture[] = [];
  const dropSheets = vi.fn();
  const { app, said } = playWindow([documentFeature], {
    beginSheets: async () => 'token',
    addSheet: async (_token, sheet) => void sent.push(sheet),
    dropSheets,
    printEnded: async () => true,
    ...members,
  });
  await openFiles(app, handmade('A B'));
  const print = (choice: object = {}) => printPages(app, { pages: [1, 2], dpi: 300, comments: true, ...choice });
  return { app, said, sent, dropSheets, print };
}

const direct = { printer: 'Cave', copies: 3, duplex: 'short', trays: { A3: 'Bac 2' } } as const;

test('a print in the background sends each sheet with its tray, and the user goes on', async () => {
  const directPrint = vi.fn(async () => 'ok' as const);
  const { said, sent, print } = await play({ directPrint });
  const printed = print({ direct });
  expect(said()).toBe('Impression en arrière-plan : préparation…');
  await printed;
  expect(sent).toEqual([
    { bytes: Uint8Array.of(49), jpeg: true, ...A4, source: '' },
    { bytes: Uint8Array.of(50), jpeg: true, ...A3, source: 'Bac 2' },
  ]);
  expect(directPrint.mock.calls).toEqual([
    [{ printer: 'Cave', documentName: '0', copies: 3, duplex: 'short' }, 'token'],
  ]);
  expect([said(), loadPrinterPrefs().last]).toEqual(['Impression terminée : 2 feuille(s) envoyée(s) à Cave.', 'Cave']);
});

test.each([
  ['the printer is gone', async () => 'invalid' as const, 'l’imprimante « Cave » n’est pas disponible.', 0],
  ['the core fails', () => Promise.reject(new Error('Plus de papier.')), 'Plus de papier.', 0],
  ['a sheet can’t be drawn', undefined, 'Rendu de page impossible', 1],
])('when %s, the user is told', async (_, directPrint, reason, dropped) => {
  if (dropped) drawn.sheets = [A4, { width: 0, height: 0 }];
  const { said, dropSheets, print } = await play(directPrint ? { directPrint } : {});
  await print({ direct });
  expect([said(), loadPrinterPrefs().last]).toEqual([`Impression impossible : ${reason}`, '']);
  expect(dropSheets).toHaveBeenCalledTimes(dropped);
});

test.each([
  [{ status: 'ok', printer: 'Grenier' }, 'Impression envoyée à Grenier.', 0],
  [
    { status: 'waiting', printer: 'Grenier' },
    'L’imprimante Grenier est arrêtée (en pause, hors ligne, sans papier…) : les feuilles y attendent.',
    0,
  ],
  [{ status: 'cancel' }, 'Impression annulée.', 0],
  [{ status: 'invalid' }, 'Impression impossible : l’imprimante choisie n’est pas disponible.', 0],
  [{ status: 'unavailable' }, 'Impression envoyée.', 1],
] as const)('the system’s dialog answers %j', async (outcome, message, browser) => {
  const directPrintDialog = vi.fn(async () => outcome);
  const directPrinters = async () => [{ name: 'Grenier', isDefault: true, sources: [] }];
  const { said, print } = await play({ directPrintDialog, directPrinters });
  await print();
  expect([directPrintDialog.mock.calls.length, drawn.browser]).toEqual([0, 1]);
  // The browser's dialog proposes the default printer.
  savePrinterProposal('last');
  await print();
  expect([directPrintDialog.mock.calls.length, drawn.browser, said()]).toEqual([1, 1 + browser, message]);
});

test('no sheet is drawn for the system’s dialog where nothing reaches the printers', async () => {
  savePrinterProposal('last');
  const { app, said, sent, print } = await play({ directPrinters: () => Promise.reject(new Error('introuvable')) });
  await askPrinters(app);
  expect(said()).toBe('Les imprimantes de ce poste n’ont pas pu être lues : introuvable');
  await print();
  expect([sent, drawn.browser]).toEqual([[], 1]);
});

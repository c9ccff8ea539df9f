import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { PlatformFile } from '../../../bridge/documents';
import type { ScannedPage, ScanResult } from '../../../bridge/scanning';
import type { OcrWord } from '../../../core/text/ocrWord';
import type { NamedFile } from '../../pdf/creation/images';
import type { recognizePageDetailed } from '../../pdf/ocr/recognize';
import { setStatus } from '../../state/frame/status';
import {
  loadScanners,
  loadScanSettings,
  type ScanMarks,
  type ScanSettings,
  saveScanSettings,
  scanResultOf,
} from '../../state/ocr/scanning';
import { cancelActions } from '../../window/runner';
import { scanningFeature } from './feature';
import { ScanDialog } from './ScanDialog';

const latin1 = new TextDecoder('latin1');

// There are no workers here. A picture is a letter, and its page shows that letter.
vi.mock('../../pdf/creation/images', () => ({
  async smallScans({ bytes }: NamedFile) {
    if (bytes.length === 0) throw new Error('Image illisible');
    return [bytes];
  },
  imageFilesToPdf: async (files: readonly NamedFile[]) =>
    handmade(files.map(({ bytes }) => latin1.decode(bytes)).join(' ')),
}));
const recognize = vi.hoisted(() => vi.fn<typeof recognizePageDetailed>());
vi.mock('../../pdf/ocr/recognize', () => ({ recognizePageDetailed: recognize }));

const word = (text: string): OcrWord => ({ text, rect: [10, 20, 60, 32] });
const reading = (text: string, orientation = 0) => ({
  words: [word(text)],
  orientation,
  skew: 0,
  confidence: 90,
  language: 'fra',
});

const textOf = (pdf: Uint8Array) =>
  pdfReaders(pdf)
    .pages()
    .map(text => text.replace(/\s+/g, ' '));

/** A window with a scanner whose runs give these letters, one after the other, then how they end. */
function play(runs: (readonly (string | ScanResult | Error)[])[], settings: Partial<ScanSettings> = {}) {
  recognize.mockReset().mockImplementation(async ({ pageIndex }) => reading(`mot${pageIndex + 1}`));
  saveScanSettings({ target: 'append', ocr: true, pageSize: 'a4', source: 'feeder', ...settings });
  let steps: (string | ScanResult | Error)[] = [];
  const begin = async () => {
    steps = [...(runs.shift() ?? [])];
    return 'scan';
  };
  const elsewhere: PlatformFile[] = [];
  let count = 0;
  const played = playDocuments([scanningFeature], {
    scanPage: begin,
    scanFeeder: begin,
    scanWithSettings: begin,
    scanTwain: begin,
    stopScan() {},
    openElsewhere: async documents => void elsewhere.push(...documents.flat()),
    async nextScanned(): Promise<ScannedPage | ScanResult> {
      const step = steps.shift() ?? { status: 'ok' };
      if (step instanceof Error) throw step;
      if (typeof step !== 'string') return step;
      return { name: `Numérisation ${++count}.jpg`, bytes: new TextEncoder().encode(step) };
    },
  });
  const { app, idle } = played;
  return {
    ...played,
    elsewhere,
    async scan() {
      setStatus(app, '');
      app.command('scanQuick');
      await vi.waitFor(() => expect(played.said()).toMatch(/numérisée|Erreur|Annulé|scanner|chargeur/));
      await idle();
    },
    /** The text of each page, as it is saved. */
    pages: async () => textOf((await app.doc.build()).bytes),
  };
}

test('scans become a document, then come after the selected page, in one step with their words', async () => {
  const { app, ready, scan, said, state, pages, select } = play([['A', 'B'], ['C']]);
  await ready();
  await scan();
  expect([state().file?.name, state().dirty]).toEqual(['Numérisation.pdf', true]);
  expect(said()).toBe('2 page(s) numérisée(s), texte reconnu (PDF avec recherches).');

  select(0);
  recognize.mockImplementation(async () => reading('tourné', 180));
  await scan();
  expect(state().pages.map(({ rotation }) => rotation)).toEqual([0, 180, 0]);
  expect(await pages()).toEqual(['A mot1', 'C tourné', 'B mot2']);
  app.doc.undo();
  expect(await pages()).toEqual(['A mot1', 'B mot2']);
});

test.each<[string, (string | ScanResult | Error)[], RegExp]>([
  [
    'a jam',
    ['A', 'B', new Error('Bourrage papier')],
    /^La numérisation s’est .* : Bourrage papier — 2 .*recherches\)\.$/,
  ],
  ['a picture that is none', ['A', '', 'B'], /^« Numérisation 2\.jpg » : Image illisible — 2 /],
  ['a scanner that was unplugged', ['A', 'B', { status: 'nodevice' }], /^Aucun scanner détecté.* — 2 /],
  ['one side only', ['A', 'B', { status: 'ok', simplex: true }], /^2 .*recherches\) \(recto seul : .*\)\.$/],
])('%s keeps the good pages and is told', async (_case, steps, message) => {
  const { ready, scan, said, pages } = play([steps]);
  await ready();
  await scan();
  expect(said()).toMatch(message);
  expect(await pages()).toEqual(['A mot1', 'B mot2']);
});

test.each<[(string | ScanResult | Error)[], string]>([
  [[new Error('Bourrage papier')], 'Erreur (numérisation) : Bourrage papier'],
  [[{ status: 'empty' }], 'Le chargeur de documents est vide : posez les feuilles et recommencez.'],
])('without any page, %j is all that is said', async (steps, message) => {
  const { ready, scan, said, state } = play([steps]);
  await ready();
  await scan();
  expect([said(), state().pages]).toEqual([message, []]);
});

test('a page whose text can’t be read, or a cancel, loses no other', async () => {
  const { app, ready, scan, said, pages } = play(
    [
      ['A', 'B'],
      ['C', 'D'],
    ],
    { target: 'append' },
  );
  await ready();
  recognize.mockImplementation(async ({ pageIndex }) => {
    if (pageIndex === 0) throw new Error('mémoire');
    return reading('lu');
  });
  await scan();
  expect(said()).toBe('Texte de 1 page non reconnu : mémoire — 2 page(s) numérisée(s).');
  expect(await pages()).toEqual(['A', 'B lu']);

  recognize.mockImplementation(async ({ pageIndex }, _language, _turn, { signal } = {}) => {
    if (pageIndex === 0) return reading('lu');
    await vi.waitFor(() => expect(recognize).toHaveBeenCalledTimes(4));
    cancelActions(app);
    throw signal?.reason;
  });
  await scan();
  expect(said()).toBe('La reconnaissance du texte a été arrêtée. — 2 page(s) numérisée(s).');
  expect(await pages()).toEqual(['A', 'B lu', 'C lu', 'D']);
});

test('the glass gives a page at a time, for as long as the user wants', async () => {
  const glass = { retained: true, result: 'image' as const };
  const { ready, scan, said, pages } = play([['A'], ['B'], [{ status: 'nodevice' }]], glass);
  await ready();
  const scanned = scan();
  await answer('Page 1 numérisée. Numériser une autre page ?', 'Numériser une autre page');
  await answer('Page 2 numérisée', 'Terminer');
  await scanned;
  expect(said()).toBe('2 page(s) numérisée(s). « Reconnaître le texte » les rend cherchables.');
  expect(await pages()).toEqual(['A', 'B']);
});

const marks = (terms: string): ScanMarks => ({ kind: 'redact', terms, patterns: [], masks: '' });

test.each([
  ['rien ; mot2', / 1 occurrence\(s\) marquée\(s\) pour le caviardage/, [0, 1]],
  ['rien', / Numérisation : rien trouvé à marquer dans le texte reconnu\.$/, [0, 0]],
  [' ; ', /recherches\)\.$/, [0, 0]],
])('"%s" is marked in the new pages', async (terms, message, zones) => {
  const { ready, scan, said, state } = play([['A', 'B']], { marks: marks(terms) });
  await ready();
  await scan();
  expect(said()).toMatch(message);
  expect(state().pages.map(({ redactions }) => redactions.length)).toEqual(zones);
});

test('beside an open document, a new one goes to a tab of its own with its text', async () => {
  const { open, ready, scan, said, elsewhere, state } = play([['A']], { target: 'new', marks: marks('mot') });
  await ready();
  await open('/acte.pdf', handmade('X'));
  await scan();
  expect([state().file?.name, state().pages.length]).toEqual(['acte.pdf', 1]);
  expect(said()).toMatch(/ Rien n’y est marqué : le nouveau document est dans un autre onglet\.$/);
  const [{ name, bytes } = { name: '', bytes: new Uint8Array() }] = elsewhere;
  expect([name, textOf(bytes)]).toEqual(['Numérisation.pdf', ['A mot1']]);
});

const labelled = (words: string) => {
  const label = [...document.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(words));
  return label?.querySelector('input') as HTMLInputElement;
};

test('the dialog keeps its choices, and new scanners', async () => {
  localStorage.setItem('ostrel.numerisation', '{"ocr":false,"scannerSettings":{"dpi":250}}');
  localStorage.setItem(
    'ostrel.scanners',
    '[{"driver":"usb","label":"?"},{"driver":"twain","source":"T","label":"Hall"}]',
  );
  const { app } = playDocuments();
  const onScan = vi.fn();
  const devices = async () => ({ wia: ['W'], twain: ['T'] });
  draw(app, <ScanDialog hasDoc={false} devices={devices} onScan={onScan} onClose={() => {}} />);
  expect([labelled('Image seule'), labelled('Nouveau PDF')].map(({ checked }) => checked)).toEqual([true, true]);

  await answer('Destination', 'Assistant de configuration…');
  await vi.waitFor(() => flushSync(() => labelled('W').click()));
  flushSync(() => labelled('Chargeur de documents par défaut').click());
  await answer('Nom du scanner', 'Mémoriser ce scanner', ' ');
  const saved = { driver: 'wia', source: 'W', label: 'W', feeder: true };
  expect(loadScanners()).toEqual([{ driver: 'twain', source: 'T', label: 'Hall' }, saved]);

  flushSync(() => labelled('Retenus ici').click());
  expect([...document.querySelectorAll('option')].map(({ textContent }) => textContent)).toContain('250 ppp');
  flushSync(() => labelled('PDF avec recherches').click());
  await answer('Destination', 'Numériser…');
  expect(onScan).toHaveBeenCalledWith(expect.objectContaining({ target: 'new', source: 'feeder', scanner: saved }));
  const kept = loadScanSettings();
  expect([kept.target, scanResultOf(kept), kept.scannerSettings?.dpi]).toEqual(['append', 'searchable', 250]);
});

import { expect, test } from 'vitest';
import { DEFAULT_WATERMARK } from '../decorations/watermark';
import { ALL_PERMISSIONS } from '../pdf/encryption/permissions';
import { activeCommands } from './activeCommands';
import { describeSequence } from './describeSequence';
import { readSequences } from './readSequence';
import { type BatchSequence, DEFAULT_SEQUENCE, renameSequence, type SequenceSettings, saveSequence } from './sequence';
import { sequenceBatchOptions } from './sequenceBatchOptions';

const settings = (change: Partial<SequenceSettings> = {}): SequenceSettings => ({ ...DEFAULT_SEQUENCE, ...change });
const security = { userPassword: 'secret', ownerPassword: '', permissions: ALL_PERMISSIONS };
const choices = (change?: Partial<SequenceSettings>) => ({ settings: settings(change), security, signature: null });
const names = (list: readonly BatchSequence[]) => list.map(({ name }) => name);

test('a name stands once in the list, which is sorted', () => {
  const first = saveSequence([], '  Courrier \n numérisé ', choices(), new Date(0));
  const list = saveSequence(saveSequence(first, 'Zones', choices()), 'Éléments', choices());
  expect(names(list)).toEqual(['Courrier numérisé', 'Éléments', 'Zones']);
  expect([list[0]?.protect, JSON.stringify(list).includes('secret')]).toEqual([true, false]);

  const again = saveSequence(list, 'COURRIER NUMÉRISÉ', choices({ web: true }));
  expect(names(again)).toEqual(['COURRIER NUMÉRISÉ', 'Éléments', 'Zones']);
  expect(again[0]).toMatchObject({ id: first[0]?.id, settings: { web: true } });
  expect(again[0]?.saved).not.toBe(first[0]?.saved);

  const id = again[0]?.id as string;
  expect(names(renameSequence(again, id, 'zéro'))).toEqual(['Éléments', 'zéro', 'Zones']);
  expect(() => renameSequence(again, id, 'ZONES')).toThrow('Une séquence s’appelle déjà « ZONES ».');
  expect(() => saveSequence(list, ' ', choices())).toThrow('Donnez un nom à la séquence.');
  expect(names(saveSequence([], 'x'.repeat(70), choices()))).toEqual(['x'.repeat(60)]);
});

test('sequences of earlier versions are read; what they lack or have damaged is as in a new dialog', () => {
  const [old, ...others] = readSequences([
    {
      id: 'seq-a',
      name: 'Ancienne',
      settings: {
        ocr: 'fra',
        redact: { on: true, patterns: ['email', 'gone'], criteria: [{ field: 'title', op: 'equals', value: 'x' }] },
        insertPages: { name: 'garde.pdf', base64: 'JVBERg==', pageCount: 2, position: 'after', after: 3 },
        overlay: { name: 'lettre.pdf', base64: '' },
        watermark: { kind: 'image' },
        stamp: { preset: { id: 'vu', label: 'VU' }, position: 'xx', scale: 50 },
        output: 'odt',
        order: ['stamp', 'gone'],
        protect: true,
      },
    },
    { id: 'seq-b', name: 'Sans réglages' },
    null,
  ]);
  expect(others).toEqual([]);
  expect(old).toMatchObject({ protect: true, sign: false });
  expect(old?.settings).toMatchObject({
    ...DEFAULT_SEQUENCE,
    ocr: 'fra',
    redact: { on: true, patterns: ['email'], advanced: true },
    insertPages: { bytes: new Uint8Array([37, 80, 68, 70]), position: 'after', after: 3 },
    stamp: { position: 'tr', scale: 50, pages: 'first' },
    order: expect.arrayContaining(['stamp', 'ocr']),
  });
  expect(readSequences([old])).toEqual([old]);
});

const all = settings({
  ocr: 'fra',
  ocrAll: true,
  scanPrep: { straighten: false, orient: true, clean: false, removeBlank: false },
  redact: { ...DEFAULT_SEQUENCE.redact, on: true, patterns: [], terms: ' Dupont ;;\nMartin', masks: 'AA-99; ' },
  watermark: DEFAULT_WATERMARK,
  removeTags: true,
  web: true,
  pdfa: '2b',
  standard: 'X-4',
  pdfua: true,
  colorProfile: { kind: 'srgb' },
  combine: true,
  combineOther: true,
});
const own = { security, signature: {} };

test.each([
  ['pdf', { pdfa: '2b', standard: null, pdfua: true, colorProfile: null, removeTags: false }, 'ocr,redact,watermark'],
  ['pdfimage', { pdfa: '2b', pdfua: false, removeTags: true }, 'ocr,redact,watermark,removeTags'],
  [
    'mrc',
    { pdfa: null, standard: null, pdfua: false, colorProfile: { kind: 'srgb' }, combine: false },
    'ocr,redact,watermark,removeTags',
  ],
  ['docx', { ocr: 'fra', ocrAll: true, scanPrep: { orient: true }, combine: true }, ''],
  ['pdfcopy', {}, ''],
] as const)('what %s doesn’t allow is kept, and does nothing', (output, expected, commands) => {
  const options = sequenceBatchOptions({ ...all, output }, [], own);
  expect(options).toMatchObject(expected);
  expect([...activeCommands(options)].join()).toBe(commands);
  const isPdf = 'pdfa' in expected;
  expect([!!options.redact, !!options.security, !!options.web, !!options.signature]).toEqual([
    isPdf,
    isPdf,
    isPdf,
    false,
  ]);
});

test('the words of a redaction are taken apart, and one without any is none', () => {
  const { redact } = sequenceBatchOptions(all, []);
  expect(redact).toEqual({ terms: ['Dupont', 'Martin'], masks: ['AA-99'], patterns: [], text: '' });
  const empty = { ...all.redact, terms: ' ;', masks: '' };
  expect(sequenceBatchOptions({ ...all, redact: empty, ocr: null }, [])).toMatchObject({
    redact: null,
    scanPrep: null,
  });
});

test('a sequence tells what it does, and nothing that its format leaves out', () => {
  const sequence = { id: 'a', name: 'A', settings: all, protect: true, sign: false, saved: '' };
  expect(describeSequence(sequence)).toBe(
    'OCR, pages numérisées préparées, caviardage, filigrane, optimisé pour le Web, mot de passe (demandé), sortie PDF PDF/A-2b PDF/UA, réunis en un PDF',
  );
  const moved = settings({ output: 'docx', watermark: DEFAULT_WATERMARK, order: ['watermark', 'ocr'] });
  expect(describeSequence({ ...sequence, settings: moved })).toBe('sortie DOCX');
});

test.each([
  ['2b', true],
  ['2a', false],
] as const)('of a PDF/A-%s the tags may go: %s', (pdfa, mayGo) => {
  expect(activeCommands({ output: 'pdf', pdfa, removeTags: true }).has('removeTags')).toBe(mayGo);
});

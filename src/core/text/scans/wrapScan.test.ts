import { expect, test } from 'vitest';
import type { ScanInfo } from './scanInfo';
import { linesBelow, wrapScan } from './wrapScan';

/** Each letter is 6 points wide, and the longest line tells how wide the column is. */
const wrapped = (original: string, text: string, place?: { caret?: number; mostLines?: number }) =>
  wrapScan(
    {
      id: 'scan:0:0',
      runs: [],
      original,
      text,
      offset: [0, 0],
      scan: {
        lines: original.split('\n').map((line, rank) => ({ x: 0, y: -12 * rank, width: 6 * line.length })),
        align: 'left',
        size: 12,
      } as unknown as ScanInfo,
    },
    line => 5 * line.length,
    place,
  );

const CERTIFICATE = 'délivré à la famille de Théo pour\nservir et valoir ce que de droit.';

test.each<[string, string, string, string]>([
  [
    'a longer name moves the words after it to the next line, and that one its own',
    CERTIFICATE,
    CERTIFICATE.replace('Théo', 'Marie-Charlotte'),
    'délivré à la famille de\nMarie-Charlotte pour servir et\nvaloir ce que de droit.',
  ],
  [
    'all of it typed anew',
    CERTIFICATE,
    'délivré à la famille de Théo pour servir et',
    'délivré à la famille de Théo pour\nservir et',
  ],
  ['a line that still fits', CERTIFICATE, CERTIFICATE.replace('Théo', 'Léo'), CERTIFICATE.replace('Théo', 'Léo')],
  [
    'a long line that goes on with a name is no address',
    'Théo est domicilié chez ses parents, M. et Mme Le Goff, 3, rue du\nPort, 29270 Carhaix.',
    'Marie-Charlotte est domiciliée chez sa mère, Mme Le Goff, 3, rue du Port, 29270 Carhaix.',
    'Marie-Charlotte est domiciliée chez sa mère, Mme Le Goff, 3, rue du\nPort, 29270 Carhaix.',
  ],
  [
    'an address keeps its lines',
    'Collège Duras\n14, rue des Écoles\nTél. 02 40 55 12 88',
    'Collège Marguerite-Duras de Saint-Nazaire\n14, rue des Écoles\nTél. 02 40 55 12 88',
    'Collège Marguerite-Duras de Saint-Nazaire\n14, rue des Écoles\nTél. 02 40 55 12 88',
  ],
])('on a scan: %s', (_, original, text, expected) => {
  expect(wrapped(original, text).text).toBe(expected);
});

test('half a word that moves joins the other one, and the caret stays with its letter', () => {
  const original =
    'La mairie est ouverte au public de la com-\nmune du lundi au vendredi, et le samedi\npour les mariages.';
  const text = original.replace('ouverte', 'ouverte chaque jour').replace('samedi', 'samedi matin');
  const { text: found, caret } = wrapped(original, text, { caret: text.indexOf(' matin') });
  expect(found).toBe(
    'La mairie est ouverte chaque jour au public\nde la commune du lundi au vendredi, et le\nsamedi matin pour les mariages.',
  );
  expect(found.slice(caret)).toMatch(/^ matin/);
});

test('a hyphen that is typed at the end of a line takes no word of the next one', () => {
  const text = CERTIFICATE.replace('Théo pour', 'Théo Roy et pour Marie-');
  const { text: found, caret } = wrapped(CERTIFICATE, text, { caret: text.indexOf('-') + 1 });
  expect(found.replaceAll('\n', ' ')).toBe(text.replaceAll('\n', ' '));
  expect(found.slice(0, caret)).toMatch(/Marie-$/);
});

test('where another paragraph stands right below, lines become longer and none is added', () => {
  const lines = (...heights: number[]) =>
    ({ lineSpacing: 12, lines: heights.map(y => ({ x: 0, y, width: 100 })) }) as unknown as ScanInfo;
  const own = lines(100, 88);
  expect([lines(72, 60), lines(62), lines(88)].map(other => linesBelow(own, [other]))).toEqual([0, 1, Infinity]);
  const longer = CERTIFICATE.replace('Théo', 'Marie-Charlotte');
  expect(wrapped(CERTIFICATE, longer, { mostLines: 2 }).text).toBe(
    'délivré à la famille de Marie-Charlotte\npour servir et valoir ce que de droit.',
  );
});

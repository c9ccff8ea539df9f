import { expect, test } from 'vitest';
import type { ScanInfo } from './scanInfo';
import { wrapScan } from './wrapScan';

/** Each letter is 6 points wide, and the longest line tells how wide the column is. */
const wrapped = (original: string, text: string) =>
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
      } as unknown as ScanInfo,
    },
    line => 5 * line.length,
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
    'an address keeps its lines',
    'Collège Duras\n14, rue des Écoles\nTél. 02 40 55 12 88',
    'Collège Marguerite-Duras de Saint-Nazaire\n14, rue des Écoles\nTél. 02 40 55 12 88',
    'Collège Marguerite-Duras de Saint-Nazaire\n14, rue des Écoles\nTél. 02 40 55 12 88',
  ],
])('on a scan: %s', (_, original, text, expected) => {
  expect(wrapped(original, text)).toBe(expected);
});

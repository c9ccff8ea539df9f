/*
 * Runs `prepareScanned` inside an action on small handmade documents, one letter a page, and
 * checks which pages a conversion gets for each choice, or the sentence that refuses it.
 * Recognition is mocked, while the search for scans reads the real page content.
 */
import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import type { recognizePageDetailed } from '../../pdf/ocr/recognize';
import { documentState } from '../document/document';
import { prepareScanned, type ScannedChoice } from './prepareScanned';

// There are no workers here.
vi.mock('../../pdf/ocr/recognize', () => ({
  recognizePageDetailed: (async ({ pageIndex }) => {
    // Only "ATB" with "ocr" gets here: B fails and counts as the one unread, yet stays among the
    // pages.
    if (pageIndex === 2) throw new Error('illisible');
    const words = [{ text: 'lu', rect: [10, 20, 60, 32] as const }];
    return { words, orientation: 0, skew: 0, confidence: 90, language: 'fra' };
  }) satisfies typeof recognizePageDetailed,
}));

const TEXT = 'Une page qui a du texte';
const text = `<<>> stream BT /F 10 Tf 20 150 Td (${TEXT}) Tj ET`;

/**
 * The number alone does not make it a page with text: "skip" still drops it.
 */
const scan = '<<>> stream BT /F 20 Tf 20 150 Td (7) Tj ET BI /W 1 /H 1 /BPC 8 /CS /G ID x EI';

/** Each letter is a page: T has text, E is a title alone, the others are pictures with a number. */
test.each<[string, ScannedChoice, string | number[], number?]>([
  ['AT', 'image', [0, 1]],
  ['AT', 'skip', [1]],
  ['AE', 'skip', [1]],
  ['AB', 'skip', 'Rien à convertir'],
  ['AB', 'stop', 'Conversion arrêtée'],
  ['TA', 'stop', [0, 1]],
  ['ABCT', 'stop', 'Conversion arrêtée'],
  ['ATB', 'ocr', [0, 1, 2], 1],
])('of the pages %s, the choice "%s" leaves %j', async (letters, choice, expected, unread = 0) => {
  const { app, open } = playDocuments();
  await open(
    '/scan.pdf',
    handmade(letters.split('').join(' '), { Ttext: text, Atext: scan, Btext: scan, Ctext: scan }),
  );
  const { pages } = app.get(documentState);
  let prepared: Awaited<ReturnType<typeof prepareScanned>> = '';
  await app.run('conversion', async app => {
    prepared = await prepareScanned(app, pages, choice);
  });
  // TypeScript does not follow the assignment in the callback and would still take `prepared` for
  // a string, so the cast restores the union.
  const result = prepared as Awaited<ReturnType<typeof prepareScanned>>;
  if (typeof result === 'string') expect(result).toContain(expected);
  else {
    expect([result.pages.map(({ pageIndex }) => pageIndex), result.unread]).toEqual([expected, unread]);
    // Positions of the pages that gained words: in "ATB" only A, at 0.
    const read = result.pages.flatMap(({ ocrWords }, at) => (ocrWords.length ? at : []));
    expect(read).toEqual(choice === 'ocr' ? [0] : []);
  }
  // The same list, not an equal one: the readings go into a copy.
  expect(app.get(documentState).pages).toBe(pages);
});

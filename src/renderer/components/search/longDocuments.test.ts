/*
 * Checks that searching long or heavy documents costs no needless reading. The tests open handmade
 * files, one word to a page, and record the questions put to the worker that reads texts, or spy
 * on the engine's getPage. They then compare these records with the results of a search. The watch
 * has to be set before the file is opened, so that early questions are recorded too.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { watchQuestions } from '../../../../test/workersInNode';
import { packedLines } from '../../../core/search/packedItems';
import type { EngineDocument } from '../../pdf/opening/engine';
import type { DocumentSource } from '../../pdf/opening/source';
import { readText } from '../../pdf/reading/fileTexts/readTexts';
import { documentState, sourceLookup } from '../../state/document/document';
import { NO_CHOICES, searchState } from '../../state/search/search';
import { searchFeature } from './feature';
import { readAhead, runSearch } from './runSearch';

test('a long document is read once: later searches find the same pages in its kept texts', async () => {
  const { app, open } = playDocuments();
  const asked = watchQuestions('fileTexts', 'read');
  const read = () => asked.flat(2);
  // Every tenth page says devis: indexes 0, 10 and so on to 120, which makes 13 of 130.
  const names = Array.from({ length: 130 }, (_, index) => (index % 10 ? `mot${index}` : `devis${index}`));
  await open('/long.pdf', handmade(names.join(' ')));
  const search = async (query: string) => {
    await runSearch(app, { query, choices: NO_CHOICES });
    return app.get(searchState).results.map(({ pageNumber }) => pageNumber - 1);
  };
  const expected = Array.from({ length: 13 }, (_, index) => index * 10);
  // Before one has typed what to search for.
  onTestFinished(readAhead(app));
  // Waits until reading ahead has asked for more than 100 of the 130 pages, so that the count
  // taken next stands for a real first reading.
  await vi.waitFor(() => expect(read().length).toBeGreaterThan(100));
  const readFirst = read().length;
  expect(await search('devis')).toEqual(expected);
  expect(await search('DEVIS')).toEqual(expected);
  // Two searches later the count is unchanged: both were answered from the kept texts.
  expect(read()).toHaveLength(readFirst);
});

/**
 * The picture claims a single pixel, but its stream has 17 × 2^20 characters, about 17.8 million,
 * which makes the file large.
 */
const SCAN = `<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream ${'x'.repeat(17 * 2 ** 20)}`;

test('a file of large pictures is searched without a copy of it, and the engine asks for none of them', async () => {
  const { app, open } = playDocuments();
  const asked = watchQuestions('fileTexts', 'read');
  await open('/scans.pdf', handmade('devis '.repeat(30).trim(), { scan: SCAN }));
  const [{ sourceId = '' } = {}] = app.get(documentState).pages;
  // Set after opening and before the search, so that only calls made by the search are counted.
  // The spy still lets calls through.
  const getPage = vi.spyOn(app.get(sourceLookup)(sourceId)?.pdf as EngineDocument, 'getPage');
  await runSearch(app, { query: 'devis', choices: NO_CHOICES });
  expect(app.get(searchState).results).toHaveLength(30);
  expect(getPage).not.toHaveBeenCalled();
  expect(asked).toEqual([]);
});

test('the texts of such a file are there before anybody searches', async () => {
  const { app, open } = playDocuments();
  // Started before the file is opened, since the test is about what the feature does by itself
  // when a document comes.
  onTestFinished(searchFeature.start?.(app) ?? (() => {}));
  await open('/scans.pdf', handmade('devis contrat', { scan: SCAN }));
  const { pdf } = app.get(documentState).sources[0] as DocumentSource;
  // The text may not be there yet, so the check is repeated until it holds. Index 1 is the second
  // page, contrat.
  await vi.waitFor(async () => {
    const read = await readText(pdf, 1);
    expect(read && packedLines(read)).toBe('contrat');
  });
});

/*
 * Plays whole searches on small handmade PDFs and checks what ends up in `searchState`. `play`
 * opens a document and hands out `search`, which runs the real `runSearch`, and `found`, which
 * writes the results as short lines. With the default text each word stands on a page of its own,
 * so "devis" is page 2. The later tests also change the document, the view or the running search
 * in between, and check what the results become.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade, outline } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import type { AddedText } from '../../../core/addedObjects/addedObject';
import { removeAnnotation } from '../../../core/opening/pageEdits';
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import { documentState } from '../../state/document/document';
import { NO_CHOICES, rememberSearch, type SearchChoices, searchState } from '../../state/search/search';
import { viewPosition } from '../../state/viewer/viewer';
import { until } from '../../window/slices';
import { followDocument, runSearch, stepResult, stopSearch } from './runSearch';

async function play(pages = 'commun devis commune', objects?: Record<string, string>) {
  const played = playDocuments();
  await played.open('/a.pdf', handmade(pages, objects));
  const state = () => played.app.get(searchState);
  // One line per result, in the order of the state: page number, text before the match, match. The
  // ">" marks the active result by identity, so an active result that is no longer in the list
  // gives no mark at all.
  const found = () =>
    state().results.map(result => {
      const { pageNumber, excerpt } = result;
      return `${result === state().active ? '>' : ''}${pageNumber} ${excerpt.before}${excerpt.match}`;
    });
  const search = (query: string, choices?: Partial<SearchChoices>) =>
    runSearch(played.app, { query, choices: { ...NO_CHOICES, ...choices } });
  return { ...played, state, found, search };
}

// Case is ignored and a match may lie inside a word: "COMMUN" is also found in "commune", of which
// only "commun" is the match. In the fuzzy row page 1 is read first but only resembles the query,
// so the choice of the active result waits and falls on the exact one of page 3.
test.each<[string, Partial<SearchChoices>, string[]]>([
  ['COMMUN', {}, ['>1 commun', '3 commun']],
  ['devis ; commune', { multiple: true }, ['>2 devis', '3 commune']],
  ['commune', { fuzzy: true, exactOnTop: true }, ['>3 commune', '1 commun']],
  ['commun SAUF commune', { operators: true, inBookmarks: true }, ['>0 Signet : commun', '1 commun']],
  ['devis', { comments: true, inBookmarks: true }, ['>1 Commentaire de Anne : devis', '2 Signet : devis', '2 devis']],
])('%s with %j', async (query, choices, expected) => {
  // The second bookmark has no destination. It therefore gets page number 0 and comes before the
  // results of page 1.
  const { search, found } = await play(undefined, {
    catalog: '/Outlines @outlines',
    commun: '/Annots[<</Subtype/Text/Rect[0 0 9 9]/T(Anne)/Contents(devis)>>]',
    ...outline(['/Title(devis)/Dest[@devis/Fit]', '/Title(commun)']),
  });
  await search(query, choices);
  expect(found()).toEqual(expected);
});

test('a search that finds nothing names the scans on which it could not read', async () => {
  const { search, state } = await play('devis scan', {
    resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
    image: '<</Type/XObject/Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
    scantext: '<<>> stream q 200 0 0 200 0 0 cm /I Do Q BT /F 8 Tf 5 5 Td (p. 2) Tj ET',
  });
  await search('commune');
  // Page 2 does have letters of its own, "p. 2", but beside an image drawn 200 by 200. Those few
  // letters must not make it count as read.
  expect(state()).toMatchObject({ results: [], unread: [2] });
});

test('Arabic that a browser has printed, letter by letter from the left, is found as it is written', async () => {
  // The codes a to d are drawn from left to right and stand for the letters of the word from its
  // last to its first. Each is in a marked span of its own, so the search has to join them and
  // turn their order round.
  const { search, found } = await play('page', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode @letters>>',
    letters:
      '<<>> stream begincodespacerange <00> <ff> endcodespacerange beginbfrange <61> <64> [<0645> <0627> <0644> <0633>] endbfrange',
    pagetext: `<<>> stream BT /F 12 Tf 20 180 Td ${Array.from('abcd', code => `/Span<<>>BDC (${code}) Tj EMC`).join(' ')} ET`,
  });
  await search('سلام');
  expect(found()).toEqual(['>1 سلام']);
});

test('comments are found as they are now, with their answers', async () => {
  const { app, search, found } = await play('commun', {
    commun: '/Annots[@note @answer @sound]',
    note: '<</Subtype/Text/Rect[0 0 9 9]/T(Anne)/Contents(devis)>>',
    answer: '<</Subtype/Text/Rect[0 0 9 9]/IRT @note/T(Paul)/Contents(devis)>>',
    sound: '<</Subtype/Sound/Rect[0 0 9 9]/Contents(devis)>>',
  });
  // Keeps only the author of each result, sorted, so that the order in which comments are found
  // doesn't matter.
  const said = async () => {
    await search('devis', { comments: true });
    return found()
      .map(text => text.replace(/.*de (\w+) .*/, '$1'))
      .sort();
  };
  // The sound comment names no author and is listed under "auteur".
  const all = ['Anne', 'Paul', 'auteur'];
  expect(await said()).toEqual(all);
  // The first search may come before the document has its comments, the second surely comes after.
  // Both must give the same answer.
  await until(app, documentState, ({ commentsRead }) => commentsRead);
  expect(await said()).toEqual(all);
  const [page] = app.get(documentState).pages;
  // Anne's note is the first annotation. Paul's is a reply to it and must go with it, which leaves
  // only the sound.
  app.doc.update(pages => removeAnnotation(pages, page?.id ?? '', page?.annotations[0]?.id ?? ''));
  expect(await said()).toEqual(['auteur']);
});

test('the results go round, and follow a change of the document from the same place', async () => {
  const { app, search, found } = await play();
  onTestFinished(followDocument(app));
  await search('commun');
  // From the first of two results a step back gives index -1, which `at` takes as the last.
  stepResult(app, -1);
  expect(found()).toEqual(['1 commun', '>3 commun']);
  // Without page 2 the third page becomes the second. Its id stays, and by this id and the matched
  // text the active result is found again.
  app.doc.update(pages => pages.filter((_, index) => index !== 1));
  // The new search starts by a timer after the change and gives no promise to await here.
  await vi.waitFor(() => expect(found()).toEqual(['1 commun', '>2 commun']));
});

// The position counts from 0, so 2 is the third page. Only the reading begins there: the results
// are still listed by page number.
test.each([
  ['on the page in view or after it', 'commun', ['1 commun', '>3 commun']],
  ['at the beginning where nothing follows', 'devis', ['>2 devis']],
])('the first result shown lies %s', async (_, query, expected) => {
  const { app, search, found } = await play();
  app.set(viewPosition, { current: 2 });
  await search(query);
  expect(found()).toEqual(expected);
});

test('the first result is there before the end, a stop keeps it, and a new search leaves nothing of the old', async () => {
  const { app, search, found, state } = await play(Array.from({ length: 60 }, (_, index) => `mot${index}`).join(' '));
  // `stopSearch` sets `running` to null, so this condition is false when its own change calls the
  // subscriber again.
  const stop = app.subscribe(() => state().active && state().running && stopSearch(app));
  await search('mot');
  // Must come before the next searches, which it would stop at their first result too.
  stop();
  expect([found(), state().done]).toEqual([['>1 mot'], 1]);
  // The second call aborts the first while that still waits for its import, so the first never
  // adds a result.
  await Promise.all([search('mot'), search('mot59')]);
  expect([found(), state().running]).toEqual([['>60 mot59'], null]);
});

test('the history has each of the last fifteen texts once', async () => {
  await play();
  // These are sixteen letters, so "a" drops out. Then " c " is trimmed and moves to the front
  // instead of being listed twice, and the blank text changes nothing.
  for (const text of 'abcdefghijklmnop') rememberSearch(text);
  expect([rememberSearch(' c '), rememberSearch(' ')].map(history => history.join(''))).toEqual(
    Array(2).fill('cponmlkjihgfedb'),
  );
});

test('added texts are found where they are now, and not where the file still has them', async () => {
  const { app, search, state } = await play('page');
  const text: AddedText = {
    id: 'a',
    kind: 'text',
    text: 'un devis',
    style: DEFAULT_TEXT_STYLE,
    rect: [10, 20, 110, 40],
    rotation: 0,
  };
  // Replaces the added texts of every page. Called with nothing, it removes them all.
  const put = (...objects: AddedText[]) => app.doc.update(pages => pages.map(page => ({ ...page, objects })));
  const places = async () => {
    await search('devis');
    return state().results.map(({ rects }) => rects[0]?.map(Math.round));
  };

  put(text);
  const [first] = await places();
  // From here on the text is in the bytes of the file and among the objects of the page, and must
  // be found once, not twice.
  await app.doc.open([{ name: 'b.pdf', bytes: (await app.doc.build()).bytes }]);
  await until(app, documentState, ({ commentsRead }) => commentsRead);
  const inFile = await places();
  expect(inFile).toEqual([first]);

  put({ ...text, rect: [10, 120, 110, 140] });
  // Only the odd places of a rectangle are vertical, so only they move by 100.
  expect(await places()).toEqual([first?.map((place, axis) => place + (axis % 2) * 100)]);
  put({ ...text, rect: [200, 20, 220, 120], rotation: 90 });
  expect(await places()).toEqual([expect.any(Array)]);
  put();
  // The bytes still hold the text, but its object is gone.
  expect(await places()).toEqual([]);
});

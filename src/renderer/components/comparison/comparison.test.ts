/*
 * Plays comparisons of small documents built in the tests, with the real comparison behind them.
 * The tests write to the shared state as the panel would, wait until nothing is running any more
 * and then look at the outcome, the marks and the reports. followDocument has to be active for
 * this, because it is what starts a comparison when the reference, the options or the document
 * change.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { addRedactions } from '../../../core/redaction/zones';
import { comparison, differenceMarks } from '../../state/comparison/comparison';
import { documentState } from '../../state/document/document';
import { panelState } from '../../state/frame/panels';
import { mainViewer, type ViewerHandle } from '../../state/viewer/viewer';
import { goToDifference, stepDifference } from './goToDifference';
import { saveMergedReport } from './mergedReport';
import { followDocument, stopComparison } from './runComparison';
import { saveTextReport } from './saveTextReport';

/**
 * One page for each name. The name stands in the text of its page, so that pages can be told apart
 * although the changed word is the same on all four.
 */
const NAMES = ['A', 'B', 'C', 'D'];
/** Each page has one word of its own kind, among others. */
const version = (word: string) =>
  handmade(
    NAMES.join(' '),
    Object.fromEntries(
      NAMES.map(name => [
        `${name}text`,
        `<<>> stream BT /F 9 Tf 20 150 Td (Article ${name} : le prestataire remet ${word} rapports ${name}) Tj ET`,
      ]),
    ),
  );

/**
 * Opens the version with 'deux' and compares it with 'trois', which gives one changed word on each
 * of the four pages.
 */
async function play() {
  const played = playDocuments();
  const { app } = played;
  await played.open('/a.pdf', version('deux'));
  app.set(panelState, { open: 'compare' });
  // followDocument returns the function that ends it, so that it doesn't go on into the next test.
  onTestFinished(followDocument(app));
  // Setting the reference makes running true at once; waiting for it to become false would
  // otherwise end before the comparison began.
  const compareWith = (bytes: Uint8Array) => {
    app.set(comparison, { reference: { name: 'b.pdf', bytes } });
    return vi.waitUntil(() => !app.get(comparison).running);
  };
  // Short texts such as '>changed 2': the kind and the page index in the older version, with '>'
  // before the active one.
  const listed = () => {
    const { outcome, active } = app.get(comparison);
    return outcome?.differences.map(
      ({ kind, older }, rank) => `${rank === active ? '>' : ''}${kind} ${older[0]?.page}`,
    );
  };
  await compareWith(version('trois'));
  return { ...played, compareWith, listed };
}

// Each case has the index of the page taken out of the document, the list expected after it and
// the entry expected to be active one step later.
test.each([
  ['the active difference stays so', 0, ['removed 0', 'changed 1', '>changed 2', 'changed 3'], '>changed 3'],
  [
    'without it one goes on where it was, though all have the same words',
    2,
    ['changed 0', 'changed 1', 'removed 2', 'changed 3'],
    '>removed 2',
  ],
])('after a change of the document %s', async (_, removed, after, next) => {
  const { app, listed } = await play();
  expect(listed()).toEqual(['changed 0', 'changed 1', 'changed 2', 'changed 3']);
  // No difference is active at first, so three steps lead to rank 2.
  for (let step = 0; step < 3; step++) stepDifference(app, 1);
  expect(listed()?.[2]).toBe('>changed 2');

  // Kept to check by identity that the old list stays on show while the new comparison is running.
  const { outcome } = app.get(comparison);
  app.doc.update(pages => pages.filter((_, index) => index !== removed));
  expect([app.get(comparison).outcome, app.get(comparison).running]).toEqual([outcome, true]);
  await vi.waitUntil(() => !app.get(comparison).running);
  expect(listed()).toEqual(after);
  // In the first case the active difference was found again, and the step leads from page 2 to 3.
  // In the second it went with its page, so the step leads to what now stands in its place.
  stepDifference(app, 1);
  expect(listed()).toContain(next);
});

// Going to the same rank again moves on by one place; another rank in between starts the count
// anew.
test('who goes to a difference again is led through its pages, and the next one begins with its first', async () => {
  const { app } = await play();
  const showPage = vi.fn();
  // One mock takes both calls, since just the page, their first argument, matters here.
  app.set(mainViewer, { handle: { showPage, scrollToRect: showPage } as unknown as ViewerHandle });
  const { outcome } = app.get(comparison);
  const [first, ...others] = outcome?.differences ?? [];
  const places = outcome?.differences.flatMap(({ newer }) => newer);
  // Gives the first difference the places of all four, on pages 0 to 3. The ranks 0, 0, 0 then
  // show pages 0, 1 and 2, rank 2 shows its page 2, and rank 0 begins with page 0 again.
  app.set(comparison, { outcome: { ...outcome, differences: [{ ...first, newer: places }, ...others] } as never });
  for (const rank of [0, 0, 0, 2, 0]) goToDifference(app, rank);
  expect(showPage.mock.calls.map(([page]) => page)).toEqual([0, 1, 2, 2, 0]);
});

// Marks are kept by page id and not by index. After the reversal the former last page is first and
// brings rank 3 with it, without waiting for a new comparison.
test('the marks stay with their pages while these are moved', async () => {
  const { app, reverse } = await play();
  const marksOf = (index: number) =>
    app
      .get(differenceMarks)
      .get(app.get(documentState).pages[index]?.id ?? '')
      ?.map(({ rank }) => rank);
  expect(marksOf(0)).toEqual([0]);
  reverse();
  expect(marksOf(0)).toEqual([3]);
  // With another panel open the differences are no longer marked in the pages.
  app.set(panelState, { open: 'pages' });
  expect(marksOf(0)).toBeUndefined();
});

// A failure must clear the old outcome, which would otherwise seem to belong to the new file, and
// must not keep the next comparison from running. Two equal versions then give an empty list, not
// null.
test('a file that can not be compared is told, and another one is compared all the same', async () => {
  const { app, compareWith, listed } = await play();
  await compareWith(new TextEncoder().encode('lettre'));
  expect(app.get(comparison)).toMatchObject({
    outcome: null,
    note: "Comparaison impossible : ce fichier n'est pas un PDF valide",
  });
  await compareWith(version('deux'));
  expect([listed(), app.get(comparison).note]).toEqual([[], '']);
});

// The reference belongs to the document it was chosen for, so opening another one drops it with
// its outcome.
test('another document is not compared with the versions of the one before', async () => {
  const { app, open } = await play();
  await open('/autre.pdf', version('dix'));
  expect(app.get(comparison)).toMatchObject({ reference: null, outcome: null, running: false });
});

// Stopping during the comparison that the reversal started leaves the four differences found
// before; clearing stopped is enough to start it again.
test('who stops it keeps the list until he goes on', async () => {
  const { app, listed, reverse } = await play();
  reverse();
  stopComparison(app);
  expect([app.get(comparison).running, listed()?.length]).toEqual([false, 4]);
  app.set(comparison, { stopped: false });
  expect(app.get(comparison).running).toBe(true);
});

// Runs in both directions, because the marked words belong to the open document and this may be
// either the old or the new version.
test.each([false, true])(
  'no report tells what is marked for redaction; the open version is the older one: %s',
  async openIsOld => {
    const reports: Uint8Array[] = [];
    // Catches the documents that a report would open in a new tab, so that their bytes can be
    // read.
    const { app, open, files, picks, said, idle } = playDocuments([], {
      openElsewhere: async documents => void reports.push(...documents.flat().map(({ bytes }) => bytes)),
    });
    // Three lines at y = 150, 130 and 110. The last is empty unless given, so the reference has a
    // line more than the open document.
    const letter = (greeting: string, end = '') =>
      handmade('A', {
        Atext: `<<>> stream BT /F 9 Tf 20 150 Td (${greeting}) Tj 0 -20 Td (Dupont est parti) Tj 0 -20 Td (${end}) Tj ET`,
      });
    await open('/a.pdf', letter('Bonjour'));
    // Covers 'Dupont' in the second line, which begins at x = 20, y = 130. The reference also has
    // the name in its third line, where no zone lies; a report that looked only at the zones would
    // tell it there.
    app.doc.update(pages => addRedactions(pages, pages[0]?.id ?? '', [[18, 125, 51, 142]]));
    app.set(panelState, { open: 'compare' });
    onTestFinished(followDocument(app));
    app.set(comparison, {
      options: { openIsOld },
      reference: { name: 'b.pdf', bytes: letter('Bonsoir', 'Merci Dupont') },
    });
    // Waits for an outcome too, as not running alone would also be true if none had been made.
    await vi.waitUntil(() => app.get(comparison).outcome && !app.get(comparison).running);

    // The answer to the save dialog, which has to be ready before the report asks for it.
    picks.push('/r.txt');
    await saveTextReport(app);
    expect(said()).toContain('Rapport enregistré : /r.txt');
    // The difference with 'Merci Dupont' is left out, and the message says so; 'Bonsoir' shows
    // that the other one is still reported.
    expect(said()).toContain('1 différence n’en fait pas partie');
    const text = new TextDecoder().decode(files.get('/r.txt'));
    expect([text.includes('Bonsoir'), text.includes('Dupont')]).toEqual([true, false]);
    await saveMergedReport(app);
    await idle();
    // Searches everything the readers find in the merged document, and not only the comments added
    // to it.
    const merged = pdfReaders(reports[0] as Uint8Array).everything();
    expect([merged.includes('Bonsoir'), merged.includes('Dupont')]).toEqual([true, false]);
  },
);

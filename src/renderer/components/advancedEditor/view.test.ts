/*
 * Plays the editor on small handmade documents and checks two things: where inserted boxes and
 * undo steps lead the view, and whether printed page numbers are recognised. The viewer is
 * replaced by a handle that only records calls, so a test sets by hand which page is in view.
 */
import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { additions } from '../../state/advancedEditor/editorUi';
import { editorView } from '../../state/advancedEditor/editorView';
import type { ViewerHandle } from '../../state/viewer/viewer';
import { advancedEditorFeature } from './feature';
import { openEditor } from './openEditor';
import { hasPrintedNumbers } from './pages/hasPrintedNumbers';
import { runTool } from './tools';

/**
 * `went` stands behind both scroll methods, so a test sees that the view was moved, and to which
 * page, whichever method was used.
 */
async function play(pdf: Uint8Array) {
  const played = playDocuments([advancedEditorFeature], { listFonts: async () => [] });
  await played.open('/a.pdf', pdf);
  const { app, state } = played;
  openEditor(app);
  const went = vi.fn();
  /** The view shows this page, and some of the next one. */
  function look(index: number) {
    // The page in view has the whole area, the next one only a fifth of it.
    const others = [{ index: index + 1, area: [0, 0, 1, 0.2] as const }];
    const handle = { scrollToRect: went, scrollToPage: went } as unknown as ViewerHandle;
    app.set(editorView, { handle, area: { index, area: [0, 0, 1, 1], others } });
  }
  // Page indexes in the order of the boxes; a box whose page is gone would give -1.
  const pagesOfBoxes = () =>
    app.get(additions).boxes.map(({ page }) => state().pages.findIndex(({ id }) => id === page));
  return { app, went, look, pagesOfBoxes };
}

test('what is inserted comes onto the page in view, and a step back goes to what it changes', async () => {
  const { app, went, look, pagesOfBoxes } = await play(handmade('A B C D'));
  look(0);
  runTool(app, 'textBox');
  look(2);
  runTool(app, 'textBox');
  expect(pagesOfBoxes()).toEqual([0, 2]);
  // Forgets earlier scrolling, so that the last check counts only what the undo steps cause.
  went.mockClear();
  runTool(app, 'undo');
  await vi.waitFor(() => expect(pagesOfBoxes()).toEqual([0]));
  runTool(app, 'undo');
  // The first step back changes page 2, which is in view, and scrolls nowhere. The second changes
  // page 0, hence exactly one call.
  await vi.waitFor(() => expect(went.mock.calls.map(([index]) => index)).toEqual([0]));
});

test.each([
  ['at their foot', ['Page 1 sur 2', 'Page 2 sur 2'], true],
  ['nowhere: the same figure stands on each', ['Loi 1901', 'Loi 1901'], false],
])('pages have their numbers %s', async (_, feet, expected) => {
  // The index picks the key: the first foot goes to `Atext`, the second to `Btext`.
  const texts = feet.map((foot, at) => [`${'AB'[at]}text`, `<<>> stream BT /F 8 Tf 120 10 Td (${foot}) Tj ET`]);
  const { app } = await play(handmade('A B', Object.fromEntries(texts)));
  expect(await hasPrintedNumbers(app)).toBe(expected);
});

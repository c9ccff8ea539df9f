import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { Rect } from '../../../core/geometry/geometry';
import { addRedactions } from '../../../core/redaction/zones';
import { pageTextBlocks } from '../../pdf/editing/pageEditing';
import { sourceLookup } from '../../state/document/document';
import { marksSettled } from '../../state/redaction/markedWords';
import { finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { save } from '../files/saving/save';
import { textEditingFeature } from '../textEditing/feature';
import { openParagraph } from '../textEditing/openParagraph';
import { typeLetters } from '../textEditing/typeParagraph';
import { applyRedactions } from './applyRedactions';
import { redactionFeature } from './feature';

/** « Dupont », the last word of its line. */
const ON_NAME: Rect = [82, 135, 125, 152];

async function play() {
  const played = playDocuments([textEditingFeature, redactionFeature], { listFonts: async () => [] });
  await played.open(
    '/a.pdf',
    handmade('A', {
      font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
      resources: '<</Font<</F @font>>>>',
      Atext: '<<>> stream BT /F 12 Tf 20 140 Td (Le dossier Dupont) Tj 0 -80 Td (Autre texte) Tj ET',
    }),
  );
  const { app, state } = played;
  const [page] = state().pages;
  const source = page && app.get(sourceLookup)(page.sourceId);
  if (!page || !source) throw new Error('no page');
  const [block, other] = await pageTextBlocks(source, 0);
  if (!block || !other) throw new Error('no text');
  app.doc.update(pages => addRedactions(pages, page.id, [ON_NAME]));
  return {
    ...played,
    type(at: number, added: string) {
      openParagraph(app, page.id, block);
      typeLetters(app, [at, at], added);
    },
    /** The marked name goes from the end of its line to that of the other text. */
    cutAndPaste() {
      openParagraph(app, page.id, block);
      typeLetters(app, [10, 17], '');
      openParagraph(app, page.id, other);
      typeLetters(app, [11, 11], ' de Dupont.');
      finishTyping(app);
    },
    zones: () => state().pages[0]?.redactions.length,
    words: (file: Uint8Array) => pdfReaders(file).everything(),
  };
}

test('a word that is typed out of its mark stays marked, by the same step of undo', async () => {
  const { app, type, zones, said, state } = await play();
  type(17, ' et fils');
  finishTyping(app);
  await marksSettled(app);
  expect(zones()).toBe(1);

  type(0, 'Voici tout ');
  finishTyping(app);
  const left = () => state().pages[0]?.redactions[0]?.[0];
  // It goes along, as far as the new words are wide.
  await vi.waitFor(() => expect(left()).toBeCloseTo(ON_NAME[0] + 52.7, 0));
  expect([zones(), said()]).toEqual([1, expect.not.stringContaining('paragraphe')]);
  app.doc.undo();
  // Whatever would be marked anew.
  await marksSettled(app);
  expect([left(), state().pages[0]?.textEdits[0]?.text]).toEqual([ON_NAME[0], 'Le dossier Dupont et fils']);
  app.doc.redo();
  expect(left()).toBeCloseTo(ON_NAME[0] + 52.7, 0);

  // The name itself, and the words before it.
  type(24, 'rrr');
  type(0, 'Oui : ');
  finishTyping(app);
  await vi.waitFor(() => expect(left()).toBeGreaterThan(150));
  expect(zones()).toBe(1);
  const built = pdfReaders((await app.doc.build()).bytes);
  expect(built.pages()[0]?.split(/\s*\n\s*/)).toEqual(['Oui : Voici tout Le dossier', 'Autre texte', 'et fils']);
  expect(built.everything()).not.toContain('rrr');
});

test.each([
  ['a save', 'Remplacer', (app: AppWindow) => save(app, 'save')],
  ['the application of marks', 'Caviarder', (app: AppWindow) => applyRedactions(app)],
])('%s right after that does not leave it readable', async (_, button, act) => {
  const { app, type, words, idle } = await play();
  type(0, 'Voici tout ');
  await Promise.all([act(app), answer('Caviard', button)]);
  await idle();
  expect(words((await app.doc.build()).bytes)).not.toContain('Dupont');
});

test('a marked word that is cut and pasted into another text takes its mark along', async () => {
  const { app, cutAndPaste, zones, words, state } = await play();
  cutAndPaste();
  await marksSettled(app);
  // The mark reached out of its line: it may have been meant for more.
  expect(zones()).toBe(2);
  await applyRedactions(app, undefined, false);
  const built = (await app.doc.build()).bytes;
  expect(words(built)).not.toContain('Dupont');
  expect(pdfReaders(built).pages()[0]).toMatch(/Le dossier\s+Autre texte de/);
  expect(state().pages[0]?.redactions).toEqual([]);
});

test('so does one that the text of the file, come back, takes out of its mark', async () => {
  const { app, state, type, zones } = await play();
  type(0, 'Voici tout ');
  finishTyping(app);
  await vi.waitFor(() => expect(zones()).toBe(2));
  const { id = '' } = state().pages[0] ?? {};
  // The name where it stands now.
  app.doc.update(pages =>
    addRedactions(
      pages.map(page => ({ ...page, redactions: [] })),
      id,
      [[135, 135, 200, 152]],
    ),
  );
  app.doc.update(pages => pages.map(page => ({ ...page, textEdits: [] })));
  await vi.waitFor(() => expect(zones()).toBe(2));
});

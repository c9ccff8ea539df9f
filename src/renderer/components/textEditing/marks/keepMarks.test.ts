import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Annotation } from '../../../../core/comments/annotation';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import type { Rect } from '../../../../core/geometry/geometry';
import type { NewLink } from '../../../../core/links/newLink';
import { annotations as annotationsOf } from '../../../../core/pdf/annotations';
import { nameAt, numbersAt } from '../../../../core/pdf/objects';
import { openPdf } from '../../../../core/pdf/openPdf';
import { addRedactions } from '../../../../core/redaction/zones';
import { makeEdit, pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { sourceLookup } from '../../../state/document/document';
import { marksSettled } from '../../../state/typing/marksOnWords';
import { applyEdit } from '../../../state/typing/textEditing';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { save } from '../../files/saving/save';
import { applyRedactions } from '../../redaction/applyRedactions';
import { redactionFeature } from '../../redaction/feature';
import { textEditingFeature } from '../feature';
import { openParagraph } from '../openParagraph';
import { typeLetters } from '../typeParagraph';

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

test('a marked word that is cut and pasted into another text is marked there', async () => {
  const { app, cutAndPaste, zones, words } = await play();
  cutAndPaste();
  await marksSettled(app);
  // The first one reached out of its line: it may have been meant for more.
  expect(zones()).toBe(2);
  await applyRedactions(app, undefined, false);
  const built = (await app.doc.build()).bytes;
  expect(words(built)).not.toContain('Dupont');
  expect(pdfReaders(built).pages()[0]).toMatch(/Le dossier\s+Autre texte de/);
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

test('comments and links go with their words, by the same step of undo and into the file', async () => {
  const { app, type, state } = await play();
  const common = { author: 'Anne', created: '', modified: '', contents: '', color: [1, 0, 0], opacity: 1 } as const;
  const onName: Rect = [79, 137, 117, 150];
  const annotations: Annotation[] = [
    { ...common, id: 'highlight', kind: 'highlight', quads: [onName] },
    { ...common, id: 'caret', kind: 'caret', at: [117, 139], size: 12 },
    { ...common, id: 'note', kind: 'note', at: [84, 148] },
    { ...common, id: 'aside', kind: 'note', at: [150, 80] },
  ];
  const newLinks: NewLink[] = [{ id: 'link', rect: onName, target: { kind: 'url', url: 'https://a.fr/' } }];
  app.doc.update(pages => pages.map(page => ({ ...page, redactions: [], annotations, newLinks })));
  const places = () => {
    const [page] = state().pages;
    const comments = page?.annotations.map(comment => annotationBounds(comment)[0]) ?? [];
    return [...comments, page?.newLinks[0]?.rect[0] ?? 0];
  };
  const before = places();
  type(0, 'Voici ');
  finishTyping(app);
  await marksSettled(app);
  const moves = places().map((x, at) => Math.round(x - (before[at] ?? 0)));
  expect(moves).toEqual([29, 29, 29, 0, 29]);
  const built = await openPdf((await app.doc.build()).bytes);
  const highlight = annotationsOf(built.getPage(0)).find(({ dict }) => nameAt(dict, 'Subtype') === 'Highlight');
  expect(numbersAt(highlight?.dict, 'QuadPoints')?.[0]).toBeCloseTo(108, 0);

  app.doc.undo();
  await marksSettled(app);
  expect([places(), state().pages[0]?.textEdits]).toEqual([before, []]);
});

test('a comment that is read once its text has changed goes to its words as well', async () => {
  const { app, open, state } = playDocuments([textEditingFeature], { listFonts: async () => [] });
  const file = handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    resources: '<</Font<</F @font>>>>',
    A: '/Annots[@mark]',
    mark: '<</Type/Annot/Subtype/Highlight/Rect[79 137 117 150]/QuadPoints[79 150 117 150 79 137 117 137]>>',
    Atext: '<<>> stream BT /F 12 Tf 20 140 Td (Le dossier Dupont) Tj ET',
  });
  await open('/a.pdf', file);
  const source = app.get(sourceLookup)(state().pages[0]?.sourceId ?? '');
  const [block] = source ? await pageTextBlocks(source, 0) : [];
  if (!block) throw new Error('no text');
  await open('/a.pdf', file);
  const [page] = state().pages;
  expect(page?.takenComments).toBeUndefined();
  applyEdit(app, page?.id ?? '', block, makeEdit(block, undefined, { text: 'Voici Le dossier Dupont' }));
  const left = () => {
    const [mark] = state().pages[0]?.annotations ?? [];
    return mark && 'quads' in mark ? mark.quads[0]?.[0] : undefined;
  };
  await vi.waitFor(() => expect(left()).toBeCloseTo(108, 0));
});

import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { tableShares } from '../../../../core/advancedEditor/additions/tables';
import { openPdf } from '../../../../core/pdf/openPdf';
import { type TextBlock, textBlocks } from '../../../../core/text/lines/textBlocks';
import { readPageText } from '../../../../core/text/readPageText';
import { additions, changeExtras, editorUi } from '../../../state/advancedEditor/editorUi';
import {
  acceptChanges,
  followedChanges,
  rejectChanges,
  toggleFollowing,
} from '../../../state/advancedEditor/following';
import { looksOf } from '../../../state/typing/letterLooks';
import { finishTyping } from '../../../state/typing/typing';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { typeLetters } from '../../textEditing/typeParagraph';
import { finish } from '../closeEditor';
import { advancedEditorFeature } from '../feature';
import { openEditor } from '../openEditor';
import { undoInEditor } from '../undo';
import { describeChange } from './describeChange';
import { type Replaced, replaceEverywhere } from './replaceEverywhere';

const HALF_BOLD = `BT /F 12 Tf 20 150 Td (Madame DUP) Tj /B 12 Tf (ONT) Tj /F 12 Tf ( signe) Tj ET`;
const PDF = handmade('A B C', {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  bold: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font/B @bold>>>>',
  Atext: `<<>> stream ${HALF_BOLD}`,
  Btext: '<<>> stream BT /F 12 Tf 20 150 Td (Rien ici) Tj ET',
  Ctext: `<<>> stream BT /B 12 Tf 20 150 Td (Dupont) Tj /F 12 Tf ( aussi) Tj ET`,
});

async function play() {
  const played = playDocuments([textEditingFeature, advancedEditorFeature], { listFonts: async () => [] });
  await played.open('/a.pdf', PDF);
  const { app, files, idle, open, state } = played;
  openEditor(app);
  const pages = (await openPdf(PDF)).getPages();
  const blocks = pages.map(page => textBlocks(readPageText(page))[0] as TextBlock);
  const idOf = (index: number) => state().pages[index]?.id ?? '';

  return {
    ...played,
    idOf,
    type(index: number, span: [number, number], text: string) {
      openParagraph(app, idOf(index), blocks[index] as TextBlock);
      typeLetters(app, span, text);
    },
    async replace(text: string, by: string, matchCase = false) {
      let replaced: Replaced | undefined;
      await app.run('', async app => {
        replaced = await replaceEverywhere(app, { text, matchCase }, by, app.signal);
      });
      return replaced;
    },
    /** The editor is opened again, on what was saved. */
    async onAnotherDay() {
      await finish(app);
      app.command('save');
      await vi.waitFor(() => expect(files.get('/a.pdf')).not.toEqual(PDF));
      await idle();
      await open('/b.pdf', files.get('/a.pdf') as Uint8Array);
      openEditor(app);
    },
    /** Bold letters stand between stars. */
    texts: () =>
      state().pages.map(({ textEdits: [edit] }, index) => {
        if (!edit) return '';
        const looks = looksOf(edit, blocks[index] as TextBlock);
        return looks
          .map(({ start, end, style }) => edit.text.slice(start, end).replace(/.+/, style.bold ? '*$&*' : '$&'))
          .join('');
      }),
    listed: () =>
      app.get(followedChanges).map(change => {
        const { label, before, after } = describeChange(
          change,
          state().pages.findIndex(({ id }) => id === change.pageId) + 1,
        );
        return [label, before, after].join(' > ');
      }),
  };
}

test('a name that is replaced also leaves the bookmarks and the title, with the same undo', async () => {
  const { app, idOf, replace, state } = await play();
  const bookmark = { id: 'b1', open: false, pageId: idOf(0), children: [] };
  const outline = [{ ...bookmark, title: 'Dossier Dupont', children: [{ ...bookmark, id: 'b2', title: 'DUPONT' }] }];
  const info = { title: 'Certificat Dupont', author: 'Dupont', subject: '', keywords: 'dupont, 4e B' };
  app.doc.updateExtras(extras => ({ ...extras, info, outline }));
  expect(await replace('Dupont', 'Martin')).toMatchObject({ count: 6 });
  expect(state().extras).toMatchObject({
    info: { title: 'Certificat Martin', author: 'Dupont', keywords: 'Martin, 4e B' },
    outline: [{ title: 'Dossier Martin', children: [{ title: 'Martin' }] }],
  });
  undoInEditor(app);
  expect(state().extras).toMatchObject({ info, outline });
});

test('a text is replaced on all pages, in paragraphs changed before and in boxes, in one step', async () => {
  const { app, idOf, type, replace, texts, state } = await play();
  type(1, [5, 8], 'sauf Dupont');
  const box = { id: 'b', kind: 'text', page: idOf(1), x: 9, y: 9, width: 90, height: 20, size: 12 } as const;
  const span = { start: 3, end: 9, style: { bold: true } };
  changeExtras(app, extras => ({
    ...extras,
    boxes: [{ ...box, text: 'M. Dupont', bold: false, italic: false, spans: [span] }],
    bands: { header: 'Dupont {page}', footer: '', size: 9 },
  }));
  finishTyping(app);
  const { snapshot } = state();

  expect(await replace('DUPONT', 'Page-Roy')).toEqual({ count: 5, pictured: 0, parted: [], unread: [] });
  expect(texts()).toEqual(['Madame Page-Roy signe', 'Rien sauf Page-Roy', '*Page-Roy* aussi']);
  const { boxes, bands } = app.get(additions);
  expect(boxes).toMatchObject([{ text: 'M. Page-Roy', spans: [{ start: 3, end: 11 }] }]);
  expect(bands?.header).toBe('Page-Roy {page}');
  expect(await replace('page', 'P')).toMatchObject({ count: 5 });
  expect(app.get(additions).bands?.header).toBe('P-Roy {page}');
  app.doc.undo();
  app.doc.undo();
  expect(state().pages).toBe(snapshot.pages);
  expect(await replace('dupont', 'x', true)).toMatchObject({ count: 0 });
  expect(await replace('signe rien', 'x')).toMatchObject({ count: 0, parted: [1] });
  expect(state().pages).toBe(snapshot.pages);
});

test('a text is also replaced in what was added on an earlier day, right after the document was opened', async () => {
  const { app, idOf, onAnotherDay, replace, state } = await play();
  const box = { id: 'b', kind: 'text', page: idOf(0), x: 9, y: 9, width: 90, height: 20, size: 12 } as const;
  changeExtras(app, extras => ({ ...extras, boxes: [{ ...box, text: 'M. Dupont', bold: false, italic: false }] }));
  await onAnotherDay();
  expect(await replace('Dupont', 'Martin')).toMatchObject({ count: 3 });
  expect(state().pages[0]?.objects).toMatchObject([{ text: 'M. Martin' }]);
});

test('a row grows with what is replaced in it, also in a table of an earlier day, and all that goes back in one step', async () => {
  const { app, idOf, onAnotherDay, replace, state } = await play();
  const place = { page: idOf(1), x: 20, y: 90, width: 100, height: 40, size: 10 };
  const cells = [
    ['Serrure', '12'],
    ['Clou', '3'],
  ];
  changeExtras(app, extras => ({ ...extras, boxes: [{ id: 'ae-table-1', kind: 'table', ...place, cells }] }));
  const rows = () =>
    app
      .get(additions)
      .boxes.flatMap(box =>
        box.kind === 'table' ? tableShares(box).rows.map(share => Math.round(share * box.height)) : [],
      );
  await replace('Serrure', 'Verrou à trois points');
  expect(rows()).toEqual([38, 20]);
  app.doc.undo();
  expect(rows()).toEqual([20, 20]);

  await onAnotherDay();
  expect(await replace('Serrure', 'Verrou à trois points')).toMatchObject({ count: 1 });
  expect(rows()).toEqual([38, 20]);
  expect(state().pages[1]?.objects).toEqual([]);
  app.doc.undo();
  expect(rows()).toEqual([]);
  expect(state().pages[1]?.objects).toContainEqual(expect.objectContaining({ text: 'Serrure' }));
});

test('changes are listed while they are followed, and accepted or rejected in one step', async () => {
  const { app, type, replace, texts, listed, state } = await play();
  type(1, [0, 4], 'Tout');
  toggleFollowing(app);
  expect(listed()).toEqual([]);
  type(1, [5, 8], 'là');
  expect(listed()).toEqual(['Page 2 : Tout ici > Tout ici > Tout là']);
  await replace('Dupont', 'Roy');
  expect(listed()).toEqual([
    'Page 1 : Madame DUPONT signe > Madame DUPONT signe > Madame Roy signe',
    'Page 2 : Tout ici > Tout ici > Tout là',
    'Page 3 : Dupont aussi > Dupont aussi > Roy aussi',
  ]);

  acceptChanges(app, app.get(followedChanges).slice(0, 1));
  expect(listed()).toHaveLength(2);
  app.doc.undo();
  expect(listed()).toHaveLength(3);
  app.doc.redo();

  toggleFollowing(app);
  type(0, [0, 6], 'Mme');
  expect(listed()).toHaveLength(2);
  rejectChanges(app);
  expect([listed(), texts()]).toEqual([[], ['Mme Roy signe', 'Tout ici', '']]);
  app.doc.undo();
  expect(listed()).toHaveLength(2);
  expect(state().pages[2]?.textEdits).toHaveLength(1);
});

test('a rejected table gives its page back what it was made of', async () => {
  const { app, idOf, state, listed } = await play();
  toggleFollowing(app);
  const [before] = state().pages;
  const zone = [0, 0, 90, 90] as const;
  const edit = { id: 'k', runs: ['k'], original: 'a b', text: '', offset: [0, 0] } as const;
  const table = { id: 't', kind: 'table', page: idOf(0), x: 0, y: 0, width: 90, height: 90, size: 9 } as const;
  app.doc.updateBoth(document => ({
    ...document,
    pages: document.pages.map((page, at) => (at ? page : { ...page, textEdits: [edit], erasedZones: [zone] })),
    additions: {
      ...app.get(additions),
      boxes: [{ ...table, cells: [['a', 'b']], printedIn: zone, printedBy: ['k'] }],
    },
  }));
  expect(listed()).toEqual(['Page 1 : a b > a b > ', 'Objet ajouté, page 1 >  > a | b']);
  app.set(editorUi, { box: 't' });
  rejectChanges(app, app.get(followedChanges).slice(1));
  expect([state().pages[0], app.get(additions).boxes, app.get(editorUi).box]).toEqual([before, [], null]);
});

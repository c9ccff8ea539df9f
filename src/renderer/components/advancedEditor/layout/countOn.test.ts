import { expect, test } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { changeExtras, editorUi } from '../../../state/advancedEditor/editorUi';
import { save } from '../../files/saving/save';
import { advancedEditorFeature } from '../feature';
import { openEditor } from '../openEditor';
import { insertPage } from '../pages/insertPage';
import { removeAddedPage } from '../pages/removeAddedPage';

/** No page says the same as another one. */
const pageWith = (foot: string, at: number) => {
  const own = 'abcdefgh'[at];
  const begins = !foot || /^\D*(?:\d\/\d\D+)?1\b|^Acte/.test(foot);
  return `<<>> stream BT /F 12 Tf 20 170 Td (${begins ? 'Madame,' : `Suite ${own}.`}) Tj 0 -30 Td (Texte ${own}.) Tj
    0 -80 Td (Fin ${own}.) Tj /F 8 Tf 80 -50 Td (${foot}) Tj ET`;
};

async function play(texts: readonly string[]) {
  const played = playDocuments([advancedEditorFeature], { listFonts: async () => [] });
  const { app, state, files, open, idle } = played;
  const names = texts.map((_, at) => `P${at}`);
  await open('/a.pdf', handmade(names.join(' '), Object.fromEntries(texts.map((text, at) => [`P${at}text`, text]))));
  openEditor(app);
  const look = { kind: 'shape', shape: 'rectangle', stroke: [0, 0, 0], fill: null, lineWidth: 1, push: true } as const;
  return {
    app,
    state,
    /** Its last text no longer fits. */
    grow(page: number) {
      const place = { id: 'b', page: state().pages[page]?.id ?? '', x: 20, y: 80, width: 100, height: 90 };
      changeExtras(app, extras => ({ ...extras, boxes: [{ ...look, ...place }] }));
    },
    async saved(told?: string) {
      const saving = save(app, 'save', { closes: true });
      if (told) await answer('vérifiez-les', 'OK');
      expect(await saving).toBe(true);
      await idle();
      return pdfReaders(files.get('/a.pdf') as Uint8Array).pages();
    },
  };
}

const lastLines = (pages: readonly string[]) =>
  pages
    .map(page =>
      page
        .trim()
        .split('\n')
        .at(-1)
        ?.replace(/^(?:Fin|Texte) .*/, ''),
    )
    .join(', ');

test.each([
  ['1/2, 2/2, 1/2, 2/2, 1/2', 3, '1/2, 2/2, 1/3, 2/3, 3/3, 1/2'],
  ['Page 1 sur 2, Page 2 sur 2, Page 1 sur 1', 2, 'Page 1 sur 2, Page 2 sur 2, Page 1 sur 2, Page 2 sur 2'],
  ['Page 1 sur 1, Page 1 sur 1, Page 1 sur 1', 1, 'Page 1 sur 1, Page 1 sur 2, Page 2 sur 2, Page 1 sur 1'],
  ['1, 2, 1, 2, 3, 1, 2', 1, '1, 2, 3, 1, 2, 3, 1, 2'],
  ['1, 2, 1, 1, 2', 2, '1, 2, 1, 2, 1, 2'],
  ['-1-, -2-, -1-, -2-', 1, '-1-, -2-, -3-, -1-, -2-'],
  ['1/4, 2/4, 1/4, 2/4', 1, '1/5, 2/5, 3/5, 1/5, 2/5'],
  ['L 1 page 1/2, L 1 page 2/2, L 2 page 1/2', 1, 'L 1 page 1/3, L 1 page 2/3, L 1 page 3/3, L 2 page 1/2'],
  ['L 1/2 page 1/1, L 2/2 page 1/1', 0, 'L 1/2 page 1/2, L 1/2 page 2/2, L 2/2 page 1/1'],
  ['Acte 3/26, Acte 4/26, Acte 5/26', 1, 'Acte 3/26, Acte 4/26, , Acte 5/26', 'told'],
  [', 2, 3', 0, ', 2, 3, 4'],
  [', 1, 2', 0, ', , 1, 2'],
  ['1, 2, , , 3, 4', 1, '1, 2, , , , 3, 4', 'told'],
  ['2-1, 2-2, 2-3', 2, '2-1, 2-2, 2-3, ', 'told'],
  ['i, ii, iii, 1, 2', 1, 'i, ii, iii, iv, 1, 2'],
  ['-III-, -IV-, -V-', 2, '-III-, -IV-, -V-, -VI-'],
  ['II, III', 1, 'II, III, ', 'told'],
  ['A9, A10', 1, 'A9, A10, ', 'told'],
  ['1', 0, '1, 2'],
  ['p.1, p.2', 1, 'p.1, p.2, p.3'],
  ['1 | Page, 2 | Page', 1, '1 | Page, 2 | Page, 3 | Page'],
  ['Du 1/2, Du 2/2', 1, 'Du 1/2, Du 2/2, Du 2/2'],
  ['HT : 1 200 EUR, HT : 2 200 EUR', 1, 'HT : 1 200 EUR, HT : 2 200 EUR, HT : 2 200 EUR'],
  ['1, 2, 2a, 2b, 3', 4, '1, 2, 2a, 2b, 3, ', 'told'],
  ['Page 7a, Page 7b, Page 7c', 2, 'Page 7a, Page 7b, Page 7c, ', 'told'],
  ['Lot A article 1, Lot A article 2', 1, 'Lot A article 1, Lot A article 2, Lot A article 2'],
])(
  'a letter of « %s » that grows after page %i leaves the numbers of the others',
  async (feet, grows, expected, told?: string) => {
    const { grow, saved } = await play(feet.split(', ').map(pageWith));
    grow(grows);
    expect(lastLines(await saved(told))).toBe(expected);
  },
);

test.each([
  ['Feuillet 12, Feuillet 13', '1, 2', 'Feuillet 12 1, Feuillet 13 2, Feuillet 14 3'],
  ['Page 1, Page 2', '1/2, 2/2', 'Page 1 1/3, Page 2 2/3, Page 3 3/3'],
  ['Feuillet 1, Feuillet 2', 'Page 1/1, Page 1/1', 'Feuillet 1 Page 1/2, Feuillet 2 Page 2/2, Feuillet 3 Page 1/1', 0],
  [
    'Dossier 99-G 1/2, Dossier 99-G 2/2',
    'Page 1, Page 2',
    'Dossier 99-G 1/3 Page 1, Dossier 99-G 2/3 Page 2, Dossier 99-G 3/3 Page 3',
  ],
  ['Parcelle S 11, Parcelle S 12', '1, 2', 'Parcelle S 11 1, Parcelle S 12 2, Parcelle S 12 3'],
  ['6 A, 6 B', '1, 2', '6A 1, 6B 2, 3'],
  ['1/2, 2/2, 3/2', '1, 2, 3', '1/2 1, 2/2 2, 3/2 3, 3/2 4', 2],
])('of « %s » above and « %s » below, what numbers the pages counts on', async (heads, feet, expected, grows = 1) => {
  const above = heads.split(', ');
  const texts = feet.split(', ').map((foot, at) => pageWith(foot, at).replace(' ET', ` 0 180 Td (${above[at]}) Tj ET`));
  const { grow, saved } = await play(texts);
  grow(grows);
  const edges = (await saved()).map(page =>
    page
      .split('\n')
      .filter(line => /\d/.test(line))
      .map(line => line.trim()),
  );
  expect(edges.map(lines => lines.join(' ')).join(', ')).toBe(expected);
});

test('a page that is added and removed again leaves all numbers as they were', async () => {
  const { app, state, saved } = await play(['1/2', '2/2', '1/2', '2/2'].map(pageWith));
  const [first] = state().pages;
  app.set(editorUi, { pageId: first?.id ?? '' });
  await insertPage(app, 'section');
  const [, added] = state().pages;
  const removing = removeAddedPage(app, added?.id ?? '');
  await answer('Retirer la page', 'Retirer');
  await removing;
  expect(lastLines(await saved())).toBe('1/2, 2/2, 1/2, 2/2');
});

test('the table of contents of a report stays right when a letter before it grows', async () => {
  const lines = (texts: readonly string[]) =>
    `<<>> stream BT /F 12 Tf 20 170 Td ${texts.map(text => `(${text}) Tj 0 -30 Td`).join(' ')} ET`;
  const letters = ['Page 1 sur 1', 'Page 1 sur 1'].map(pageWith);
  const contents = ['But ........ 2', 'Lieu ........ 2', 'Prix ........ 3'];
  const { state, grow, saved } = await play([
    ...letters,
    lines(contents),
    lines(['But', 'Lieu']),
    lines(['Prix', 'Fin']),
  ]);
  grow(0);
  const text = (await saved()).join('\n');
  expect([state().pages.length, text.match(/(?<=\. )\d/g)]).toEqual([6, ['2', '2', '3']]);
});

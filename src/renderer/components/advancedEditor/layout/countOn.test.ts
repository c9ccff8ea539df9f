import { expect, test } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { changeExtras } from '../../../state/advancedEditor/editorUi';
import { save } from '../../files/saving/save';
import { advancedEditorFeature } from '../feature';
import { openEditor } from '../openEditor';

/** No page says the same as another one. */
const pageWith = (foot: string, at: number) => {
  const own = 'abcdefgh'[at];
  const begins = !foot || /^\D*(?:\d\/\d\D+)?1\b|^Acte/.test(foot);
  return `<<>> stream BT /F 12 Tf 20 170 Td (${begins ? 'Madame,' : `Suite ${own}.`}) Tj 0 -30 Td (Texte ${own}.) Tj
    0 -80 Td (Fin ${own}.) Tj /F 8 Tf 80 -50 Td (${foot}) Tj ET`;
};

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
])(
  'a letter of « %s » that grows after page %i leaves the numbers of the others',
  async (feet, grows, expected, told?: string) => {
    const { app, state, files, idle, ...played } = playDocuments([advancedEditorFeature], {
      listFonts: async () => [],
    });
    const pages = Object.fromEntries(feet.split(', ').map((foot, at) => [`P${at}`, pageWith(foot, at)]));
    const texts = Object.fromEntries(Object.entries(pages).map(([name, text]) => [`${name}text`, text]));
    await played.open('/a.pdf', handmade(Object.keys(pages).join(' '), texts));
    openEditor(app);
    const shape = {
      kind: 'shape',
      shape: 'rectangle',
      stroke: [0, 0, 0],
      fill: null,
      lineWidth: 1,
      push: true,
    } as const;
    const place = { id: 'b', page: state().pages[grows]?.id ?? '', x: 20, y: 80, width: 100, height: 90 };
    changeExtras(app, extras => ({ ...extras, boxes: [{ ...shape, ...place }] }));
    const saved = save(app, 'save', { closes: true });
    if (told) await answer('vérifiez-les', 'OK');
    expect(await saved).toBe(true);
    await idle();
    const numbers = pdfReaders(files.get('/a.pdf') as Uint8Array)
      .pages()
      .map(page =>
        page
          .trim()
          .split('\n')
          .at(-1)
          ?.replace(/^(?:Fin|Texte) .*/, ''),
      );
    expect(numbers.join(', ')).toBe(expected);
  },
);

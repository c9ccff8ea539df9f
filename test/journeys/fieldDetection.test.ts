/*
 * Draws a paper form out of plain text and lines, lets the program detect where it is to be filled
 * in, and compares the fields with the drawing. The same form stands on an upright page and on one
 * stored lying, so both must give the same names in the same order. It is tried in the viewer, on
 * a scan made from it, and on finished PDF bytes without the viewer's commands. The viewer's state
 * is read through window.probe inside the page, and only plain values are passed back.
 */
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { openViewer as open } from '../viewerPage/driveViewer';

const say = (x: number, y: number, text: string) => `BT /F 12 Tf ${x} ${y} Td (${text}) Tj ET`;
/**
 * Gives seven places to fill: the underlined name, two boxes of 14 by 14, and four cells. The
 * table has three rows and two columns, but its top row holds the headings.
 */
const FORM = [
  say(60, 700, 'Nom : ____________________'),
  say(60, 660, 'Paiement :'),
  '160 656 14 14 re 280 656 14 14 re S',
  say(182, 660, 'Carte'),
  say(302, 660, 'Virement'),
  '60 500 400 90 re S 60 530 m 460 530 l 60 560 m 460 560 l 260 500 m 260 590 l S',
  say(66, 570, 'Enfant'),
  say(266, 570, 'Classe'),
].join('\n');
/**
 * The cells are named after their column's heading. The second row would repeat the names, so it
 * gets a number.
 */
const TABLE = ['Enfant', 'Classe', 'Enfant 2', 'Classe 2'];

/** The second page is stored lying, and shown upright. */
const PAPER = handmade('Upright Lying', {
  Upright: '/MediaBox[0 0 600 800]',
  Lying: '/MediaBox[0 0 800 600]/Rotate 90',
  Uprighttext: `<<>> stream ${FORM}`,
  Lyingtext: `<<>> stream 0 1 -1 0 800 0 cm ${FORM}`,
});

/**
 * Rounds the rectangles and keeps four properties of each field, in one list for each page.
 */
const openForm = async (pdf: Uint8Array) => {
  const viewer = await open(pdf, { query: '?frame' });
  const fields = () =>
    viewer.page.evaluate(() =>
      window.probe.app
        .get(window.probe.slices.documentState)
        .pages.map(({ fields }) =>
          fields.map(({ name, kind, rect, turn }) => ({ name, kind, rect: rect.map(Math.round), turn })),
        ),
    );
  return { ...viewer, fields };
};

test('the lines, boxes and cells of a paper form become fields in one step, and only once', async () => {
  const { page, command, status, fields } = await openForm(PAPER);
  await command('detectFields');
  await expect.poll(status).toContain('14 champ(s) créé(s) sur 2 page(s)');
  const [upright = [], lying = []] = await fields();
  expect(upright.map(({ name }) => name)).toEqual(['Nom', 'Carte', 'Virement', ...TABLE]);
  expect(lying.map(({ name }) => name)).toEqual([
    ...['Nom 2', 'Carte 2', 'Virement 2'],
    ...['Enfant 3', 'Classe 3', 'Enfant 4', 'Classe 4'],
  ]);
  // A precision of -0.6 allows a difference of 10 to the power of 0.6, halved: a little less than
  // 2 units.
  const near = (...rect: number[]) => rect.map(side => expect.closeTo(side, -0.6));
  // The first free cell spans 60 to 260 and 530 to 560; the field lies 1 unit inside its lines.
  expect(upright[3]?.rect).toEqual(near(61, 531, 259, 559));
  // The lying page's matrix takes x, y to 800 - y, x. So 531 to 559 becomes 241 to 269 across, and
  // 61 to 259 becomes the height.
  expect(lying[3]).toMatchObject({ turn: 90, rect: near(241, 61, 269, 259) });
  expect(await page.evaluate(() => window.probe.app.get(window.probe.slices.selection).fields?.ids.length)).toBe(7);

  // The places now carry fields and are not offered again. The single undo that follows must then
  // remove all 14.
  await command('detectFields');
  await expect.poll(status).toContain('Aucune zone à remplir trouvée');
  await command('undo');
  expect(await fields()).toEqual([[], []]);
});

test('the fields of a form that was scanned askew lie on it, and are named by what is read there', async () => {
  const { page, command, status, fields } = await openForm(PAPER);
  // The scan is made in the page from the first page of the open document, then opened in its
  // turn. That is why seven fields are expected, not 14.
  await page.evaluate(async () => {
    const { straightenedPagePdf } = await window.probe.recognition();
    const { doc } = window.probe.app;
    const [{ pdf }] = doc.sources() as [never];
    await doc.open([{ name: 'scan.pdf', bytes: await straightenedPagePdf({ pdf, pageIndex: 0 }, 0, 1.5) }]);
  });
  await command('detectFields');
  await expect.poll(status).toContain('7 champ(s) créé(s)');
  const [found = []] = await fields();
  expect(found.map(({ name }) => name)).toEqual(['Nom', 'Carte', 'Virement', ...TABLE]);
});

test('a finished PDF gets fields that are there once it is opened', async () => {
  const { page } = await open(PAPER);
  // Whether both results are the very same bytes object is compared inside the page, as values
  // passed back to the test are copies and lose their identity.
  const { added, again, isSame, progress } = await page.evaluate(async pdf => {
    const { withDetectedFields } = await window.probe.formDetection();
    const progress: string[] = [];
    const prefs = { tooltips: false, labelsAround: false };
    const first = await withDetectedFields(pdf, 'Papier', prefs, 'fra', (done, total) =>
      progress.push(`${done}/${total}`),
    );
    const second = await withDetectedFields(first.bytes, 'Papier', prefs, 'fra');
    return { added: first.added, again: second.added, isSame: second.bytes === first.bytes, progress };
  }, new Uint8Array(PAPER));
  expect({ added, again, isSame }).toEqual({ added: 14, again: 0, isSame: true });
  // The first call reports before the first page and after each of the two; the second call is
  // given no function to report to.
  expect(progress).toEqual(['0/2', '1/2', '2/2']);
});

import { afterEach, expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { liberationSans } from '../../../../test/fixtures/liberationSans';
import { photograph } from '../../../../test/fixtures/photograph';
import { inkBox } from '../../../../test/inkBox';
import { DEFAULT_WATERMARK } from '../../decorations/watermark';
import { copyPage } from '../../document/copyPage';
import { itemsAt, setEntry } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { contentStream } from '../../pdf/streams/deflate';
import { hexText } from '../../pdf/textString';
import { setFontSource } from '../../systemFonts/systemFonts';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import type { AddedImage, AddedObject, AddedShape, AddedText } from '../addedObject';
import { keepsLayer } from '../takenLayer';

afterEach(() => setFontSource(null));

const PLACE = { rect: [36, 48, 84, 72], rotation: 0, opacity: 1 } as const;
const BOX: AddedShape = { ...PLACE, id: 'box', kind: 'shape', shape: 'rectangle', width: 0.01, fill: [0, 0, 0] };
const TEXT: AddedText = { ...PLACE, id: 'text', kind: 'text', text: 'Été', style: DEFAULT_TEXT_STYLE };
const PHOTO: AddedImage = { ...PLACE, id: 'photo', kind: 'image', format: 'jpg', binary: 'photo' };
const binaries = new Map([['photo', photograph(1)]]);

const streamsIn = (everything: string) => everything.match(/\nendstream/g)?.length;
const BLANK = '<<>> stream ';

test('saved again and again, objects can be edited, and the file has each of its parts once', async () => {
  const objects: AddedObject[] = [PHOTO, TEXT, { ...BOX, shape: 'arrow', stroke: [1, 0, 0], opacity: 0.5 }];
  const first = await opened(handmade('A1 A2'));
  let saved = await first.save([first.page(0, { objects }), 1], {}, { binaries });
  const streams = streamsIn(saved.everything());
  const [looks] = [saved.picture(1)];

  // Untouched, then written anew, with the picture that the file has.
  for (const change of [(object: AddedObject) => object, (object: AddedObject) => ({ ...object })]) {
    const again = await opened(saved.bytes);
    const page = again.page(0);
    expect(page.objects).toMatchObject([{ id: 'photo' }, { text: 'Été' }, { shape: 'arrow' }]);
    saved = await again.save([{ ...page, objects: page.objects.map(change) }, 1]);
    expect([streamsIn(saved.everything()), saved.lostBinaries]).toEqual([streams, 0]);
    expect(saved.picture(1).greys.equals(looks.greys)).toBe(true);
  }

  const last = await opened(saved.bytes);
  const bare = await last.save([last.page(0, { objects: [] }), 1]);
  expect(bare.everything()).not.toMatch(/OPdf|\/Subtype \/Image/);
  expect(bare.pages()).toEqual(['A1', 'A2']);
});

test.each([
  ['upright', '', BLANK, [36, 48, 84, 72]],
  ['turned and cropped', '/Rotate 90/CropBox[12 24 300 200]', BLANK, [48, 216, 72, 264]],
  ['with states that its content leaves open', '', `${BLANK}q .5 0 0 .5 9 9 cm q 3 w (Q)`, [36, 48, 84, 72]],
  ['whose content restores too much', '', `${BLANK}.5 0 0 .5 0 0 cm Q 0 0 24 24 re f`, [0, 0, 84, 72]],
  ['whose content ends in a comment', '', `${BLANK}1 w % fin`, [36, 48, 84, 72]],
  [
    'whose layer the file does not list',
    '/Resources<</Properties<</L @layer>>>>',
    `${BLANK}/OC /L BDC 0 0 24 24 re f EMC`,
    [0, 0, 84, 72],
  ],
])('an object has its place on a page %s', async (_case, A1, A1text, box) => {
  const { page, save } = await opened(handmade('A1', { A1, A1text, layer: '<</Type/OCG/Name(Plan)>>' }));
  expect(inkBox((await save([page(0, { objects: [BOX] })])).picture(1))).toEqual(box);
});

test('letters beyond the standard fonts are written, also those that an installed family lacks', async () => {
  const file = { bytes: liberationSans(), subset: true };
  setFontSource(
    async family => (family === 'Liberation Sans' ? file : null),
    async () => [file],
  );
  const { page, save } = await opened(handmade('A1', { A1text: BLANK }));
  const written = ['helvetica', 'Liberation Sans', 'Absente'].map(
    (family, line): AddedText => ({
      ...TEXT,
      id: family,
      rect: [10, 10 + 50 * line, 290, 50 + 50 * line],
      text: 'Łódź ≤ 5 №',
      style: { ...DEFAULT_TEXT_STYLE, family },
    }),
  );
  const { pages, missingLetters } = await save([page(0, { objects: written })]);
  expect(pages()[0]?.split('\n').filter(Boolean)).toEqual(Array(3).fill('Łódź ≤ 5 №'));
  expect(missingLetters.size).toBe(0);
});

test('the objects of a large table come back from strings that an archive takes', async () => {
  const objects = Array.from(
    { length: 150 },
    (_, at): AddedText => ({ ...TEXT, id: `cell-${at}`, text: `Tarif ${at}` }),
  );
  const { page, save } = await opened(handmade('A1', { A1text: BLANK }));
  const { bytes, everything } = await save([page(0, { objects })]);
  expect((await opened(bytes)).page(0).objects).toMatchObject(objects.map(({ id, text }) => ({ id, text })));
  const strings = everything().match(/<[0-9a-f]{200,}>/gi) ?? [];
  expect(strings.length).toBeGreaterThan(1);
  expect(Math.max(...strings.map(({ length }) => (length - 2) / 2))).toBeLessThan(32_768);
});

/** As the editor of old wrote it: the copy holds the picture. */
const layered = (changes: Record<string, string> = {}, stored: unknown = [{ ...BOX }]) =>
  handmade('A1', {
    A1text: BLANK,
    A1: '/Contents[@save @A1text @restore @draw]/Resources<</XObject<</Over @over>>/Properties<</OPdfOC @own>>>>',
    save: '<</OPdfLayer true>> stream q',
    restore: '<</OPdfLayer true>> stream Q',
    draw: '<</OPdfLayer true>> stream /OC /OPdfOC BDC q /Over Do Q EMC',
    over: `<</Subtype/Form/BBox[0 0 300 200]/OPdfLayer true/OPdfData${hexText(JSON.stringify(stored))}>> stream 36 48 48 24 re f`,
    own: '<</Type/OCG/Name(ajout)/OPdfLayer true>>',
    catalog: '/OCProperties<</OCGs[@own]/D<</Order[@own]>>>>',
    ...changes,
  });

test('older copies are read, pictures included', async () => {
  const base64 = Buffer.from(photograph(1)).toString('base64');
  const { page, save } = await opened(layered({}, [{ ...PHOTO, binary: undefined, base64 }]));
  expect(page(0).objects).toMatchObject([{ ...PHOTO, binary: expect.any(String) }]);

  // Before the window has read the page, a watermark has its layer written anew.
  const { takenLayer, ...unread } = page(0, { objects: [] });
  const marked = await save([unread], { watermark: { ...DEFAULT_WATERMARK, opacity: 0 } });
  expect([marked.lostBinaries, inkBox(marked.picture(1))]).toEqual([0, [36, 60, 60, 72]]);
});

test.each([
  ['over an object, which stays under it', '1 g 30 40 60 40 re f', [], [100, 100, 120, 120]],
  ['beside them', '1 g 200 40 60 40 re f', [{ id: 'box' }], [36, 48, 120, 120]],
])('another program has painted %s', async (_, painted, objects, ink) => {
  const first = await opened(handmade('A1', { A1text: BLANK }));
  const { bytes } = await first.save([first.page(0, { objects: [BOX] })]);
  const doc = await openPdf(bytes);
  const { node } = doc.getPage(0);
  const stream = doc.context.register(await contentStream(doc.context, [painted]));
  setEntry(node, 'Contents', [...itemsAt(node, 'Contents'), stream]);
  const changed = await opened(await doc.save());
  const page = changed.page(0);
  expect(page.objects).toMatchObject(objects);
  const far: AddedObject = { ...BOX, id: 'far', rect: [100, 100, 120, 120] };
  const saved = await changed.save([{ ...page, objects: [...page.objects, far] }]);
  expect(inkBox(saved.picture(1))).toEqual(ink);
});

test.each<[string, Record<string, string>, unknown?]>([
  ['without its end', { restore: '<<>> stream Q' }],
  [
    'with a copy that is cut off',
    { over: '<</Subtype/Form/BBox[0 0 300 200]/OPdfLayer true/OPdfData([{"id")>> stream 36 48 48 24 re f' },
  ],
  ['with an object that nobody knows', {}, [BOX, { id: 'x', kind: 'group' }]],
  ['with a broken picture', {}, [{ ...PHOTO, base64: 'AAAA' }]],
  [
    'with a header',
    {
      over: `<</Subtype/Form/BBox[0 0 300 200]/OPdfLayer true/OPdfData${hexText('[]')}>> stream /Artifact BMC 36 48 48 24 re f EMC`,
    },
  ],
])('a layer %s stays what it is, also under new objects', async (_case, changes, stored) => {
  const { page, save } = await opened(layered(changes, stored));
  expect(page(0)).toMatchObject({ objects: [] });
  expect(inkBox((await save()).picture(1))).toEqual([36, 48, 84, 72]);

  const { bytes, picture } = await save([page(0, { objects: [{ ...BOX, rect: [96, 96, 120, 120] }] })]);
  expect(inkBox(picture(1))).toEqual([36, 48, 120, 120]);
  const again = await opened(bytes);
  expect(again.page(0).objects).toHaveLength(1);
  expect(inkBox((await again.save([again.page(0, { objects: [] })])).picture(1))).toEqual([36, 48, 84, 72]);
});

test('pages of several files keep their objects, each once, in one group', async () => {
  const headed = layered({
    catalog: `/OCProperties<</OCGs[@own]/D<<>>>>/OPdfDoc${hexText(JSON.stringify({ watermark: DEFAULT_WATERMARK }))}`,
  });
  const { page, save } = await opened(layered(), headed, handmade('B1'));
  const copy = copyPage(page(0));
  expect(keepsLayer(copy)).toBe(true);
  const { bytes, everything } = await save([0, 1, page(2, { objects: [TEXT] }), copy]);
  expect(everything().match(/^ {2}\/Type \/OCG$/gm)).toHaveLength(1);
  const joined = await opened(bytes);
  expect(joined.pages.map(({ objects }) => objects.map(({ id }) => id))).toEqual([['box'], ['box'], ['text'], ['box']]);
});

test('pages that share one list of resources have each its own objects, and what is deleted has gone', async () => {
  const own = (page: string) => ({
    [page]: `/Contents[@save @${page}text @restore @draw${page}]/Resources @all`,
    [`draw${page}`]: `<</OPdfLayer true>> stream /OC /OPdfOC BDC q /Over${page} Do Q EMC`,
    [`over${page}`]: `<</Subtype/Form/BBox[0 0 9 9]/OPdfLayer true
      /OPdfData${hexText(JSON.stringify([{ ...BOX, id: page }]))}>> stream (${page} seul) Tj`,
  });
  const { page, pages, save } = await opened(
    handmade('A1 A2', {
      catalog: '/OCProperties<</OCGs[@group]/D<<>>>>',
      ...own('A1'),
      ...own('A2'),
      all: '<</Font<</F @font>>/XObject<</OverA1 @overA1/OverA2 @overA2>>/Properties<</OPdfOC @group>>>>',
      save: '<</OPdfLayer true>> stream q',
      restore: '<</OPdfLayer true>> stream Q',
      group: '<</Type/OCG/Name(ajout)/OPdfLayer true>>',
    }),
  );
  expect(pages.map(({ objects }) => objects.map(({ id }) => id))).toEqual([['A1'], ['A2']]);
  const { everything } = await save([page(0, { objects: [] }), 1]);
  expect(everything().match(/A\d seul/g)).toEqual(['A2 seul']);
});

test('what a redaction touches of an object goes, also beyond its frame', async () => {
  const { page, save } = await opened(handmade('A1', { A1text: BLANK }));
  const long: AddedText = { ...TEXT, text: 'un secret qui dépasse' };
  const { pages } = await save([page(0, { objects: [long, { ...TEXT, id: 'b' }], redactions: [[100, 48, 110, 72]] })]);
  expect(pages()[0]?.split(/\s+/)).toEqual(['un', 'secret', 'q', 'Été', 'dépasse']);
});

test('a picture that can’t be had is told', async () => {
  const { page, save } = await opened(handmade('A1'));
  const { lostBinaries, bytes } = await save([page(0, { objects: [PHOTO, BOX] })]);
  expect([lostBinaries, (await opened(bytes)).page(0).objects.length]).toEqual([1, 1]);
});

test('a watermark lies over what was added to the page', async () => {
  const { page, save } = await opened(handmade('A1'));
  const watermark = { ...DEFAULT_WATERMARK, color: [1, 1, 1] as const, opacity: 1 };
  const objects = [{ ...BOX, rect: [0, 0, 300, 200] as const }];
  const { picture } = await save([page(0, { objects })], { watermark });
  expect(picture(1).greys.includes(255)).toBe(true);
});

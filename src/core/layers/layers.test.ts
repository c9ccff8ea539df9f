import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { layersOf } from '../../../test/layersOf';
import type { LayerEdit } from '../document/layer';
import { readLayerFacts } from '../document/readLayers';

const plan = (letter: string, configuration: string) =>
  handmade(`${letter}1 ${letter}2`, {
    catalog: `/OCProperties<</OCGs[@a @b @c @own 7]/D<<${configuration}>>>>`,
    [`${letter}1`]: '/Resources<</Properties<</A @a>>>>',
    [`${letter}1text`]: '<<>> stream /OC/A BDC EMC',
    [`${letter}2`]: '/Resources<</Properties<</B @b/C @c>>>>',
    [`${letter}2text`]: '<<>> stream /OC/B BDC EMC /OC/C BDC EMC',
    ...Object.fromEntries(
      [...'abc'].map(name => [name, `<</Name(${letter}${name})/Usage<</Print<</PrintState/OFF>>>>>>`]),
    ),
    own: '<</Name(own)/OPdfLayer true>>',
  });

test.each([
  ['[@a[@b][(L)@c]]', [0, 1], 'Aa(Ab) L(Ac)'],
  ['[@a[@b][(L)@c]]', [0], 'Aa'],
  ['[@a[@b][(L)@c]]', [1], 'Aa(Ab) L(Ac)'],
  ['[[(L)@a][@b @c]]', [1], 'Ab Ac'],
])('the order %s with the pages %j is %s', async (order, pages, expected) => {
  const { bytes } = await (await opened(plan('A', `/Order${order}`))).save(pages);
  expect((await layersOf(bytes)).order).toBe(expected);
});

test('joined files open each with its own layers shown', async () => {
  const { bytes } = await (await opened(plan('A', '/BaseState/OFF/ON[@b]/Order[@a @b]'), plan('B', '/OFF[@c]'))).save();
  expect(await layersOf(bytes)).toMatchObject({ shown: ['Ab', 'Ba', 'Bb'], order: 'Aa Ab Ba Bb Bc own' });
});

test('a layer that its own file does not list is shown beside those of another', async () => {
  const unlisted = handmade('B1', {
    B1: '/Resources<</Properties<</B<</Type/OCMD/OCGs[@b]>>>>>>',
    b: '<</Type/OCG/Name(Bb)/Usage @usage>>',
    usage: '<</Type/OCG/CreatorInfo<</Creator(A)/Subtype/Artwork>>>>',
  });
  const { bytes } = await (await opened(unlisted, plan('A', '/BaseState/OFF/Order[@a]'))).save([0, 1]);
  expect(await layersOf(bytes)).toMatchObject({ shown: ['Bb'], order: 'Aa Bb' });
});

test('edits count more than the state in the viewer, which counts more than the file', async () => {
  const { doc, save } = await opened(plan('A', '/OFF[@c]/Locked[@b]/AS[<</Event/Print/Category[/Print]/OCGs[@a]>>]'));
  const [a = '', b = '', c = ''] = readLayerFacts(doc).keys();
  const edits = {
    [a]: { initial: false, name: ' Murs ', print: null, locked: true },
    [b]: { name: ' ', view: 'ON', locked: false },
  } as const;
  const layerStates = new Map([
    [
      's1',
      new Map([
        [a, true],
        [c, true],
      ]),
    ],
  ]);
  const { bytes, has } = await save(undefined, { layerEdits: { s1: edits } }, { layerStates });

  expect((await layersOf(bytes)).facts).toEqual([
    ['Murs', { initial: false, locked: true }],
    ['Ab', { initial: true, locked: false, view: 'ON', print: 'OFF' }],
    ['Ac', { initial: true, locked: false, print: 'OFF' }],
  ]);
  expect(has.layers[0]?.match(/\/Event \/\w+/g)).toEqual(['/Event /View']);
});

const HIDDEN = '/OC @h';
const drawing = handmade('A1', {
  catalog: '/OCProperties<</OCGs[@h @s @k]/D<</OFF[@h @s]/Order[@h[@k]]>>>>',
  A1: `/PieceInfo<</App<</Private(secret)>>>>/Annots[@note @reply @seen]/Resources<</Font<</F @font>>/Pattern<</P @tile>>
    /Properties<</H @h/S @s/K @k/Any @any/Not @not>>/XObject<</I @image/D @form/E @inner>>>>`,
  A1text: `<<>> stream /OC/H BDC 1 0 0 rg 77 77 7 7 re f BT /F 20 Tf 20 150 Td (secret) Tj EMC (kept1) Tj ET 9 9 9 9 re f
    /OC/S BDC BT /F 20 Tf 20 120 Td (kept2) Tj ET EMC /OC/K BDC BT /F 20 Tf 20 90 Td (kept3) Tj ET EMC
    /OC/Any BDC BT /F 20 Tf 20 60 Td (kept4) Tj ET EMC /OC/Not BDC BT /F 20 Tf 20 60 Td (secret) Tj ET EMC
    /I Do /D Do /E Do /Pattern cs /P scn 50 9 9 9 re f`,
  image: `<</Type/XObject/Subtype/Image/Width 6/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray${HIDDEN}>> stream secret`,
  form: `<</Type/XObject/Subtype/Form/BBox[0 0 99 99]${HIDDEN}>> stream BT (secret) Tj ET`,
  inner:
    '<</Type/XObject/Subtype/Form/BBox[0 0 99 99]/Resources<</Properties<</X @h>>>>>> stream /OC/X BDC (secret) Tj EMC',
  tile: `<</PatternType 1/PaintType 1/TilingType 1/BBox[0 0 9 9]/XStep 9/YStep 9/Resources<</Font<</F @font>>/Properties<</X @h>>>>>>
    stream /OC/X BDC BT /F 9 Tf (secret) Tj ET EMC 1 1 3 3 re f`,
  note: `<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/Contents(secret)${HIDDEN}>>`,
  reply: '<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/Contents(secret)/IRT @note>>',
  seen: '<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/Contents(seen)/OC @s>>',
  any: '<</Type/OCMD/OCGs[@h @s]>>',
  not: '<</Type/OCMD/OCGs[@s]/VE[/And[/Not @s]@k]>>',
  h: '<</Type/OCG/Name(secret)>>',
  s: '<</Type/OCG/Name(s)>>',
  k: '<</Type/OCG/Name(k)>>',
});

test('of a hidden layer that is made final nothing is left but what the rest needs', async () => {
  const { doc, save } = await opened(drawing);
  const [h = '', s = ''] = readLayerFacts(doc).keys();
  const written = await save(undefined, { layerEdits: { s1: { [h]: { flatten: false }, [s]: { flatten: true } } } });

  expect(written.everything()).not.toContain('secret');
  expect(written.everything()).not.toContain('77 77');
  expect(written.everything()).toContain('1 0 0 rg');
  expect(written.words().map(({ text }) => text)).toEqual(['kept1', 'kept2', 'kept3', 'kept4']);
  // It stays behind the letters that are gone.
  expect(written.words()[0]?.x1).toBeCloseTo((await save()).words()[0]?.x1 ?? 0, 0);
  expect(await layersOf(written.bytes)).toMatchObject({ shown: ['k'], order: 'k' });
});

test.each([
  ['merged into one that is merged in turn', { a: { mergeInto: 'b' }, b: { mergeInto: 'c' } }, [0, 1], 'Ac', 3],
  ['merged into one that is made final', { a: { mergeInto: 'b' }, b: { flatten: false } }, [0, 1], 'Ac', 1],
  ['merged into one of another page that is made final', { a: { mergeInto: 'b' }, b: { flatten: true } }, [0], '', 0],
  ['merged in a circle', { a: { mergeInto: 'b' }, b: { mergeInto: 'a' } }, [0, 1], 'Aa Ab Ac', 3],
])('a layer %s', async (_, edits: Record<string, LayerEdit>, pages, order, marks) => {
  const { doc, save } = await opened(plan('A', '/Order[@a @b @c]'));
  const keys = new Map([...readLayerFacts(doc).keys()].map((key, index) => ['abc'[index] as string, key]));
  const byKey = Object.entries(edits).map(([name, { mergeInto, ...edit }]) => [
    keys.get(name),
    { ...edit, ...(mergeInto && { mergeInto: keys.get(mergeInto) }) },
  ]);
  const { bytes, everything } = await save(pages, { layerEdits: { s1: Object.fromEntries(byKey) } });
  expect((await layersOf(bytes)).order).toBe(order);
  expect(everything().match(/BDC/g) ?? []).toHaveLength(marks);
});

test('what a redaction leaves of a hidden layer stays hidden', async () => {
  const file = handmade('A', {
    catalog: '/OCProperties<</OCGs[@h]/D<</OFF[@h]>>>>',
    h: '<</Type/OCG/Name(h)>>',
    resources: '<</Font<</F @font>>/Properties<</H @h>>>>',
    Atext: '<<>> stream /OC /H BDC BT /F 20 Tf 20 150 Td (secret) Tj ET 9 9 99 99 re f EMC',
  });
  const { page, save } = await opened(file);
  const { everything } = await save([page(0, { redactions: [[10, 140, 290, 170]] })]);
  expect(everything()).toMatch(/\/OC \/H BDC/);
});

test.each([
  ['tagged in a form', '/K<</Type/MCR/Stm @form/MCID 5>>', '/D Do'],
  ['of a tagged form', '/K<</Type/OBJR/Obj @form>>', '/D Do'],
  ['of a form in tagged content', '/K 3', '/Span<</MCID 3/ActualText(secret)>>BDC /D Do EMC'],
  ['of a form in a tagged form', '/K<</Type/MCR/Stm @outer/MCID 7>>', '/O Do'],
])('what is spoken for hidden text %s goes with it', async (_, kid, draw) => {
  const form = '<</Type/XObject/Subtype/Form/BBox[0 0 99 99]/Resources';
  const file = handmade('A1', {
    catalog: `/OCProperties<</OCGs[@h]/D<</OFF[@h]>>>>/StructTreeRoot<</K[@loses @stays]>>`,
    A1: '/StructParents 0/Resources<</XObject<</D @form/O @outer>>>>',
    A1text: `<<>> stream ${draw} /P<</MCID 4>>BDC 1 1 9 9 re f EMC`,
    form: `${form}<</Font<</F @font>>/Properties<</X @h>>>>>> stream
      /P<</MCID 5>>BDC /OC/X BDC BT /F 9 Tf (secret) Tj ET EMC 1 1 3 3 re f EMC /P<</MCID 6>>BDC 5 5 3 3 re f EMC`,
    outer: `${form}<</XObject<</D @form>>>>>> stream /P<</MCID 7/ActualText(secret)>>BDC /D Do EMC`,
    loses: `<</S/P/Pg @A1/ActualText(secret)/Alt(secret)${kid}>>`,
    stays: '<</S/Figure/Pg @A1/Alt(logo)/K[4<</Type/MCR/Stm @form/MCID 6>>]>>',
    h: '<</Type/OCG/Name(h)>>',
  });
  const { doc, save } = await opened(file);
  const [h = ''] = readLayerFacts(doc).keys();
  const { everything } = await save(undefined, { layerEdits: { s1: { [h]: { flatten: false } } } });
  expect(everything()).not.toContain('secret');
  expect(everything().includes('/Alt (logo)')).toBe(true);
});

test('files of hidden comments go with them, also from the list of an archive', async () => {
  const file = (name: string) => `<</Type/Filespec/F(${name})/AFRelationship/Data/EF<</F @${name}>>>>`;
  const comment = (name: string, rest: string) =>
    `<</Type/Annot/Subtype/FileAttachment/Rect[0 0 9 9]/FS @${name}Spec${rest}>>`;
  const { doc, save } = await opened(
    handmade('A1', {
      catalog: '/OCProperties<</OCGs[@h]/D<</OFF[@h]>>>>/AF[@hiddenSpec @seenSpec]',
      A1: '/Annots[@one @other]',
      one: comment('hidden', '/OC @h'),
      other: comment('seen', ''),
      hiddenSpec: file('hidden'),
      seenSpec: file('seen'),
      hidden: '<</Type/EmbeddedFile>> stream secret',
      seen: '<</Type/EmbeddedFile>> stream kept',
      h: '<</Type/OCG/Name(h)>>',
    }),
  );
  const [h = ''] = readLayerFacts(doc).keys();
  const { everything } = await save(undefined, { layerEdits: { s1: { [h]: { flatten: false } } } });
  expect(everything()).not.toContain('secret');
  expect(everything()).toContain('kept');
});

test('what the editor has added can still be edited when layers under it are made final', async () => {
  const box = {
    id: 'box',
    kind: 'shape',
    shape: 'rectangle',
    width: 1,
    fill: [0, 0, 0],
    rotation: 0,
    opacity: 1,
  } as const;
  const { doc, page, save } = await opened(drawing);
  const edits = Object.fromEntries(Array.from(readLayerFacts(doc).keys(), key => [key, { flatten: false }]));
  const objects = [{ ...box, rect: [36, 48, 84, 72] as const }];
  const { bytes, picture } = await save([page(0, { objects })], { layerEdits: { s1: edits } });
  expect((await opened(bytes)).page(0).objects).toMatchObject([{ id: 'box' }]);
  expect(picture(1).greys.includes(0)).toBe(true);
});

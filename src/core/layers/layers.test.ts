import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { textAt } from '../pdf/objects';
import { type PDFDict, type PDFDocument, PDFRef } from '../pdf/pdflib';
import type { LayerOrderItem } from './layer';
import { readLayerFacts, readLayerOrder } from './readLayers';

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

const nameOf = (doc: PDFDocument, key: string) =>
  textAt(doc.context.lookup(PDFRef.of(Number.parseInt(key, 10))) as PDFDict, 'Name');

async function layersOf(bytes: Uint8Array) {
  const { doc } = await opened(bytes);
  const tree = (items: LayerOrderItem[]): string =>
    items
      .map(
        item =>
          (item.kind === 'label' ? item.name : nameOf(doc, item.key)) +
          (item.children.length ? `(${tree(item.children)})` : ''),
      )
      .join(' ');
  const facts = Array.from(readLayerFacts(doc), ([key, facts]) => [nameOf(doc, key), facts] as const);
  return {
    order: tree(readLayerOrder(doc) ?? []),
    shown: facts.filter(([, { initial }]) => initial).map(([name]) => name),
    facts,
  };
}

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
    b: '<</Type/OCG/Name(Bb)>>',
  });
  const { bytes } = await (await opened(unlisted, plan('A', '/BaseState/OFF/Order[@a]'))).save([0, 1]);
  expect(await layersOf(bytes)).toMatchObject({ shown: ['Bb'], order: 'Aa Bb' });
});

test('edits count more than the state in the viewer, which counts more than the file', async () => {
  const { doc, save, build } = await opened(
    plan('A', '/OFF[@c]/Locked[@b]/AS[<</Event/Print/Category[/Print]/OCGs[@a]>>]'),
  );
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
  for (const edit of [{ flatten: false }, { mergeInto: b }]) {
    await expect(build(undefined, { layerEdits: { s1: { [a]: edit } } })).rejects.toThrow('ne sait pas encore');
  }
});

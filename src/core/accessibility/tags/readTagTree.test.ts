import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { applyTagEdit } from './applyTagEdit';
import { readTagTree } from './readTagTree';
import type { TagProperties } from './tagTree';

const read = async (objects: Record<string, string>) => readTagTree(await openPdf(handmade('A1 A2', objects)));

test('a structure reads as plain data, and where it is damaged, each element once', async () => {
  const { kids, roleMap } = await read({
    catalog: '/StructTreeRoot<</K[@top @top]/RoleMap<</Titre/H1/A/B/B/A/constructor/P/Odd 3>>>>',
    top: '<</S/Titre/Pg @A1/K[0 @mark 7 0 <</Type/MCR/Pg @A2/MCID 4>> <</Type/MCR/Stm @A1text/MCID 5>> @last @top]>>',
    mark: '<</Type/OBJR/Obj @A2>>',
    last: '<</S/A/Pg @font/C[/Big 2 /L#c3#a9ger]/Alt()/Lang(fr)/T 1/OPdfZone(z1)/A[<</O/Layout>> 0 <</O/Table/ColSpan 2>>]/K[1 <</S 5/K[@top]>>]>>',
  });
  expect(roleMap).toEqual({ Titre: 'H1', A: 'B', B: 'A', constructor: 'P' });
  const odd = { path: [0, 0, 0], role: '?', standard: '?', classes: [], content: [], objects: 0, kids: [] };
  const last = {
    path: [0, 0],
    role: 'A',
    standard: 'A',
    classes: ['Big', 'Léger'],
    content: [],
    objects: 0,
    kids: [odd],
    alt: '',
    lang: 'fr',
    zone: 'z1',
    table: { colSpan: 2 },
  };
  const content = [0, 7, 0].map(mcid => ({ page: 0, mcid }));
  expect(structuredClone(kids)).toStrictEqual([
    {
      path: [0],
      role: 'Titre',
      standard: 'H1',
      classes: [],
      objects: 1,
      kids: [last],
      content: [...content, { page: 1, mcid: 4 }],
    },
  ]);
});

const cell = '/S/#e9tage/ID(a)/Alt(avant)/A[<</O/Layout>> <</O/Table/Scope/Row/Headers[<e9>]/Summary(x)>> 3]';

test.each<[TagProperties, object]>([
  [
    { role: 'étage', alt: ' ', title: ' Été ' },
    { title: 'Été', table: { scope: 'Row', headers: ['é'], summary: 'x' } },
  ],
  [{ table: {} }, { alt: 'avant' }],
  [
    { classes: ['grand', ' '], table: { headers: ['é', ' b '], rowSpan: 2.2, colSpan: 1 } },
    { alt: 'avant', classes: ['grand'], table: { headers: ['é', 'b'], rowSpan: 2 } },
  ],
])('the properties %j are written, and all others stay', async (properties, expected) => {
  const roles = '/RoleMap<</#e9tage/TH>>';
  const doc = await openPdf(handmade('A1', { catalog: `/StructTreeRoot<<${roles}/K<<${cell}>>>>` }));
  await applyTagEdit(doc, { kind: 'properties', path: [0], properties });
  const plain = { path: [0], role: 'étage', standard: 'TH', classes: [], content: [], objects: 0, kids: [] };
  expect(structuredClone(readTagTree(doc).kids)).toStrictEqual([{ ...plain, ...expected }]);
});

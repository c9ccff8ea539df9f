import '../../../../test/engineInNode';
import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { loadPdf } from '../opening/engine';
import { OPS } from '../opening/engineLibrary';
import { inkLayerFilter, layerFilter, type OperationFilter } from './operationFilters';

const SQUARE = '0 0 9 9 re';
/** What paints, by the letter under which the cases name it. */
const PAINTINGS = {
  t: 'BT /F 9 Tf (a) Tj ET',
  r: `q 1 0 0 rg ${SQUARE} f Q`,
  f: `${SQUARE} f`,
  s: `q 1 0 0 rg ${SQUARE} S Q`,
  c: `q 1 0 0 rg ${SQUARE} W f Q`,
  i: 'BI /W 2 /H 1 /BPC 8 /CS /G ID ab EI',
  w: 'q /Faint gs BT /F 9 Tf (a) Tj ET Q',
  g: 'q /Faint gs /Group Do Q',
};

const { pdf, destroy } = await loadPdf(
  handmade('A', {
    Atext: `<<>> stream ${Object.values(PAINTINGS).join(' ')}`,
    resources: '<</Font<</F @font>>/ExtGState<</Faint<</ca 0.3>>>>/XObject<</Group @group>>>>',
    group: `<</Subtype/Form/BBox[0 0 9 9]/Group<</S/Transparency>>>> stream 1 g ${SQUARE} f`,
  }),
);
const list = await (await pdf.getPage(1)).getOperatorList();
await destroy();

const PAINTERS: number[] = [OPS.showText, OPS.constructPath, OPS.paintInlineImageXObject];
const painters = [...list.fnArray.keys()].filter(index => PAINTERS.includes(list.fnArray[index] as number));

test.each<[string, OperationFilter, kept: string]>([
  ['ink', inkLayerFilter(false), 'tcw'],
  ['ink with lines', inkLayerFilter(true), 'tfscw'],
  ['text', layerFilter('text'), 'tcw'],
  ['transparent text', layerFilter('text', true), 'cw'],
  ['all but text', layerFilter('noText'), 'rfscig'],
  ['lines', layerFilter('lines'), 'rfscg'],
  ['transparent lines', layerFilter('lines', true), 'cg'],
  ['all but lines', layerFilter('noLines'), 'tciw'],
])('%s', (_, filter, expected) => {
  const kept = () =>
    Object.keys(PAINTINGS)
      .filter((_, rank) => filter(painters[rank] as number, list))
      .join('');
  // The engine may ask again.
  expect([kept(), kept()]).toEqual([expected, expected]);
});

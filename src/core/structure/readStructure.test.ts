import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { openPdf } from '../pdf/openPdf';
import { readAltTexts } from './readStructure';

test.each([
  ['that the editor has written', '/OPdfAutoTag true', [[1, ['logo']]]],
  ['of another program are its own', '', []],
])('alternative texts %s are read by page, without those of zones', async (_, mark, expected) => {
  const figures = '<</S/Figure/Pg @A2/Alt(logo)>><</S/Figure/Pg @A2/OPdfZone 1/Alt(zone)>>';
  const tree = `/StructTreeRoot<<${mark}/K<</S/Document/K[${figures}]>>>>`;
  const doc = await openPdf(handmade('A1 A2', { catalog: tree }));
  expect([...readAltTexts(doc)]).toEqual(expected);
});

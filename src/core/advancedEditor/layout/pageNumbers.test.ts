import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { textBlocks } from '../../text/lines/textBlocks';
import { readPageText } from '../../text/readPageText';
import { printedNumbers } from './pageNumbers';

test.each([
  ['no page is numbered by the days in the rows of a ledger', ['01', '02', '03'], [undefined, undefined]],
  ['a number that stands alone is that of its page', [''], [1, 2]],
])('%s', async (_, days, expected) => {
  const page = (number: number) => {
    const rows = days.map(day => `0 14 Td (${day ? `${day}/0${number}` : `${number}/2`}) Tj`);
    return `<<>> stream BT /F 10 Tf 20 180 Td (Texte ${'ab'[number - 1]}) Tj 0 -178 Td ${rows.join(' ')} ET`;
  };
  const doc = await openPdf(handmade('A B', { Atext: page(1), Btext: page(2) }));
  const pages = doc.getPages().map(page => ({
    blocks: textBlocks(readPageText(page)),
    geom: { view: [0, 0, 200, 200] as const, rotation: 0 },
    textOf: ({ flowText }: { flowText: string }) => flowText,
  }));
  expect(printedNumbers(pages).map(number => number?.value)).toEqual(expected);
});

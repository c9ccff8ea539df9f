import { expect, test } from 'vitest';
import { evenFont, pageWith, stream } from '../../../../../test/fixtures/textPages';
import { makeEdit } from '../../../../core/text/edits/makeEdit';
import { type TextBlock, textBlocks } from '../../../../core/text/lines/textBlocks';
import { readPageText } from '../../../../core/text/readPageText';
import { leavingLook } from './leavingLook';

test('a bullet of a symbol font is one in any font', () => {
  const F = evenFont({ ToUnicode: stream('1 beginbfchar <78> <F0B7> endbfchar') });
  const [block] = textBlocks(readPageText(pageWith('BT /F 10 Tf (x un) Tj ET', { Font: { F } }))) as [TextBlock];
  expect(leavingLook([])(block, makeEdit(block, undefined, {}), 0).text).toBe('• un');
});

test('letters keep their font on a further page where it is installed', () => {
  const [block] = textBlocks(readPageText(pageWith('BT /F 10 Tf (un) Tj ET'))) as [TextBlock];
  const familyWith = (installed: string[]) =>
    leavingLook(installed)(block, makeEdit(block, undefined, {}), 0).style.family;
  expect([familyWith(['even']), familyWith(['Other'])]).toEqual(['even', 'helvetica']);
});

test('the number of a footnote stays raised, and as small as it is printed', () => {
  const [block] = textBlocks(readPageText(pageWith('BT /F 10 Tf (acte) Tj /F 6.5 Tf 20 3.5 Td (1) Tj ET'))) as [
    TextBlock,
  ];
  const { spans } = leavingLook([])(block, makeEdit(block, undefined, {}), 0);
  expect(spans).toMatchObject([{ start: 4, end: 5, style: { script: 'super' } }]);
  expect(spans[0]?.style.size ?? 10).toBeCloseTo(10);
});

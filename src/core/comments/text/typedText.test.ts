import { expect, test } from 'vitest';
import type { FreeText, RichTextRun } from '../annotation';
import { formatText, replaceText, styleBetween } from './typedText';

const BOX: FreeText = {
  id: 'a',
  author: '',
  created: '',
  modified: '',
  color: [0, 0, 0],
  opacity: 1,
  kind: 'freetext',
  contents: 'abcdef',
  rect: [100, 100, 160, 118],
  rotation: 0,
  fontSize: 10,
};
const bold = (text: string): RichTextRun => ({ text, bold: true });
const plain = (text: string): RichTextRun => ({ text });

test.each<[string, Partial<FreeText>, [number, number], true | undefined, Partial<FreeText>]>([
  ['is bold alone', {}, [2, 4], true, { runs: [plain('ab'), bold('cd'), plain('ef')] }],
  ['is no longer bold', { runs: [bold('abcdef')] }, [0, 4], undefined, { runs: [plain('abcd'), bold('ef')] }],
  [
    'is not bold in a text that is',
    { font: { family: 'times', bold: true } },
    [0, 2],
    undefined,
    { font: { family: 'times', bold: false }, runs: [plain('ab'), bold('cdef')] },
  ],
])('a formatted part %s', (_case, look, [start, end], on, formatted) => {
  const changed = formatText({ ...BOX, ...look }, start, end, { bold: on });
  expect(changed).toMatchObject({ contents: BOX.contents, ...formatted });
  expect(!!styleBetween(changed, start, end).bold).toBe(!!on);
});

test('a text that is no longer bold as a whole has a frame of its new width', () => {
  const whole = replaceText({ ...BOX, font: { family: 'helvetica', bold: true } }, 6, 6, [plain('ghij')]);
  const changed = formatText(whole, 0, 10, { bold: undefined });
  expect(changed.runs).toBeUndefined();
  expect(changed.rect[2]).toBeLessThan(whole.rect[2]);
});

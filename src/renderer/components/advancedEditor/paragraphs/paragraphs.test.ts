import { expect, test } from 'vitest';
import { playWindow } from '../../../../../test/playWindow';
import type { Rect } from '../../../../core/geometry/geometry';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { textBeside } from '../../textEditing/textBeside';
import { EDITOR_TYPING } from './editorTyping';

test.each<[string, number, readonly [number, number], string | undefined]>([
  ['in the margin', 0, [500, 105], 'left'],
  ['between two columns, nearer to the right one', 0, [290, 105], 'right'],
  ['just above the first line', 0, [20, 114], 'left'],
  ['in an empty part of the page', 0, [20, 300], undefined],
  ['beside lines that run upwards', 90, [25, 700], 'left'],
])('a press %s', (_, angle, point, expected) => {
  const placed: { block: TextBlock; box: Rect }[] = [
    { block: { key: 'left', angle, lineSpacing: 12 } as TextBlock, box: [10, 100, 200, 110] },
    { block: { key: 'right', angle, lineSpacing: 12 } as TextBlock, box: [300, 100, 400, 110] },
  ];
  const shown = point[0] === 500 ? placed.slice(0, 1) : placed;
  expect(textBeside(point, shown)?.key).toBe(expected);
});

test('a capital begins a sentence only where that is wanted; line breaks of other systems stay line breaks', () => {
  const { app } = playWindow();
  const typed = (before: string, letters: string) => EDITOR_TYPING.typed?.(app, before, letters);
  expect(typed('Fin. ', 'é')).toBe('é');
  app.set(advancedPrefs, { autoCap: true });
  expect(['Fin. ', 'Fin.', 'Fin ', '', 'a\u000e'].map(before => typed(before, 'é'))).toEqual(['É', 'é', 'é', 'É', 'É']);
  expect(typed('', 'de')).toBe('de');
  expect(EDITOR_TYPING.pasted('a\r\nb\tc\u2028d\u0000')).toBe('a\nb\tc\nd');
});

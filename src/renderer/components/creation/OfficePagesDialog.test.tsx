/*
 * Types page ranges into the dialog, presses Enter and checks what reaches `onConvert`.
 */
import { expect, test, vi } from 'vitest';
import { type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { OfficePagesDialog } from './OfficePagesDialog';

test.each([
  ['1-3, 8, 10-', true],
  ['-4;2', true],
  [' , ', false],
  ['1 2', false],
  ['1-2-3', false],
  ['page 3', false],
])('the pages « %s » can be converted: %s', async (pages, isSound) => {
  const onConvert = vi.fn();
  const dialog = <OfficePagesDialog names={['Rapport.docx']} onConvert={onConvert} onClose={() => {}} />;
  const field = draw(playWindow().app, dialog).querySelector('input') as HTMLInputElement;
  await type(field, pages);
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  // Sound text is passed on once, exactly as typed. Text that is refused must not reach
  // `onConvert` at all: « 1 2 », for instance, lacks its comma.
  expect(onConvert.mock.calls).toEqual(isSound ? [[pages]] : []);
});

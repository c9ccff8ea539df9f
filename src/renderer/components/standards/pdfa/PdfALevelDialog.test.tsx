/*
 * Checks which PDF/A level the dialog proposes after an earlier choice, and that accepting the
 * proposal leaves that choice stored.
 */
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import type { PdfALevel } from '../../../../core/metadata/standard';
import { storedPdfALevel } from '../../../state/standards/pdfaLevel';
import { PdfALevelDialog } from './PdfALevelDialog';

// Attachments move 2b to 3b, 1a to 3a and 4 to 4f; 4f already keeps them.
test.each<[last: PdfALevel, hasAttachments: boolean, proposed: PdfALevel]>([
  ['2b', false, '2b'],
  ['2b', true, '3b'],
  ['1a', true, '3a'],
  ['4', true, '4f'],
  ['4f', true, '4f'],
])('after %s, with attachments: %s, %s is proposed, and not remembered', (last, hasAttachments, proposed) => {
  storedPdfALevel.save(last);
  const { app } = playWindow();
  const onChoose = vi.fn();
  const dialog = draw(app, <PdfALevelDialog hasAttachments={hasAttachments} onChoose={onChoose} onClose={() => {}} />);
  // The last button of the footer is the one that creates the copy.
  dialog.querySelector<HTMLButtonElement>('.dialog-footer button:last-child')?.click();
  expect(onChoose).toHaveBeenCalledWith(proposed);
  // Matters most where last and proposed differ: 2b must not turn into 3b.
  expect(storedPdfALevel.load()).toBe(last);
});

import { expect, test } from 'vitest';
import { canOpenAttachment } from './canOpenAttachment';

test.each([
  ['facture.pdf', [], true],
  ['PLAN.DOCX', [], true],
  ['plan.dwg', [], false],
  ['plan.DWG', ['dwg'], true],
  ['rapport.pdf.exe', [], false],
  ['rapport.exe', ['exe'], false],
  // Some Linux desktops run its command, as Windows does for a shortcut.
  ['rapport.desktop', ['desktop'], false],
  ['rapport.pdf\0.txt', [], false],
  ['pdf', [], false],
  ['rapport.', [''], false],
])('%j with %j added: %s', (name, added, opens) => {
  expect(canOpenAttachment(name, added)).toBe(opens);
});

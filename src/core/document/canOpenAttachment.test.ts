import { expect, test } from 'vitest';
import { canOpenAttachment, parseExtraTypes } from './canOpenAttachment';

test.each([
  ['facture.pdf', [], true],
  ['PLAN.DOCX', [], true],
  ['plan.dwg', [], false],
  ['plan.DWG', ['dwg'], true],
  ['rapport.pdf.exe', [], false],
  ['rapport.exe', ['exe'], false],
  // Python for Windows runs it at a double click.
  ['rapport.pyz', ['pyz'], false],
  // Some Linux desktops run its command, as Windows does for a shortcut.
  ['rapport.desktop', ['desktop'], false],
  ['rapport.pdf\0.txt', [], false],
  ['pdf', [], false],
  ['rapport.', [''], false],
])('%j with %j added: %s', (name, added, opens) => {
  expect(canOpenAttachment(name, added)).toBe(opens);
});

test('of the types that the user adds, those that never open are refused, and those that open anyway dropped', () => {
  expect(parseExtraTypes('DWG; .dxf, *.odg exe pdf dwg ../x')).toEqual({
    types: ['dwg', 'dxf', 'odg'],
    refused: ['exe'],
  });
});

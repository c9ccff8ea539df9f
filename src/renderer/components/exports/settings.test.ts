import { afterEach, expect, test } from 'vitest';
import { loadOfficeSettings } from '../../state/exports/officeExport';
import { loadWordExportSettings, settingsFor } from '../../state/exports/wordExport';

afterEach(() => localStorage.clear());

test.each<[stored: string, expected: object]>([
  ['', { images: true, scanned: 'ocr', language: 'fra', stopPages: 3, layout: 'flow' }],
  ['{"images":', { images: true, stopPages: 3 }],
  ['[]', { colors: 'color' }],
  ['{"layout":"x","colors":"x","encoding":"x","stopPages":42}', { layout: 'flow', colors: 'color', stopPages: 10 }],
  ['{"stopPages":2.5,"images":false,"language":"xyz+fra+fra"}', { stopPages: 3, images: false, language: 'fra' }],
  ['{"stopPages":"abc","scanned":"image","forceOcr":"oui"}', { stopPages: 3, scanned: 'image', forceOcr: false }],
])('settings stored as %s are read as %j', (stored, expected) => {
  localStorage.setItem('quorvin-pdf.wordExport', stored);
  expect(loadWordExportSettings()).toMatchObject(expected);
});

test('a text has no pictures, and each Office format has settings of its own', () => {
  localStorage.setItem('quorvin-pdf.wordExport', '{"scanned":"image"}');
  expect([settingsFor('text').scanned, settingsFor('word').scanned]).toEqual(['ocr', 'image']);
  localStorage.setItem('ostrel.conversion.powerpoint', '{"dpi":1000,"editable":true}');
  expect(loadOfficeSettings('powerpoint')).toMatchObject({ dpi: 150, editable: true });
  expect(loadOfficeSettings('xps')).toMatchObject({ dpi: 150, editable: false });
});

import { expect, test } from 'vitest';
import { searchFilter } from './windowsSearch';

const HANDLER = 'CLSID\\{h}\\PersistentAddinsRegistered\\{89BCB740-6119-101A-BCB7-00DD010655AF}';
const filter = { [HANDLER]: '{f}', 'CLSID\\{f}': 'Filtre PDF' };
const found = { id: '{f}', name: 'Filtre PDF' };

test.each([
  ['by the extension', { '.pdf\\PersistentHandler': '{h}', ...filter }, found],
  [
    'by the kind',
    { '.pdf': 'Lecteur', 'Lecteur\\CLSID': '{k}', 'CLSID\\{k}\\PersistentHandler': '{h}', ...filter },
    found,
  ],
  ['without a name', { '.pdf\\PersistentHandler': '{h}', [HANDLER]: '{f}' }, { id: '{f}', name: '{f}' }],
  ['for properties alone', { '.pdf\\PersistentHandler': '{h}' }, null],
  ['none', { '.pdf': 'Lecteur' }, null],
])('the search filter for PDF files: %s', (_, classes: Record<string, string>, expected) =>
  expect(searchFilter(key => classes[key])).toEqual(expected),
);

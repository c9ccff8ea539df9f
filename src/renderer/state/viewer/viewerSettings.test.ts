/*
 * Checks that stored preferences are read back field by field, with defaults for what is invalid,
 * that a change from another tab is picked up, and which printer is proposed. localStorage is
 * emptied after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { DEFAULT_ACCESSIBILITY, loadAccessibility, parseAccessibility } from '../accessibility';
import { DEFAULT_DOC_OPTIONS, loadDocOptions } from '../files/docOptions';
import { loadPrinterPrefs, proposedPrinter, rememberPrinter, savePrinterProposal } from '../printing';
import { loadLoupePrefs } from './loupe';
import { DEFAULT_RENDER_PREFS, parseRenderPrefs } from './renderPrefs';

afterEach(() => localStorage.clear());

/**
 * Lets loaders that read localStorage themselves share the table with parsers of text.
 */
const stored = (key: string, load: () => object) => (text: string) => {
  localStorage.setItem(key, text);
  return load();
};

// A greekPixels of 1.4 rounds to 1 and is raised to 2, the text "100" becomes a number and is cut
// to 40, while 0 is refused and gives 6.
test.each<[(text: string) => object, string, object]>([
  [
    parseRenderPrefs,
    '{"greekPixels":1.4,"thinLines":1,"textSmoothing":"lcd"}',
    { ...DEFAULT_RENDER_PREFS, greekPixels: 2, textSmoothing: 'lcd' },
  ],
  [
    parseRenderPrefs,
    '{"greekPixels":"100","smoothLines":false}',
    { ...DEFAULT_RENDER_PREFS, greekPixels: 40, smoothLines: false },
  ],
  [parseRenderPrefs, '{"greekPixels":0,"textSmoothing":"soft"}', DEFAULT_RENDER_PREFS],
  [
    parseAccessibility,
    '{"colors":"custom","scope":"some","text":"url(x)"}',
    { ...DEFAULT_ACCESSIBILITY, colors: 'custom' },
  ],
  [
    stored('ostrel.optionsDocument', loadDocOptions),
    '{"askEditable":0,"keepRevisions":"true","imageEditor":42,"proposeClean":"mail"}',
    { ...DEFAULT_DOC_OPTIONS, proposeClean: 'mail' },
  ],
  [stored('ostrel.loupe', loadLoupePrefs), '{"factor":5,"color":"#000000"}', { factor: 3, color: '#000000' }],
])('%#: what makes no sense takes its default', (read, text, expected) => expect(read(text)).toEqual(expected));

test('reading colours chosen in another tab hold here', () => {
  localStorage.setItem('ostrel.accessibilite', '{"colors":"contrast"}');
  // The browser sends this event only to other pages, so the test raises it itself.
  dispatchEvent(new StorageEvent('storage', { key: 'ostrel.accessibilite' }));
  expect(loadAccessibility().colors).toBe('contrast');
});

test('the printer that is proposed', () => {
  const printers = ['Accueil', 'Bureau', 'Cave'].map(name => ({ name, isDefault: name === 'Bureau' }));
  const proposed = (list = printers) => proposedPrinter(list, loadPrinterPrefs());
  rememberPrinter('Cave');
  rememberPrinter('');
  expect(proposed()).toBe('Bureau');
  savePrinterProposal('last');
  // The remembered printer wins while it is listed; without 'Cave' the default 'Bureau' is
  // proposed, then the one left, and nothing for an empty list.
  expect([3, 2, 1, 0].map(count => proposed(printers.slice(0, count)))).toEqual([
    'Cave',
    'Bureau',
    'Accueil',
    undefined,
  ]);
});

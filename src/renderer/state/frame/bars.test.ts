/*
 * Checks the settings of two bars: the quick access buttons of the title bar and the rail. Some
 * tests only compare what a function gives for an input; others save through the real functions
 * and look at localStorage or load the setting again. The last one writes to storage and loads the
 * rail module afresh, as a new start would.
 */
import { expect, test, vi } from 'vitest';
import { COMMAND_IDS } from '../../commands';
import {
  moveQuickTool,
  QUICK_DEFAULT,
  quickLetters,
  readQuickAccess,
  saveQuickAccess,
  withQuickTool,
} from './quickAccess';
import { DEFAULT_RAIL, loadRailPrefs, ownRailPrefs, railFit, saveOwnRailPrefs } from './rail';

// Only a list counts: 'save' as plain text gives the usual bar, while an empty list stays empty.
// Each mode knows its own ids, so 'bold' drops out of the normal bar and 'new' out of the advanced
// one.
test.each([
  [[], { normal: QUICK_DEFAULT, advanced: QUICK_DEFAULT }],
  [
    { normal: 'save', advanced: [] },
    { normal: QUICK_DEFAULT, advanced: [] },
  ],
  [
    { normal: ['print', 'bold', 7, 'toString', 'print', 'new'], advanced: ['new', 'bold'] },
    { normal: ['print', 'new'], advanced: ['bold'] },
  ],
  [{ normal: COMMAND_IDS }, { normal: COMMAND_IDS.slice(0, 40), advanced: QUICK_DEFAULT }],
])('a stored quick access bar is read with care (%#)', (stored, setting) =>
  expect(readQuickAccess(stored)).toEqual(setting),
);

test('the usual bar is not stored, a full one takes no more, and no tool leaves it by its ends', () => {
  saveQuickAccess({ normal: [], advanced: QUICK_DEFAULT });
  expect(localStorage.getItem('ostrel.accesRapide')).toBe('{"normal":[],"advanced":["save","undo","redo"]}');
  // A copy of the usual list counts as usual too, since the lists are compared as text.
  saveQuickAccess({ normal: [...QUICK_DEFAULT], advanced: QUICK_DEFAULT });
  expect(localStorage.getItem('ostrel.accesRapide')).toBeNull();
  expect(withQuickTool(COMMAND_IDS.slice(0, 40), 'quit', true)).toHaveLength(40);
  const moved = [
    moveQuickTool(QUICK_DEFAULT, 'save', -1),
    moveQuickTool(QUICK_DEFAULT, 'save', 1),
    moveQuickTool(QUICK_DEFAULT, 'x', 1),
  ];
  expect(moved.map(String)).toEqual(['save,undo,redo', 'undo,save,redo', 'save,undo,redo']);
});

// Words of one or two letters don't count unless they hold a digit or start with two capitals:
// "MS" stays, "l" goes. "À la" has no word left, so its first two characters stand in.
test.each([
  ['Envoyer par e-mail', 'EP'],
  ['Retoucher l’image', 'RI'],
  ['MS Word', 'MW'],
  ['180°', '1'],
  ['À la', 'À '],
])('the letters of %s are %s', (label, letters) => expect(quickLetters(label)).toBe(letters));

// One pixel less than twelve items need costs two of them, not one: 482 shows 12, 481 shows 10.
test.each([
  [500, 18, 11],
  [482, 12, 12],
  [481, 12, 10],
  [41, 3, 0],
])('a rail %i pixels high shows of %i items %i', (height, count, shown) => expect(railFit(height, count)).toBe(shown));

test('a document keeps its own rail however its path is written, until 200 others have been saved since', () => {
  const own = { hidden: [], right: ['comments'] } as const;
  saveOwnRailPrefs('C:/Dossiers/A.pdf', own);
  saveOwnRailPrefs('/b.pdf', own);
  expect([loadRailPrefs('c:\\dossiers\\a.pdf '), loadRailPrefs('/c.pdf'), loadRailPrefs()]).toEqual([
    own,
    DEFAULT_RAIL,
    DEFAULT_RAIL,
  ]);
  // Saving again makes this file newer than /b.pdf. With the 199 that follow there are 201, and
  // the oldest goes.
  saveOwnRailPrefs('C:/Dossiers/A.pdf', own);
  for (let number = 0; number < 199; number++) saveOwnRailPrefs(`/${number}.pdf`, own);
  expect([ownRailPrefs('C:/Dossiers/A.pdf'), ownRailPrefs('/b.pdf')]).toEqual([own, null]);
});

test('a stored rail loses what does not exist, and the pages never go to the right', async () => {
  localStorage.setItem('ostrel.barreVolets', '{"right":["pages","search","x",null]}');
  // Without this the import could give a module that had read its setting before the line above
  // stored one.
  vi.resetModules();
  expect((await import('./rail')).loadRailPrefs()).toEqual({ hidden: DEFAULT_RAIL.hidden, right: ['search'] });
});

import { afterEach, expect, test, vi } from 'vitest';
import { COMMAND_IDS, COMMANDS } from '../commands';

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

/** What the keys type without Shift, where that matters. */
const AZERTY = new Map([
  ['Digit1', '&'],
  ['Digit6', '-'],
  ['KeyQ', 'a'],
]);

/** Takes the modifiers and the key as typed, "Ctrl Maj _", and the position of the key. */
async function keyboardWith(getLayoutMap: () => Promise<unknown>) {
  vi.resetModules();
  vi.stubGlobal('navigator', { keyboard: { getLayoutMap } });
  const { commandForShortcut } = await import('./shortcuts');
  return (typed: string, code = '') => {
    const words = typed.split(' ');
    const [ctrlKey, shiftKey, altKey, metaKey] = ['Ctrl', 'Maj', 'Alt', 'Win'].map(name => words.includes(name));
    return commandForShortcut(
      new KeyboardEvent('keydown', { key: words.at(-1), code, ctrlKey, shiftKey, altKey, metaKey }),
    );
  };
}

test.each([
  ['Ctrl &', 'Digit1', 'zoom100'],
  ['Ctrl à', 'Digit0', 'zoomPage'],
  ['Ctrl -', 'Digit6', 'zoomOut'],
  ['Ctrl Maj 6', 'Digit6', 'rotateLeft'],
  ['Ctrl a', 'KeyQ', 'selectAll'],
  ['Ctrl A', 'KeyQ', 'selectAll'],
  ['Ctrl Maj A', 'KeyQ', 'deselectAll'],
  ['Ctrl +', 'NumpadAdd', 'zoomIn'],
  ['Ctrl Alt s', 'KeyS', undefined],
  ['Ctrl Alt @', 'Digit0', undefined],
  ['Win Home', 'Home', undefined],
  ['Ctrl Control', 'ControlLeft', undefined],
])('with AZERTY, %s at %s is %s', async (typed, code, id) => {
  expect((await keyboardWith(async () => AZERTY))(typed, code)).toBe(id);
});

test('where the system does not tell the layout, the keys of QWERTY are still found', async () => {
  const press = await keyboardWith(() => Promise.reject(new Error('refused')));
  expect([press('Ctrl Maj _', 'Minus'), press('Ctrl Maj +', 'Equal'), press('Ctrl Maj 6', 'Digit6')]).toEqual([
    'rotateLeft',
    'rotateRight',
    undefined,
  ]);
});

test('each shortcut of the table can be pressed, and belongs to one command', async () => {
  const press = await keyboardWith(async () => AZERTY);
  const keys = { Suppr: 'Delete', Début: 'Home', Fin: 'End', 'Pg préc': 'PageUp', 'Pg suiv': 'PageDown' };
  for (const id of COMMAND_IDS) {
    for (const text of COMMANDS[id].keys ?? []) {
      const typed = Object.entries(keys).reduce((text, [name, key]) => text.replace(name, key), text);
      expect(press(typed.replace(/(?<=Ctrl|Maj|Alt)\+/g, ' ')), text).toBe(id);
    }
  }
});

test.each([
  ['fr', 'Enregistrer sous (Ctrl+Maj+S)', 'Annuler (Ctrl+Z)', '100 % (Ctrl+1)\nTaille réelle.'],
  ['de', 'Speichern unter (Strg+Umschalt+S)', 'Rückgängig (Strg+Z)', '100 % (Strg+1)\nOriginalgröße.'],
])('tooltips in %s', async (language, ...texts) => {
  vi.resetModules();
  localStorage.setItem('ostrel.langue', language);
  const { tooltip } = await import('../commands');
  expect([tooltip('saveAs'), tooltip('undo'), tooltip('zoom100')]).toEqual(texts);
});

import { COMMAND_IDS, COMMANDS, type CommandId } from '../commands';

declare global {
  interface Navigator {
    keyboard?: { getLayoutMap?(): Promise<Layout> };
  }
}

/** What the key at each position types without Shift. */
type Layout = Pick<ReadonlyMap<string, string>, 'get'>;

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'shiftKey' | 'altKey' | 'metaKey'>;

const KEY_NAMES = new Map([
  ['Delete', 'Suppr'],
  ['Home', 'Début'],
  ['End', 'Fin'],
  ['PageUp', 'Pg préc'],
  ['PageDown', 'Pg suiv'],
]);

const QWERTY: Layout = new Map([
  ['Minus', '-'],
  ['Equal', '='],
  ...[...'0123456789'].map(digit => [`Digit${digit}`, digit] as const),
]);

const BY_SHORTCUT = new Map(
  COMMAND_IDS.flatMap(id => COMMANDS[id].keys?.map(text => [text.toUpperCase(), id] as const) ?? []),
);

let layout: Layout | undefined;
navigator.keyboard?.getLayoutMap?.().then(
  answer => {
    layout = answer;
  },
  () => undefined, // most shortcuts do without it
);

/**
 * Letters follow the keyboard's layout. Digits and signs are also found where the layout needs Shift for them, or
 * where Shift makes another sign of them: with AZERTY, Ctrl and "&" is "Ctrl+1".
 */
export function commandForShortcut(press: KeyPress): CommandId | undefined {
  // Combinations with the Windows key are the system's.
  if (press.metaKey) return undefined;
  return [press.key, press.shiftKey && layout?.get(press.code), QWERTY.get(press.code)]
    .map(key => (key ? BY_SHORTCUT.get(withModifiers(press, key).toUpperCase()) : undefined))
    .find(Boolean);
}

const withModifiers = ({ ctrlKey, shiftKey, altKey }: KeyPress, key: string) =>
  [ctrlKey && 'Ctrl', shiftKey && 'Maj', altKey && 'Alt', KEY_NAMES.get(key) ?? key].filter(Boolean).join('+');

import { latin1Bytes } from '../../pdf/strings';
import { bracketedDigits } from '../../text/raisedDigits';
import { wpCharacter } from './charsets';

const PLAIN = /^[ -,.-~]*$/;

/** What the character sets lack, though they hold its like. */
const ALIKE: Readonly<Record<string, string>> = {
  '\u2010': '-',
  '\u2011': '-',
  '\u2007': '\xa0',
  '\u202f': '\xa0',
  φ: 'ϕ',
  '∗': '*',
  '☐': '□',
  // Ticked boxes, and the arrows of forms.
  ...Object.fromEntries([...'✓✔☑✗✘✖☒'].map(sign => [sign, '×'])),
  '▶': '▸',
  '►': '▸',
  '◀': '◂',
  '◄': '◂',
  '▲': '▴',
  '▼': '▾',
};

const CODES: Readonly<Record<string, number>> = { '-': 0xa9, '\n': 0x0a, '\t': 0x20, '\xa0': 0xa0, '\xad': 0xac };

/** A text as the document area holds it. What WordPerfect doesn't know loses its accents, or becomes a question mark. */
export function wpdText(text: string): Uint8Array {
  return PLAIN.test(text) ? latin1Bytes(text) : Uint8Array.from([...bracketedDigits(text)].flatMap(bytesOf));
}

function bytesOf(original: string): number | readonly number[] {
  const character = ALIKE[original] ?? original;
  const code = CODES[character];
  if (code !== undefined) return code;
  if (/[ -~]/.test(character)) return character.charCodeAt(0);
  if (/[\t\n]/.test(character)) return 0x20;
  // Control characters, and those that are never seen.
  if (/[\p{Cc}\p{Default_Ignorable_Code_Point}]/u.test(character)) return [];
  const place = wpCharacter(character);
  if (place) return [0xc0, place[1], place[0], 0xc0];
  const letters = character.normalize('NFKD').replace(/\p{M}/gu, '');
  return /^[ -~]+$/.test(letters) ? [...wpdText(letters)] : 0x3f;
}

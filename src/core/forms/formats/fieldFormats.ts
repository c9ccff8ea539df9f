// What may be typed into a field and how it is shown. In a file this is three scripts, which call the form functions
// that PDF readers provide. They are only recognised here, never run.
import { compact } from '../../../shared/compact';

export interface NumberFormat {
  decimals: number;
  /** 0 "1,234.56", 1 "1234.56", 2 "1.234,56", 3 "1234,56", 4 "1'234.56". */
  separators: number;
  /** Both are for negative numbers. */
  parentheses: boolean;
  red?: true;
  currency: string;
  currencyBefore: boolean;
}

export type InputFormat =
  | { kind: 'date' | 'time'; pattern: string }
  /** The first three are French, "zip4" and "ssn" of the United States. */
  | { kind: 'phone' | 'zip' | 'nir' | 'zip4' | 'ssn' | 'email' }
  | { kind: 'mask'; mask: string }
  | { kind: 'number'; format: NumberFormat; min?: number; max?: number };

export const PHONE_MASK = '99 99 99 99 99';
export const ZIP_MASK = '99999';
export const NIR_MASK = '9 99 99 OO 999 999 99';

// The two checks that the editor writes itself, in French in every language.
const NIR_SCRIPT = String.raw`var s = event.value.replace(/[\s.-]/g, "").toUpperCase(); if (s) { var n = s.slice(0, 13).replace("2A", "19").replace("2B", "18"); var r = 0; for (var i = 0; i < n.length; i++) r = (r * 10 + Number(n.charAt(i))) % 97; if (!/^[1-478]\d{4}(\d{2}|2[AB])\d{8}$/.test(s) || 97 - r != Number(s.slice(13))) { app.alert("Numéro de sécurité sociale invalide : " + event.value); event.rc = false; } }`;
const EMAIL_SCRIPT = String.raw`if (event.value && !/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(event.value)) { app.alert("Adresse e-mail invalide : " + event.value); event.rc = false; }`;

const unescaped = (text: string) => text.replace(/\\(.)/g, '$1');

const NUMBER_FORMAT =
  /AFNumber_Format\s*\(\s*(\d+)\s*,\s*(\d)\s*,\s*(\d)\s*,\s*\d\s*,\s*(?:"([^"\n\r]*)"|'([^'\n\r]*)')\s*,\s*(true|false)\s*\)/;

export function parseFormatScript(script: string): NumberFormat | null {
  const [call, decimals, separators, negative, inDouble, inSingle, before] = NUMBER_FORMAT.exec(script) ?? [];
  if (!call) return null;
  return compact({
    decimals: Math.min(Number(decimals), 10),
    separators: Number(separators) <= 4 ? Number(separators) : 0,
    parentheses: negative === '2' || negative === '3',
    red: negative === '1' || negative === '3' || undefined,
    currency: unescaped(inDouble ?? inSingle ?? '').trim(),
    currencyBefore: before === 'true',
  });
}

/** The arguments of a script that is one call of a function, and nothing else. */
const argumentsOf = (name: string, script: string) =>
  new RegExp(String.raw`^${name}\s*\(((?:"(?:[^"\\]|\\.)*"|[^"()])*)\)\s*;?$`).exec(script.trim())?.[1]?.trim();

function textArgumentOf(name: string, script: string) {
  const quoted = /^"(.*)"$/.exec(argumentsOf(name, script) ?? '')?.[1];
  return quoted && unescaped(quoted);
}

/** Null unless all three scripts are accounted for: a check of the author's own must not pass for a format of ours. */
export function parseFormatScripts(keystroke: string, format: string, validate: string): InputFormat | null {
  const calls = (name: string, script: string) => !script.trim() || argumentsOf(name, script) !== undefined;
  const check = validate.trim();

  const number =
    calls('AFNumber_Format', format) && calls('AFNumber_Keystroke', keystroke) && parseFormatScript(format);
  if (number && calls('AFRange_Validate', check)) {
    const [hasMin, min, hasMax, max] = argumentsOf('AFRange_Validate', check)?.split(/\s*,\s*/) ?? [];
    const bound = (has?: string, value?: string) => (has === 'true' ? Number(value) : undefined);
    return compact({ kind: 'number', format: number, min: bound(hasMin, min), max: bound(hasMax, max) });
  }

  const mask = format.trim() ? undefined : textArgumentOf('AFSpecial_KeystrokeEx', keystroke);
  if (mask === NIR_MASK && check === NIR_SCRIPT) return { kind: 'nir' };
  if (check) return check === EMAIL_SCRIPT && !keystroke.trim() && !format.trim() ? { kind: 'email' } : null;
  if (mask)
    return mask === PHONE_MASK ? { kind: 'phone' } : mask === ZIP_MASK ? { kind: 'zip' } : { kind: 'mask', mask };

  for (const [kind, name] of [
    ['date', 'AFDate'],
    ['time', 'AFTime'],
  ] as const) {
    const pattern = calls(`${name}_KeystrokeEx`, keystroke) && textArgumentOf(`${name}_FormatEx`, format);
    if (pattern) return { kind, pattern };
  }
  const special = calls('AFSpecial_Keystroke', keystroke) && argumentsOf('AFSpecial_Format', format);
  return special === '1' ? { kind: 'zip4' } : special === '3' ? { kind: 'ssn' } : null;
}

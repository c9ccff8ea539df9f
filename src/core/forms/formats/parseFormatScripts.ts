import { compact } from '../../../shared/compact';
import { NUMBERED_PATTERNS } from './datePattern';
import { type InputFormat, NIR_MASK, type NumberFormat, PHONE_MASK, ZIP_MASK } from './fieldFormats';
import { EMAIL_SCRIPT, NIR_SCRIPT } from './formatScripts';
import { readCall, type ScriptCall } from './scriptCall';

const NUMBER_FORMAT =
  /AFNumber_Format\s*\(\s*\d+\s*,\s*\d\s*,\s*\d\s*,\s*\d\s*,\s*(?:"[^"\n\r]*"|'[^'\n\r]*')\s*,\s*(?:true|false)\s*\)/;

/** Of what the number functions are called with, the fourth says nothing. */
function numberFormat([decimals, separators, negative, , currency = '', before]: ScriptCall['args']): NumberFormat {
  return compact({
    decimals: Math.min(Math.max(Math.floor(Number(decimals)) || 0, 0), 10),
    separators: [0, 1, 2, 3, 4].find(style => style === separators) ?? 0,
    parentheses: negative === 2 || negative === 3,
    red: negative === 1 || negative === 3 || undefined,
    currency: String(currency).trim(),
    currencyBefore: before === true,
  });
}

/** The first call of `AFNumber_Format`, whatever stands around it. */
export function parseFormatScript(script: string): NumberFormat | null {
  const call = readCall(NUMBER_FORMAT.exec(script)?.[0] ?? '');
  return call ? numberFormat(call.args) : null;
}

/** A pattern or a mask. Longer ones are none, and would take long for each answer. */
const isPattern = (arg: unknown): arg is string => typeof arg === 'string' && arg.length > 0 && arg.length <= 100;

const SPECIALS = ['usZip', 'zip4', 'usPhone', 'ssn'] as const;

/** The format that one call asks for. Readers have a function to check keys and one to show the answer for each. */
function formatOfCall({ name, args }: ScriptCall): InputFormat | null {
  const [first, , third] = args;
  const [, family, isExtended] = /^AF(Number|Percent|Date|Time|Special)_(?:Format|Keystroke)(Ex)?$/.exec(name) ?? [];
  switch (family) {
    case 'Number':
      return { kind: 'number', format: numberFormat(args) };
    case 'Percent': {
      const { decimals, separators } = numberFormat(args);
      return { kind: 'percent', decimals, separators, ...(third === true && { signBefore: true }) };
    }
    case 'Date':
    case 'Time': {
      const kind = family === 'Date' ? 'date' : 'time';
      const pattern = typeof first === 'number' ? NUMBERED_PATTERNS[kind][first] : first;
      return isPattern(pattern) ? { kind, pattern } : null;
    }
    case 'Special': {
      if (!isExtended) {
        const kind = SPECIALS[Number(first)];
        return kind ? { kind } : null;
      }
      if (!isPattern(first)) return null;
      return first === PHONE_MASK
        ? { kind: 'phone' }
        : first === ZIP_MASK
          ? { kind: 'zip' }
          : { kind: 'mask', mask: first };
    }
    default:
      return null;
  }
}

/** Null unless all three scripts are accounted for: a check of the author's own must not pass for a format of ours. */
export function parseFormatScripts(keystroke: string, format: string, validate: string): InputFormat | null {
  const check = validate.trim();
  const calls = [format, keystroke].filter(script => script.trim());
  const found = calls.map(script => {
    const call = readCall(script);
    return call ? formatOfCall(call) : null;
  });
  const [shown, typed = shown] = found;
  if (!shown) return check === EMAIL_SCRIPT && !calls.length ? { kind: 'email' } : null;
  if (shown.kind !== typed?.kind) return null;
  if (!check) return shown;
  if (check === NIR_SCRIPT) return shown.kind === 'mask' && shown.mask === NIR_MASK ? { kind: 'nir' } : null;

  const range = readCall(check);
  if (range?.name !== 'AFRange_Validate' || (shown.kind !== 'number' && shown.kind !== 'percent')) return null;
  const [hasMin, min, hasMax, max] = range.args;
  const bound = (has: unknown, value: unknown) => (has === true ? Number(value) : undefined);
  return compact({ ...shown, min: bound(hasMin, min), max: bound(hasMax, max) });
}

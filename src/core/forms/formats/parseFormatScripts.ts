import { compact } from '../../../shared/compact';
import { NUMBERED_PATTERNS } from './datePattern';
import { type InputFormat, NIR_MASK, type NumberFormat, PHONE_MASK, ZIP_MASK } from './fieldFormats';
import { EMAIL_SCRIPT, NIR_SCRIPT } from './formatScripts';
import { readCall, type ScriptCall, unescaped } from './scriptCall';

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

const SPECIALS = ['usZip', 'zip4', 'usPhone', 'ssn'] as const;

/** The format that one call asks for. Readers have a function to check keys and one to show the answer for each. */
function formatOfCall({ name, args }: ScriptCall, script: string): InputFormat | null {
  const [first, second, third] = args;
  const [, family, isExtended] = /^AF(Number|Percent|Date|Time|Special)_(?:Format|Keystroke)(Ex)?$/.exec(name) ?? [];
  switch (family) {
    case 'Number': {
      const format = parseFormatScript(script.replace('_Keystroke', '_Format'));
      return format && { kind: 'number', format };
    }
    case 'Percent': {
      if (typeof first !== 'number' || typeof second !== 'number') return null;
      const [decimals, separators] = [Math.min(Math.max(Math.floor(first), 0), 10), second];
      return { kind: 'percent', decimals, separators, ...(third === true && { signBefore: true }) };
    }
    case 'Date':
    case 'Time': {
      const kind = family === 'Date' ? 'date' : 'time';
      const pattern = typeof first === 'number' ? NUMBERED_PATTERNS[kind][first] : first;
      return typeof pattern === 'string' && pattern ? { kind, pattern } : null;
    }
    case 'Special': {
      if (!isExtended) {
        const kind = SPECIALS[Number(first)];
        return kind ? { kind } : null;
      }
      if (typeof first !== 'string' || !first) return null;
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
    return call ? formatOfCall(call, script) : null;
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

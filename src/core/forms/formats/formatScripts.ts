// The scripts that give a field its format in other readers.
import { type InputFormat, NIR_MASK, type NumberFormat, PHONE_MASK, ZIP_MASK } from './fieldFormats';

// These two checks have no function of their own. They are in French in every language.
export const NIR_SCRIPT = String.raw`var s = event.value.replace(/[\s.-]/g, "").toUpperCase(); if (s) { var n = s.slice(0, 13).replace("2A", "19").replace("2B", "18"); var r = 0; for (var i = 0; i < n.length; i++) r = (r * 10 + Number(n.charAt(i))) % 97; if (!/^[1-478]\d{4}(\d{2}|2[AB])\d{8}$/.test(s) || 97 - r != Number(s.slice(13))) { app.alert("Numéro de sécurité sociale invalide : " + event.value); event.rc = false; } }`;
export const EMAIL_SCRIPT = String.raw`if (event.value && !/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(event.value)) { app.alert("Adresse e-mail invalide : " + event.value); event.rc = false; }`;

export interface FormatScripts {
  keystroke?: string;
  format?: string;
  validate?: string;
}

/** A text as a script writes it. */
export const quote = (text: string) => `"${text.replace(/["\\]/g, '\\$&')}"`;

export function formatArgs({ decimals, separators, parentheses, red, currency, currencyBefore }: NumberFormat): string {
  const negative = (parentheses ? 2 : 0) + (red ? 1 : 0);
  const beside = JSON.stringify(currency && (currencyBefore ? currency : ` ${currency}`));
  return [decimals, separators, negative, 0, beside, currencyBefore].join(', ');
}

export const formatScript = (format: NumberFormat) => `AFNumber_Format(${formatArgs(format)});`;
export const keystrokeScript = (format: NumberFormat) => `AFNumber_Keystroke(${formatArgs(format)});`;

const SPECIALS = { usZip: 0, zip4: 1, usPhone: 2, ssn: 3 } as const;

export function formatScripts(format: InputFormat): FormatScripts {
  const mask = (mask: string) => ({ keystroke: `AFSpecial_KeystrokeEx(${quote(mask)});` });
  const both = (name: string, args: string, ending = '') => ({
    keystroke: `AF${name}_Keystroke${ending}(${args});`,
    format: `AF${name}_Format${ending}(${args});`,
  });
  switch (format.kind) {
    case 'date':
      return both('Date', quote(format.pattern), 'Ex');
    case 'time':
      return both('Time', quote(format.pattern), 'Ex');
    case 'phone':
      return mask(PHONE_MASK);
    case 'zip':
      return mask(ZIP_MASK);
    case 'nir':
      return { ...mask(NIR_MASK), validate: NIR_SCRIPT };
    case 'mask':
      return mask(format.mask);
    case 'usZip':
    case 'zip4':
    case 'usPhone':
    case 'ssn':
      return both('Special', String(SPECIALS[format.kind]));
    case 'number':
      return { ...both('Number', formatArgs(format.format)), ...range(format) };
    case 'percent':
      return {
        ...both('Percent', [format.decimals, format.separators, ...(format.signBefore ? [true] : [])].join(', ')),
        ...range(format),
      };
    case 'email':
      return { validate: EMAIL_SCRIPT };
    default:
      return {};
  }
}

const range = ({ min, max }: { min?: number; max?: number }) =>
  min === undefined && max === undefined
    ? {}
    : { validate: `AFRange_Validate(${[min !== undefined, min ?? 0, max !== undefined, max ?? 0].join(', ')});` };

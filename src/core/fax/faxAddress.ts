// A fax leaves as an e-mail: the fax service has an address for each number, of which the user gives the template.

export interface FaxRecipient {
  /** May be empty. */
  name: string;
  /** As typed. */
  number: string;
}

const MOST_FORMATS = 20;

/** A "(0)" after the code of a country is for calls within it. Only Italy always dials it. */
const DOMESTIC_ZERO = /^(\s*(?:\+|00)\s*(?!39)\d[^(]*)\(0\)/;

/** The digits, after the "+" of a country. */
export function cleanFaxNumber(number: string): string {
  const digits = number.replace(DOMESTIC_ZERO, '$1').replace(/\D/g, '');
  return digits && number.trim().startsWith('+') ? `+${digits}` : digits;
}

/** Null when template and number make no whole address. */
export function faxAddress(template: string, { name, number }: FaxRecipient): string | null {
  const cleaned = cleanFaxNumber(number);
  if (!cleaned || !template.includes('{numero}')) return null;
  const values = { numero: cleaned, nom: name.trim().replace(/\s+/g, '.') };
  const address = template.trim().replace(/\{(numero|nom)\}/g, (_, key: keyof typeof values) => values[key]);
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address) ? address : null;
}

export const faxTemplateValid = (template: string) =>
  faxAddress(template, { name: 'Nom', number: '0123456789' }) !== null;

/** The templates that the user keeps. Older settings have none but the current one. */
export function readFaxFormats(stored: unknown, template: string): string[] {
  const formats = Array.isArray(stored) ? stored.filter(format => typeof format === 'string') : [template];
  const valid = formats.map(format => format.trim()).filter(faxTemplateValid);
  return [...new Set(valid)].slice(0, MOST_FORMATS);
}

type Formats = readonly string[];

export function addFaxFormat(formats: Formats, template: string): Formats {
  const added = template.trim();
  const fits = faxTemplateValid(added) && !formats.includes(added) && formats.length < MOST_FORMATS;
  return fits ? [...formats, added] : formats;
}

export function replaceFaxFormat(formats: Formats, index: number, template: string): Formats {
  const changed = template.trim();
  const isElsewhere = formats.some((format, at) => format === changed && at !== index);
  return index in formats && faxTemplateValid(changed) && !isElsewhere ? formats.with(index, changed) : formats;
}

export const removeFaxFormat = (formats: Formats, index: number): Formats => formats.filter((_, at) => at !== index);

import { coreLocale, t } from '../i18n';
import type { SignatureLookOptions } from './request';

/** What there is to show of a signature. */
export interface SignatureLines {
  name: string;
  email?: string;
  date?: Date;
  reason?: string;
  location?: string;
}

export interface SignatureLine {
  text: string;
  bold: boolean;
}

/** What a visible signature says, line by line: in the file and in its preview. */
export function previewLines(look: SignatureLookOptions, values: SignatureLines): SignatureLine[] {
  const name = values.name.trim() || 'Signataire';
  const [reason, location] = [values.reason?.trim(), values.location?.trim()];
  // These words are part of the document, which stays as it is when the program speaks another language.
  const captioned = (caption: string, text: string) => (look.captions ? `${caption} : ${text}` : text);
  const regular = (text: string | false | undefined) => (text ? [{ text, bold: false }] : []);
  return [
    ...regular(look.label && t('Signé numériquement par')),
    ...(look.name ? [{ text: name, bold: true }] : []),
    ...regular(look.distinguishedName && captioned('Nom distinctif', distinguishedName(name, values.email))),
    ...regular(look.date && values.date && captioned('Date', displayDate(values.date))),
    ...regular(look.reason && reason && captioned('Motif', reason)),
    ...regular(look.location && location && captioned('Lieu', location)),
  ];
}

const distinguishedName = (name: string, email = '') => [`CN=${name}`, ...(email ? [`E=${email}`] : [])].join(', ');

export const displayDate = (date: Date) =>
  t('{toLocaleDateString} à {toLocaleTimeString}', {
    toLocaleDateString: date.toLocaleDateString(coreLocale(), { day: '2-digit', month: '2-digit', year: 'numeric' }),
    toLocaleTimeString: date.toLocaleTimeString(coreLocale(), { hour: '2-digit', minute: '2-digit' }),
  });

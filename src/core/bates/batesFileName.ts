import { batesRange } from '../decorations/bates';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import { allowedInNames } from '../document/outputs';

/** Of a PDF: its first and its last number, such as "VEXA-000001 - VEXA-000012.pdf". */
export function batesFileName(settings: HeaderFooterSettings, pagesBefore: number, pageCount: number) {
  const { first, last } = batesRange(settings, pagesBefore, pageCount);
  const numbers = pageCount > 1 ? [first, last] : [first];
  return `${numbers.map(number => allowedInNames(number).trim()).join(' - ')}.pdf`;
}

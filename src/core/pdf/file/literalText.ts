import { type Literal, type LiteralDict, pdfName } from '../objects';
import { PDFNumber, PDFObject } from '../pdflib';
import { type Reference, serialise } from './serialise';

/** What `serialise` writes of the object that the library would make of it. */
export function literalText(literal: Literal, reference: Reference): string {
  if (typeof literal === 'string') return pdfName(literal).asString();
  if (typeof literal === 'number') return numberText(literal);
  if (literal instanceof PDFObject) return serialise(literal, reference);
  if (Array.isArray(literal)) {
    let text = '[';
    for (let index = 0; index < literal.length; index++) {
      text += `${index ? ' ' : ''}${literalText(literal[index], reference)}`;
    }
    return `${text}]`;
  }
  if (typeof literal !== 'object' || !literal) return String(literal ?? null);
  return `<<${entriesText(literal as LiteralDict, reference)}>>`;
}

export function entriesText(entries: LiteralDict, reference: Reference): string {
  let text = '';
  for (const key in entries) {
    const value = entries[key];
    if (value !== undefined) text += `/${key} ${literalText(value, reference)}`;
  }
  return text;
}

/** Script writes others with an exponent, which PDF doesn't know. */
const isPlain = (number: number) =>
  Number.isSafeInteger(number) || (Math.abs(number) > 1e-6 && Math.abs(number) < 1e15);

const numberText = (number: number) =>
  isPlain(number) ? String(number) : serialise(PDFNumber.of(number), () => undefined);

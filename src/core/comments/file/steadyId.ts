import { nameAt, numbersAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';

const KEYS = ['NM', 'T', 'CreationDate', 'Contents'];

/**
 * For what another program has written: the same in every window, however often its file is opened and saved, so that
 * participants of a review speak of the same comment. `kind` is "opdf" or "opdf-rep".
 */
export function steadyId(kind: string, dict: PDFDict) {
  const place = (numbersAt(dict, 'Rect') ?? []).map(side => Math.round(side ?? 0));
  const text = JSON.stringify([nameAt(dict, 'Subtype'), place, ...KEYS.map(key => textAt(dict, key) ?? '')]);
  // Two of 32 bits: thousands of comments must differ.
  let [a, b] = [0x811c9dc5, 0x9e3779b9];
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    a = Math.imul(a ^ code, 0x01000193);
    b = Math.imul(b ^ code, 0x85ebca6b) ^ (b >>> 13);
  }
  return `${kind}-${[a, b].map(half => (half >>> 0).toString(16).padStart(8, '0')).join('')}`;
}

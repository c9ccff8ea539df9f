import { dictAt, textAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { walkTags } from './walkTags';

/** The tag around all others is among the first. */
const OUTERMOST = 5;

/** What a file's tags say of its language, where its catalog says nothing. */
export function languageOfTags(catalog: PDFDict): string | undefined {
  const root = dictAt(catalog, 'StructTreeRoot');
  let rank = 0;
  if (root)
    for (const { element } of walkTags(root)) {
      const language = textAt(element, 'Lang');
      if (language || ++rank > OUTERMOST) return language;
    }
  return undefined;
}

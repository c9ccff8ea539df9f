import { refsFrom } from './cleanup';
import { dictAt } from './objects';
import { type PDFDocument, PDFRef } from './pdflib';
import { namePairs, type TreePair, writeNameTree } from './trees';

/** What its pages show and lead to. */
export const shownIn = (doc: PDFDocument) =>
  refsFrom(
    doc.context,
    doc.getPages().map(page => page.node),
  );

/**
 * Some programs also list the look of a stamp by name, where it would outlive the stamp. Few files have such a list: which
 * looks are gone is only worked out for them.
 */
export function dropNamedLooks({ catalog }: PDFDocument, findGone: () => (look: PDFRef) => boolean) {
  const names = dictAt(catalog, 'Names');
  const looks = namePairs(dictAt(names, 'AP'));
  if (!names || looks.length === 0) return;
  const isGone = findGone();
  const stays = ([, look]: TreePair) => !(look instanceof PDFRef && isGone(look));
  if (!looks.every(stays)) writeNameTree(names, 'AP', looks.filter(stays));
}

import { refsFrom } from '../pdf/cleanup';
import {
  asDict,
  asName,
  deleteEntries,
  dictAt,
  dictsAt,
  entriesOf,
  nameAt,
  nameText,
  oneOrManyAt,
  storedEntries,
} from '../pdf/objects';
import { PDFArray, PDFDict, type PDFDocument, type PDFObject, PDFPageLeaf, PDFRef } from '../pdf/pdflib';
import { structureRoot } from './mergeStructure';
import { walkTags } from './walkTags';

/**
 * For a file of which pages were left out. Takes out of the attributes of its tags (ISO 32000-1, 14.7.5) what only those
 * pages used: the classes that no element names any more, and the fonts that some writers note there.
 */
export function dropStrayAttributes(out: PDFDocument) {
  const root = structureRoot(out);
  if (!root) return;
  const elements = Array.from(walkTags(root), ({ element }) => element);
  const classes = dictAt(root, 'ClassMap');
  const used = new Set(elements.flatMap(element => oneOrManyAt(element, 'C').map(asName)));
  deleteEntries(classes, ...entriesOf(classes).flatMap(([name]) => (used.has(name) ? [] : name)));

  const { context } = out;
  let shown: ReadonlySet<PDFRef> | undefined;
  const isOnPage = (font: PDFRef) => {
    shown ??= refsFrom(
      context,
      out.getPages().map(page => page.node),
      object => object instanceof PDFPageLeaf,
    );
    return shown.has(font);
  };
  const isFont = (ref: PDFRef) => nameAt(asDict(context.lookup(ref)), 'Type') === 'Font';
  // Most are names and numbers, of which a long document has a hundred thousand.
  const mayLead = (value: PDFObject) =>
    value instanceof PDFRef || value instanceof PDFArray || value instanceof PDFDict;
  const leadsAstray = (value: PDFObject) =>
    mayLead(value) &&
    Array.from(refsFrom(context, [value], object => object instanceof PDFPageLeaf)).some(
      ref => isFont(ref) && !isOnPage(ref),
    );
  const attributes = [
    ...entriesOf(classes).flatMap(([name]) => dictsAt(classes, name)),
    ...elements.flatMap(element => dictsAt(element, 'A')),
  ];
  for (const dict of new Set(attributes)) {
    const astray = Array.from(storedEntries(dict)).filter(([, value]) => leadsAstray(value));
    deleteEntries(dict, ...astray.map(([key]) => nameText(key)));
  }
}

import { KIND_LABELS } from '../../comments/labels';
import { french, t } from '../../i18n';
import { dictAt, entryAt, nameAt, pdfName, setEntry, textAt } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import type { PageElements } from './pageElements';

const ALT = pdfName('Alt');

/** `linkText` gives what a link says of itself. */
export function annotationElement(
  page: PageElements,
  role: 'Annot' | 'Form' | 'Link',
  ref: PDFRef,
  annotation: PDFDict,
  linkText: (link: PDFDict) => PDFObject,
): PDFRef {
  const { report } = page.tree;
  const element = page.annotation(role, ref);
  if (role === 'Form') {
    report.fields++;
    nameField(annotation);
  } else if (role === 'Link') {
    report.links++;
    element.dict.set(ALT, linkText(annotation));
  } else {
    report.annotations++;
    const said = textAt(annotation, 'Contents')?.trim() && entryAt(annotation, 'Contents');
    element.dict.set(ALT, said || hexText(t(kindOf(annotation))));
  }
  return element.ref;
}

/** Of a comment that says nothing. */
const kindOf = (comment: PDFDict) => KINDS[nameAt(comment, 'Subtype') ?? ''] ?? french('Commentaire');

const KINDS: Readonly<Record<string, string>> = {
  Highlight: KIND_LABELS.highlight,
  Underline: KIND_LABELS.underline,
  Squiggly: KIND_LABELS.underline,
  StrikeOut: KIND_LABELS.strikeout,
  Text: KIND_LABELS.note,
  Caret: KIND_LABELS.caret,
  FreeText: KIND_LABELS.freetext,
  Square: KIND_LABELS.rectangle,
  Circle: KIND_LABELS.ellipse,
  Line: KIND_LABELS.line,
  Ink: KIND_LABELS.ink,
  Stamp: KIND_LABELS.stamp,
  Polygon: KIND_LABELS.polygon,
  PolyLine: KIND_LABELS.polyline,
  FileAttachment: french('Pièce jointe'),
};

/** What a screen reader says of a field is its tooltip. */
function nameField(widget: PDFDict) {
  const field = entryAt(widget, 'T') ? widget : dictAt(widget, 'Parent');
  const name = textAt(field, 'T');
  if (field && name && !textAt(field, 'TU')?.trim()) setEntry(field, 'TU', hexText(readableName(name)));
}

/** "dateNaissance" and "date_naissance" are both read as "Date naissance". */
export function readableName(name: string): string {
  const words = name
    .replace(/([a-zà-ÿ])([A-Z])/g, '$1 $2')
    .replace(/[_.-]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1);
}

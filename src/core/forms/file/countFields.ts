import { annotations } from '../../pdf/annotations';
import type { Pause } from '../../pdf/file/readFile';
import { inheritedAt, itemsAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { withPauses } from '../../pdf/steps';
import { findNodes, formOf, isSignature, terminals } from './fieldTree';
import { fieldFlags, fieldType } from './fieldType';
import { findFields } from './formFields';

export interface FieldCounts {
  /** Of all that are no signatures. */
  fieldCount: number;
  /** Of those that wait for an answer. */
  fillableCount: number;
  /** Of all that are signatures, made or not. */
  signatureFieldCount: number;
  /** Of those that were really made. */
  signatureCount: number;
}

const waits = (field: PDFDict) => !['signature', 'button'].includes(fieldType(field)) && !fieldFlags(field)('readOnly');

export async function countFields(doc: PDFDocument, pause: Pause = () => undefined): Promise<FieldCounts> {
  const form = formOf(doc);
  const listed = await withPauses(findNodes(doc.context, itemsAt(form, 'Fields')), pause);
  const fields = terminals(listed).map(({ dict }) => dict);
  const signatures = fields.filter(isSignature);
  let others = fields.filter(field => !isSignature(field));
  // The pages may still have those that the form has lost. To look for them in each file would take too long.
  if (form && !others.length) {
    const found = await withPauses(findFields(doc), pause);
    others = found.map(({ dict }) => dict).filter(field => !isSignature(field));
  }
  return {
    fieldCount: others.length,
    fillableCount: others.filter(waits).length,
    signatureFieldCount: signatures.length,
    signatureCount: signatures.filter(field => inheritedAt(field, 'V')).length,
  };
}

/** Of the signatures, those that are seen on these pages. */
export function signaturesOn(doc: PDFDocument, pageIndexes: Iterable<number>): number {
  const pages = doc.getPages();
  const shown = Array.from(new Set(pageIndexes), index => pages[index] ?? []).flat();
  const fields = shown.flatMap(annotations).filter(({ dict }) => isSignature(dict));
  return new Set(fields.flatMap(({ dict }) => inheritedAt(dict, 'V') ?? [])).size;
}

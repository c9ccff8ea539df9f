import { annotations } from '../../pdf/annotations';
import type { Pause } from '../../pdf/file/readFile';
import { inheritedAt, itemsAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { type Steps, withPauses } from '../../pdf/steps';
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
  const counts = await withPauses(countAll(terminals(listed)), pause);
  if (!form || counts.fieldCount) return counts;
  // The pages may still have those that the form has lost. To look for them in each file would take too long.
  const lost = await withPauses(countAll(await withPauses(findFields(doc), pause)), pause);
  return { ...counts, fieldCount: lost.fieldCount, fillableCount: lost.fillableCount };
}

function* countAll(fields: readonly { dict: PDFDict }[]): Steps<FieldCounts> {
  const counts = { fieldCount: 0, fillableCount: 0, signatureFieldCount: 0, signatureCount: 0 };
  for (const { dict } of fields) {
    if (isSignature(dict)) {
      counts.signatureFieldCount++;
      if (inheritedAt(dict, 'V')) counts.signatureCount++;
    } else {
      counts.fieldCount++;
      if (waits(dict)) counts.fillableCount++;
    }
    yield;
  }
  return counts;
}

/** Of the signatures, those that are seen on these pages. */
export function signaturesOn(doc: PDFDocument, pageIndexes: Iterable<number>): number {
  const pages = doc.getPages();
  const shown = Array.from(new Set(pageIndexes), index => pages[index] ?? []).flat();
  const fields = shown.flatMap(annotations).filter(({ dict }) => isSignature(dict));
  return new Set(fields.flatMap(({ dict }) => inheritedAt(dict, 'V') ?? [])).size;
}

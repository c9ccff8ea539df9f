import { entryAt, setEntry } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { findBroken } from '../findBroken';
import { inspect } from '../inspection/inspection';
import { attachmentRules } from '../rules/attachmentRules';
import { layerRules } from '../rules/layerRules';
import { declareStandards } from './declareStandards';

/** As it is once it declares PDF/UA, with the names that this asks for and nobody sees. Whether it may is another question. */
export async function settleAsAccessible(doc: PDFDocument) {
  const seen = inspect(doc);
  for (const rules of [...layerRules, ...attachmentRules]) await rules.mend(seen, 'UA-1', {});
  declareStandards(doc, { isPdfUa: true });
}

/** Answers whether the document declares PDF/UA now: not when it breaks one of its rules. */
export async function declareAccessible(doc: PDFDocument): Promise<boolean> {
  const { catalog } = doc;
  const before = entryAt(catalog, 'Metadata');
  await settleAsAccessible(doc);
  const mayDeclare = findBroken(inspect(doc), 'UA-1').every(({ isDoubtful }) => isDoubtful);
  if (!mayDeclare) setEntry(catalog, 'Metadata', before);
  return mayDeclare;
}

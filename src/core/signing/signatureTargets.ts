import { fieldFlags } from '../forms/file/fieldType';
import { certificationLevel, isVisible, rectOf, signatureFieldsOf } from '../forms/signatureFields';
import { PasswordError } from '../pdf/encryption/passwordError';
import { openedEncryption, openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import type { SignatureTargets } from './request';

const NOTHING: SignatureTargets = { fields: [], certification: null, signatures: 0, encrypted: false };

/** Never fails: who signs a file that can't be read is told so then. */
export async function signatureTargets(pdf: Uint8Array): Promise<SignatureTargets> {
  try {
    return targetsIn(await openPdf(pdf));
  } catch (error) {
    return { ...NOTHING, encrypted: error instanceof PasswordError };
  }
}

export function targetsIn(doc: PDFDocument): SignatureTargets {
  if (openedEncryption(doc)) return { ...NOTHING, encrypted: true };
  const fields = signatureFieldsOf(doc);
  return {
    fields: fields.flatMap(({ name, field, places: [{ widget, page }], signed }) => {
      const rect = rectOf(widget.dict);
      const isFree = !signed && !fieldFlags(field.dict)('readOnly');
      return isFree && page !== null && isVisible(rect) ? [{ name, page, rect }] : [];
    }),
    certification: certificationLevel(doc),
    signatures: fields.filter(({ signed }) => signed).length,
    encrypted: false,
  };
}

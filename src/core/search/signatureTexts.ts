import { t } from '../i18n';
import { asName, asText, dictAt, objectAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import type { PDFDict } from '../pdf/pdflib';
import { readEncryption } from '../protection/encryptionInfo';
import { signatureFieldsOf } from '../signing/signatureFields';
import { pdfDate } from './pdfDate';

/** What the signatures of a file say, to be searched. Only their names when the file can't be read. */
export async function signaturesOf(bytes: Uint8Array, names: readonly string[]): Promise<readonly string[]> {
  try {
    if (await readEncryption(bytes)) return names;
    const doc = await openPdf(bytes);
    return signatureFieldsOf(doc).map(({ name, field }) => [name, ...said(dictAt(field.dict, 'V'))].join(' — '));
  } catch {
    return names;
  }
}

function said(signature: PDFDict | undefined): string[] {
  const text = (key: string) => {
    const value = objectAt(signature, key);
    return asText(value) ?? asName(value) ?? '';
  };
  const who = text('Name');
  const date = pdfDate(text('M'))?.toLocaleDateString('fr-FR', { day: '2-digit', month: '2-digit', year: 'numeric' });
  return [who && t('signé par {who}', { who }), text('Reason'), text('Location'), date ?? ''].filter(Boolean);
}

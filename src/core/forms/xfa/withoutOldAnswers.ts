import { dictAt } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { type Protection, saveProtected } from '../../protection/saveProtected';
import { signatureFieldsOf } from '../signatureFields';

/**
 * A form as the rendering engine has saved it, which writes the answers behind the old file. It is written anew, so that
 * nobody finds those that were there before; unless that would end its signatures, or the rights by which its author lets
 * other readers save it.
 */
export async function withoutOldAnswers(
  filled: Uint8Array,
  password: string,
  protection: Protection,
): Promise<Uint8Array> {
  const doc = await openPdf(filled, password);
  const isVouchedFor = !!dictAt(doc.catalog, 'Perms') || signatureFieldsOf(doc).some(({ signed }) => signed);
  return isVouchedFor ? filled : saveProtected(doc, protection);
}

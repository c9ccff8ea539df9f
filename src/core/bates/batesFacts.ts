import { reasonOf } from '../../shared/reasonOf';
import { requireRights } from '../batch/building/openBatchFile';
import { t } from '../i18n';
import { CertificateError } from '../pdf/encryption/certificateError';
import { PasswordError } from '../pdf/encryption/passwordError';
import { openedEncryption, openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';

/** What takes numbers. */
export interface NumberedPages {
  /** 0 for what can't be numbered: it takes no numbers. */
  pages: number;
  /** Why it can't be numbered, as the end of a sentence. */
  trouble?: string;
}

/** What is known of a file that is to be numbered. */
export interface BatesFacts extends NumberedPages {
  /** Of a portfolio, how many PDFs are in it. */
  portfolio?: number;
  /** All of these together. */
  inside?: NumberedPages;
}

/** Of a file, or of the PDFs in it. */
export const numberedPages = (facts: BatesFacts, portfolios: boolean): NumberedPages =>
  (portfolios && facts.portfolio && facts.inside) || facts;

/** `look` sees a file that can be numbered. */
export async function countPages(bytes: Uint8Array, look?: (doc: PDFDocument) => void): Promise<NumberedPages> {
  try {
    const doc = await openPdf(bytes);
    await requireRights(openedEncryption(doc), '', { toPdf: true });
    look?.(doc);
    return { pages: doc.getPageCount() };
  } catch (error) {
    return { pages: 0, trouble: describe(error) };
  }
}

function describe(error: unknown) {
  if (error instanceof CertificateError)
    return t(
      'chiffré pour certaines personnes : ouvrez-le dans l’éditeur, avec le certificat de l’une d’elles, pour le traiter',
    );
  if (error instanceof PasswordError)
    return t('protégé par un mot de passe : ouvrez-le dans l’éditeur pour le traiter');
  return reasonOf(error);
}

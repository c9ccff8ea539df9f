import { t } from '../../i18n';
import { mendPageTree } from '../../pdf/file/mendPageTree';
import { readFile } from '../../pdf/file/readFile';
import { openedEncryption, openPdf } from '../../pdf/openPdf';
import type { PDFDocument } from '../../pdf/pdflib';
import { PasswordError } from '../../protection/passwordError';
import { CertificateError } from '../../protection/people/certificateError';
import { requireRights } from '../building/openFile';

/** What takes numbers. */
export interface NumberedPages {
  /** 0 where they can't be counted. */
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

/** A file counts in full, whether it can be numbered or not. `look` sees one that can. */
export async function countPages(bytes: Uint8Array, look?: (doc: PDFDocument) => void): Promise<NumberedPages> {
  let pages = 0;
  try {
    const doc = await openPdf(bytes);
    pages = doc.getPageCount();
    await requireRights(openedEncryption(doc), '', { toPdf: true });
    look?.(doc);
    return { pages };
  } catch (error) {
    const isLocked = error instanceof PasswordError;
    return { pages: isLocked ? await countLocked(bytes).catch(() => 0) : pages, trouble: describe(error) };
  }
}

function describe(error: unknown) {
  if (error instanceof CertificateError)
    return t(
      'chiffré pour certaines personnes : ouvrez-le dans l’éditeur, avec le certificat de l’une d’elles, pour le traiter',
    );
  if (error instanceof PasswordError)
    return t('protégé par un mot de passe : ouvrez-le dans l’éditeur pour le traiter');
  return error instanceof Error ? error.message : String(error);
}

/** Many protected files say it all the same. */
async function countLocked(bytes: Uint8Array) {
  const { context, unlock } = await readFile(bytes);
  unlock(undefined);
  return (await mendPageTree(context, false, () => undefined))?.pages ?? 0;
}

// What a file of the list is, before it is combined. It runs in a worker: there may be hundreds.

import { mayBePortfolio, portfolioPdfs, readPortfolio } from '../../../../core/attachments/readPortfolio';
import { type PageSize, pageSize } from '../../../../core/geometry/pageSize';
import { CertificateError } from '../../../../core/pdf/encryption/certificateError';
import { PasswordError } from '../../../../core/pdf/encryption/passwordError';
import { isRestricted } from '../../../../core/pdf/encryption/permissions';
import { openedEncryption, openPdf } from '../../../../core/pdf/openPdf';
import { pageRotation, visibleBox } from '../../../../core/pdf/pageBoxes';
import { reasonOf } from '../../../../shared/reasonOf';
import { handOver } from '../../../pdf/workers/handOver';
import type { PageSide } from '../../../pdf/workers/workerMessages';

/** A PDF attached to a portfolio. */
interface PortfolioPart {
  name: string;
  bytes: Uint8Array;
  /** Within the portfolio. */
  folder?: string;
}

export interface FileFacts {
  /** How many. Absent where the file could not be opened. */
  pages?: number;
  /** The engine would need long to tell those of thousands of pages. */
  sizes?: readonly PageSize[];
  /** What is missing: the password that opens it, the certificate, or the password that lifts what its author forbids. */
  lock?: 'opening' | 'certificate' | 'rights' | undefined;
  /** Why it can't be read. */
  damage?: string | undefined;
  /** The PDFs of a portfolio: they are what the user means by it. */
  parts?: readonly PortfolioPart[];
}

/** Each file is forgotten once it is read. */
export const createFactsReader = ({ files }: PageSide) => ({
  async read(name: string, password?: string) {
    const bytes = files.get(name) ?? new Uint8Array();
    files.delete(name);
    return handOver(await readFileFacts(bytes, password));
  },
});

export async function readFileFacts(bytes: Uint8Array, password?: string): Promise<FileFacts> {
  try {
    const doc = await openPdf(bytes, password);
    const isPortfolio = mayBePortfolio(bytes) && readPortfolio(doc);
    const parts = isPortfolio ? await portfolioPdfs(bytes) : null;
    if (parts?.length)
      return { parts: parts.map(({ name, bytes, folder }) => ({ name, bytes, ...(folder && { folder }) })) };
    const sizes = doc.getPages().map(page => pageSize(visibleBox(page), pageRotation(page)));
    return { pages: sizes.length, sizes, lock: isRestricted(openedEncryption(doc)?.rights) ? 'rights' : undefined };
  } catch (error) {
    if (error instanceof CertificateError) return { lock: 'certificate' };
    if (error instanceof PasswordError) return { lock: 'opening' };
    return { damage: reasonOf(error) };
  }
}

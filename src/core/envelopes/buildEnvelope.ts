import { joinBytes } from '../../shared/joinBytes';
import { mimeOf } from '../attachments/mimeOf';
import { defaultPortfolioLayout } from '../attachments/portfolio';
import { writeAttachments } from '../attachments/writeAttachments';
import { writePortfolio } from '../attachments/writePortfolio';
import { newDocument } from '../creation/newDocument';
import { EMPTY_INFO } from '../document/extras';
import { t } from '../i18n';
import { writeInfo } from '../metadata/storedInfo';
import { keyInPassword } from '../pdf/encryption/keyAsPassword';
import { openedEncryption, openPdf } from '../pdf/openPdf';
import { pageAlone, restOfPage } from '../pdf/pageAlone';
import type { PDFDocument } from '../pdf/pdflib';
import { saveProtected } from '../protection/saveProtected';
import type { DocumentSecurity } from '../protection/security';
import { drawCover } from './drawCover';
import type { EnvelopeOptions, EnvelopeRequest, Piece } from './envelope';

/** A PDF that carries files of any kind, encrypted with `security`: by password, or for people (`lockForPeople`). */
export async function buildEnvelope(
  request: EnvelopeRequest,
  security: DocumentSecurity | null,
  { kind, look, cover, layout }: EnvelopeOptions = { kind: 'envelope' },
): Promise<Uint8Array> {
  const { files } = request;
  const isPortfolio = kind === 'portfolio';
  if (files.length === 0) {
    throw new Error(
      isPortfolio ? t('aucun fichier à mettre dans le porte-documents') : t('aucun fichier à mettre dans l’enveloppe'),
    );
  }
  const heading = isPortfolio ? t('Porte-documents') : t('Enveloppe sécurisée');
  const firstPage = isPortfolio && cover === 'firstFile' ? await firstPageOf(files) : undefined;
  const out = firstPage ?? (await newDocument());
  // The password of an encryption for people is none that anyone types.
  const hasPassword = !!security?.userPassword && !keyInPassword(security.userPassword);
  if (!firstPage) await drawCover(out, { request, heading, hasPassword }, look);

  const description = isPortfolio ? t('Fichier du porte-documents') : t('Pièce de l’enveloppe sécurisée');
  const written = files.map(({ name, bytes, mimeType = mimeOf(name), folder, values }) => ({
    name,
    bytes,
    mimeType,
    description,
    ...(isPortfolio && { folder, values }),
  }));
  if (isPortfolio) writePortfolio(out, written, layout ?? defaultPortfolioLayout(files.some(({ folder }) => folder)));
  else writeAttachments(out, written);

  const info = {
    ...EMPTY_INFO,
    title: request.title.trim() || heading,
    author: request.sender.trim(),
    subject: heading,
    displayTitle: true,
    pageMode: 'UseAttachments',
  } as const;
  writeInfo(out, EMPTY_INFO, info, new Date());
  return saveProtected(out, { security, passwords: [] });
}

/**
 * The first page of the first PDF, as a document. Nothing when that is damaged or protected: its page would lie open.
 */
async function firstPageOf(files: readonly Piece[]): Promise<PDFDocument | undefined> {
  const file = files.find(({ name }) => /\.pdf$/i.test(name));
  if (!file) return undefined;
  try {
    const source = await openPdf(file.bytes);
    if (openedEncryption(source)) return undefined;
    const { file: page, start, begun } = await pageAlone(source, source.getPage(0));
    const alone = await openPdf(joinBytes(page));
    return await openPdf(joinBytes([...start, await restOfPage(alone, begun)]));
  } catch {
    return undefined;
  }
}

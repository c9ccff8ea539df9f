import { noteEvent } from '../../activityNotes';
import type { DocumentSource } from './source';

/** Some programs add the name of the document to their own. */
const softwareName = (value: unknown) =>
  (typeof value === 'string' ? value : '')
    .replace(/\p{Cc}/gu, ' ')
    .replace(/\s[-–]\s.*\.[\p{L}\p{N}]{2,5}\b.*$/u, '')
    .trim()
    .slice(0, 80);

/** A line in the journal that says what kind of file it is, and nothing of its content. It never fails. */
export async function noteDocumentFacts({ pdf, signatureCount, encryption }: DocumentSource) {
  try {
    const [metadata, marks] = await Promise.all([pdf.getMetadata(), pdf.getMarkInfo().catch(() => null)]);
    const info = metadata.info as Readonly<Record<string, unknown>>;
    const [producer, creator] = [softwareName(info.Producer), softwareName(info.Creator)];
    const facts = [
      `${pdf.numPages} page(s)`,
      typeof info.PDFFormatVersion === 'string' && `PDF ${info.PDFFormatVersion}`,
      marks?.Marked && 'balisé',
      info.IsAcroFormPresent && 'formulaire',
      info.IsXFAPresent && 'formulaire XFA',
      signatureCount > 0 && `${signatureCount} signature(s)`,
      encryption && 'protégé',
      producer && `producteur « ${producer} »`,
      creator && creator !== producer && `créateur « ${creator} »`,
    ];
    noteEvent('document', facts.filter(Boolean).join(' · '));
  } catch {
    // The document has been closed meanwhile.
  }
}

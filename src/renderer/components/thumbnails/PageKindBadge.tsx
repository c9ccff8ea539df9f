/*
 * Labels the thumbnail of a page that was recognised or still needs it. The words of a recognition
 * come with the page and decide at once; otherwise an effect asks in its turn, and its answer is
 * kept as state.
 */
import { useEffect, useState } from 'react';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { inTurn } from '../../pdf/drawing/inTurn';
import { needsRecognition, pageTextInfo } from '../../pdf/reading/pageText';

const KINDS = {
  recognised: [t('OCR'), t('Page numérisée : texte reconnu (OCR), cherchable et copiable')],
  scan: [
    t('Image'),
    t('Page numérisée : image sans texte (Reconnaître le texte pour pouvoir le chercher et le copier)'),
  ],
  text: [
    t('Non reconnu'),
    t('Texte non reconnu, en tout ou en partie (Reconnaître le texte pour pouvoir le chercher et le copier)'),
  ],
} as const;

/** After all pictures. */
const RANK = 10_000;

/** Says that the text of a page has to be recognised, or was. */
export function PageKindBadge({ page: { pageIndex, ocrWords }, source }: Omit<LayerProps, 'scale'>) {
  const [unread, setUnread] = useState<'scan' | 'text'>();

  useEffect(() => {
    const leaving = new AbortController();
    // The answer for the former page must not stand while the new one is awaited.
    setUnread(undefined);
    inTurn(
      () => RANK,
      leaving.signal,
      async () => {
        if (!(await needsRecognition(source, pageIndex))) return;
        const { unreadable } = await pageTextInfo(source.pdf, pageIndex);
        // A single unreadable piece makes it 'text'; with none the page is a scan.
        if (!leaving.signal.aborted) setUnread(unreadable.length ? 'text' : 'scan');
      },
    ).catch(() => {}); // no badge then
    return () => leaving.abort();
  }, [source, pageIndex]);

  // Recognised words win over whatever the effect found.
  const kind = ocrWords.length ? 'recognised' : unread;
  if (!kind) return null;
  const [label, title] = KINDS[kind];
  return (
    <span className="thumb-badge" title={title}>
      {label}
    </span>
  );
}

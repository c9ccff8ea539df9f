import { useEffect, useState } from 'react';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { inTurn } from '../../pdf/drawing/inTurn';
import { needsRecognition } from '../../pdf/reading/pageText';

/** After all pictures. */
const RANK = 10_000;

/** Says that a page is a scan, and whether its text was recognised. */
export function PageKindBadge({ page: { pageIndex, ocrWords }, source }: Omit<LayerProps, 'scale'>) {
  const [isScan, setIsScan] = useState(false);

  useEffect(() => {
    const leaving = new AbortController();
    setIsScan(false);
    inTurn(
      () => RANK,
      leaving.signal,
      async () => {
        const isScan = await needsRecognition(source, pageIndex);
        if (!leaving.signal.aborted) setIsScan(isScan);
      },
    ).catch(() => {}); // no badge then
    return () => leaving.abort();
  }, [source, pageIndex]);

  if (!ocrWords.length && !isScan) return null;
  const [label, title] = ocrWords.length
    ? [t('OCR'), t('Page numérisée : texte reconnu (OCR), cherchable et copiable')]
    : [t('Image'), t('Page numérisée : image sans texte (Reconnaître le texte pour pouvoir le chercher et le copier)')];
  return (
    <span className="thumb-badge" title={title}>
      {label}
    </span>
  );
}

/*
 * Shows a PDF one page at a time, drawing each when it is asked for. The number of pages comes
 * with the first picture, so the buttons appear only after it, and only for more than one page.
 */
import { useEffect, useState } from 'react';
import { t } from '../../../i18n';
import { type RenderedPage, renderPdfPage } from '../../../pdf/pictures/renderPdfPage';
import { IconButton } from '../../kit/controls/Button';
import { Picture } from './Picture';
import { NO_PREVIEW } from './previewContents';

const WIDTH = 520;

/** One page at a time. */
export function PdfPages({ bytes }: { bytes: Uint8Array }) {
  const [number, setNumber] = useState(1);
  const [page, setPage] = useState<RenderedPage>();
  const [hasFailed, setHasFailed] = useState(false);
  // The former page isn't cleared, so its picture stays until the next arrives, while the label
  // already has the new number.
  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    setHasFailed(false);
    renderPdfPage(bytes, number, WIDTH, signal).then(
      page => signal.aborted || setPage(page),
      () => signal.aborted || setHasFailed(true),
    );
    // Runs on each change of page too: paging quickly from 1 to 3, a late page 2 can't replace
    // page 3.
    return () => leaving.abort();
  }, [bytes, number]);

  // Counts as a single page until one is drawn. If a later page fails, the count is still known
  // and the buttons stay.
  const count = page?.pageCount ?? 1;
  const label = t('Page {n} sur {count}', { n: number, count });
  return (
    <>
      {count > 1 && (
        <div className="file-preview-pages">
          <IconButton
            icon="chevronLeft"
            label={t('Page précédente')}
            disabled={number === 1}
            onClick={() => setNumber(number - 1)}
          />
          {label}
          <IconButton
            icon="chevronRight"
            label={t('Page suivante')}
            disabled={number === count}
            onClick={() => setNumber(number + 1)}
          />
        </div>
      )}
      {hasFailed ? (
        <p className="hint">{NO_PREVIEW}</p>
      ) : page ? (
        <Picture image={page.image} alt={label} />
      ) : (
        <p className="hint">{t('Lecture…')}</p>
      )}
    </>
  );
}

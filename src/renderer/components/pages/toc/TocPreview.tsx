import { useEffect, useEffectEvent, useState } from 'react';
import type { TocOrder } from '../../../../core/pages/toc/buildToc';
import { t } from '../../../i18n';
import { buildTocInWorker } from '../../../pdf/building/tocInWorker';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { type LoadedPdf, loadPdf } from '../../../pdf/opening/engine';
import { PageCanvas } from '../../kit/pages/PageCanvas';

const WIDTH = 340;
/** Of the window, what the rest of the dialog needs. */
const ROUND_ABOUT = 240;
const PATIENCE_MS = 250;

interface Shown extends LoadedPdf {
  pageCount: number;
}

interface TocPreviewProps {
  /** Nothing while the bookmarks are being read. */
  order: TocOrder | undefined;
  onTrouble(text: string): void;
}

/** The first page of the table as it will be. */
export function TocPreview({ order, onTrouble }: TocPreviewProps) {
  const [shown, setShown] = useState<Shown>();
  const tell = useEffectEvent(onTrouble);

  useEffect(() => {
    if (!order) return;
    const left = new AbortController();
    async function draw(order: TocOrder) {
      try {
        const { bytes, pageCount } = await buildTocInWorker({ ...order, firstPage: true }, left.signal);
        const loaded = await loadPdf(bytes, undefined, { shared: true });
        if (left.signal.aborted) await loaded.destroy();
        else setShown({ ...loaded, pageCount });
      } catch (error) {
        if (!left.signal.aborted) tell(describeLoadError(error));
      }
    }
    const timer = setTimeout(draw, PATIENCE_MS, order);
    return () => {
      clearTimeout(timer);
      left.abort();
    };
  }, [order]);
  useEffect(() => () => void shown?.destroy(), [shown]);

  const size = shown?.sizes[0];
  if (!shown || !size) return <p className="hint">{t('Aperçu…')}</p>;
  const [x1, y1, x2, y2] = size.view;
  return (
    <>
      <div role="img" aria-label={t('Aperçu de la première page de la table')}>
        <PageCanvas
          pdf={shown.pdf}
          pageIndex={0}
          size={size}
          rotation={0}
          scale={Math.min(WIDTH / (x2 - x1), (innerHeight - ROUND_ABOUT) / (y2 - y1))}
        />
      </div>
      <p className="hint">{t('{pageCount} page(s)', { pageCount: shown.pageCount })}</p>
    </>
  );
}

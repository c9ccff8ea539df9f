import { type ReactNode, useMemo, useState } from 'react';
import type { WatermarkSettings } from '../../../../core/decorations/watermark';
import { watermarksAmong } from '../../../../core/decorations/watermarksOn';
import type { Rect } from '../../../../core/document/geometry';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { WatermarkPreview } from '../WatermarkPreview';
import { BlankPagePreview } from './BlankPagePreview';

type Overlay = (view: Rect, rotation: number) => ReactNode;

/** The pages that the watermark is for. */
export interface WatermarkPages {
  count: number;
  /** The page that is shown first, from 1. */
  current: number;
  title: string;
  /** Draws a page, from 1, with this over it. */
  render(page: number, width: number, overlay: Overlay): ReactNode;
}

const PREVIEW_WIDTH = 230;
const NO_PAGES: Omit<WatermarkPages, 'render'> = { count: 12, current: 1, title: '' };

interface WatermarkPagePreviewProps {
  /** The main one comes first. */
  items: readonly [WatermarkSettings, ...WatermarkSettings[]];
  preview?: WatermarkPages | undefined;
}

/** Any page with its watermarks. Those under its content are shown over it too, and so are those for paper alone. */
export function WatermarkPagePreview({ items, preview }: WatermarkPagePreviewProps) {
  const { current, title, ...pages } = preview ?? NO_PAGES;
  const count = Math.max(1, pages.count);
  const [page, setPage] = useState(clamp(current, 1, count));
  const ctx = useMemo(() => ({ page, pages: count, title, date: new Date() }), [page, count, title]);
  const overlay: Overlay = (view, rotation) =>
    watermarksAmong(items, page).map((w, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing else, and keep no state
      <WatermarkPreview key={index} {...{ w, view, rotation, ctx }} />
    ));
  return (
    <section className="watermark-preview" aria-label={t('Aperçu du filigrane')}>
      {preview ? (
        preview.render(page, PREVIEW_WIDTH, overlay)
      ) : (
        <BlankPagePreview width={PREVIEW_WIDTH} overlay={overlay} />
      )}
      <input
        type="range"
        aria-label={t('Page de l’aperçu')}
        min={1}
        max={count}
        value={page}
        disabled={count < 2}
        onChange={({ target }) => setPage(Number(target.value))}
      />
      <p className="hint">
        {preview
          ? t('Page {page} sur {count}', { page, count })
          : t('Page {page} sur {count} (page blanche)', { page, count })}
      </p>
    </section>
  );
}

import { useMemo, useState } from 'react';
import type { WatermarkSettings } from '../../../../core/decorations/watermark';
import { watermarksAmong } from '../../../../core/decorations/watermarksOn';
import type { Rect } from '../../../../core/geometry/geometry';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { PagePreview, type PreviewPages } from '../PagePreview';
import { WatermarkPreview } from '../WatermarkPreview';
import { BlankPagePreview } from './BlankPagePreview';

const ROOM = { width: 230, height: 326 };
const BLANK_PAGES: PreviewPages = {
  count: 12,
  current: 1,
  title: '',
  render: (_, { width }, overlay) => <BlankPagePreview width={width} overlay={overlay} />,
};

interface WatermarkPagePreviewProps {
  /** The main one comes first. */
  items: readonly [WatermarkSettings, ...WatermarkSettings[]];
  /** Of the document, if there is one. */
  pages?: PreviewPages | undefined;
}

/** Any page with its watermarks. Those under its content are shown over it too, and so are those for paper alone. */
export function WatermarkPagePreview({ items, pages = BLANK_PAGES }: WatermarkPagePreviewProps) {
  const { count, current, title } = pages;
  const [chosen, setPage] = useState(current);
  const page = clamp(chosen, 1, count);
  const ctx = useMemo(() => ({ page, pages: count, title, date: new Date() }), [page, count, title]);
  const overlay = (view: Rect, rotation: number) =>
    watermarksAmong(items, page).map((w, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing else, and keep no state
      <WatermarkPreview key={index} {...{ w, view, rotation, ctx }} />
    ));
  return (
    <PagePreview
      label={t('Aperçu du filigrane')}
      count={count}
      page={page}
      onPage={setPage}
      height={ROOM.height}
      caption={pages === BLANK_PAGES ? t('Page {page} sur {count} (page blanche)', { page, count }) : undefined}
    >
      {pages.render(page, ROOM, overlay)}
    </PagePreview>
  );
}

import './PagePreview.css';
import type { ReactNode } from 'react';
import type { Rect, Size } from '../../../core/geometry/geometry';
import { t } from '../../i18n';
import { PageSlider } from '../kit/controls/PageSlider';

/** SVG in page space. */
export type Overlay = (view: Rect, rotation: number) => ReactNode;

/** The pages that a header or watermark is for. */
export interface PreviewPages {
  count: number;
  /** The page that is shown first, from 1. */
  current: number;
  title: string;
  /** Draws a page, from 1, with this over it. */
  render(page: number, room: Size, overlay: Overlay): ReactNode;
}

interface PagePreviewProps extends Pick<PreviewPages, 'count'> {
  label: string;
  /** From 1. */
  page: number;
  onPage(page: number): void;
  /** In pixels, or as style sheets write it. Kept for every page, so that the slider stays where it is. */
  height: number | string;
  /** In place of the page's number. */
  caption?: string | undefined;
  children: ReactNode;
}

/** A page with what a dialog is about to draw on it, and the way to the others. */
export const PagePreview = ({ label, count, page, onPage, height, caption, children }: PagePreviewProps) => (
  <section className="decorated-page" aria-label={label}>
    <div style={{ height }}>{children}</div>
    <PageSlider {...{ count, page, onPage }} />
    <p className="hint">{caption ?? t('Page {page} sur {count}', { page, count })}</p>
  </section>
);

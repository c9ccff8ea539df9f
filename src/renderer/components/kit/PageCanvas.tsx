import './PageCanvas.css';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { PageRef } from '../../../core/document/pageRef';
import { displaySize, type PageSize } from '../../../core/document/pageSize';
import { t } from '../../i18n';
import { useLook } from '../../pdf/drawing/look';
import { type DrawingState, showPage } from '../../pdf/drawing/showPage';
import { type PageView, usePageView } from '../../pdf/pageView';
import type { DocumentSource } from '../../pdf/source';
import { usePixelRatio } from './usePixelRatio';

interface Shown {
  /** Pixels per point. */
  scale: number;
  /** A long list says which of its pages are near its view: only those are drawn. */
  near?: boolean;
  /** A thumbnail: it is drawn after the pages that are read. */
  minor?: boolean;
  /** Over the picture. */
  children?: ReactNode;
}

interface PageCanvasProps extends Shown, PageView {
  size: PageSize;
  /** Added to the page's own. */
  rotation: number;
}

/** The one thing that shows a page, in a box of its size. */
export function PageCanvas(props: PageCanvasProps) {
  const { pdf, pageIndex, contentConfig, size, rotation, scale, near = true, minor, children } = props;
  const holder = useRef<HTMLDivElement>(null);
  const [state, setState] = useState<DrawingState>('waiting');
  const look = useLook();
  const pixelRatio = usePixelRatio();

  // Before the paint: a picture that is kept comes with its box.
  useLayoutEffect(() => {
    if (!holder.current) return;
    const view = { pdf, pageIndex, contentConfig };
    return showPage(holder.current, { view, size, rotation, scale, pixelRatio, look, near, minor }, setState);
  }, [pdf, pageIndex, contentConfig, size, rotation, scale, pixelRatio, look, near, minor]);

  const { width, height } = displaySize(size, rotation);
  return (
    <div
      className="page-canvas"
      data-state={state}
      style={{ width: width * scale, height: height * scale, background: look.colors?.background }}
    >
      <div ref={holder} className="page-picture" aria-hidden="true" />
      {state === 'failed' && !minor && <p className="page-failure">{t('Cette page n’a pas pu être affichée.')}</p>}
      {children}
    </div>
  );
}

/** A page of the open document. */
export function SourcePage({ page, source, ...shown }: Shown & { page: PageRef; source: DocumentSource }) {
  const view = usePageView(page, source);
  const size = source.sizes[page.pageIndex];
  return size && <PageCanvas {...view} {...shown} size={size} rotation={page.rotation} />;
}

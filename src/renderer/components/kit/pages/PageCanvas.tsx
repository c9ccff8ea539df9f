import './PageCanvas.css';
import { createContext, type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { PageRef } from '../../../../core/document/pageRef';
import { displaySize, type PageSize } from '../../../../core/geometry/pageSize';
import { t } from '../../../i18n';
import { useLook } from '../../../pdf/drawing/look';
import { type DrawingState, showPage } from '../../../pdf/drawing/showPage';
import type { Underlay } from '../../../pdf/drawing/underlay';
import { type PageView, usePageView } from '../../../pdf/editing/pageView';
import type { EngineDocument } from '../../../pdf/opening/engine';
import { type DocumentSource, sizeIn } from '../../../pdf/opening/source';
import { MissingInPicture, useLeftOut } from '../../../state/comments/shownComments';
import { useUnderlay } from '../../../state/decorations/decorations';
import { usePixelRatio } from './usePixelRatio';

interface Shown {
  /** Pixels per point. */
  scale: number;
  /** A long list says which of its pages are near its view: only those are drawn. */
  near?: boolean;
  /** A thumbnail: it is drawn after the pages that are read. */
  minor?: boolean;
  /** The page is that of the view, where comments can be reached. */
  live?: boolean;
  /** Over the picture. */
  children?: ReactNode;
}

interface PageCanvasProps extends Omit<Shown, 'live'>, PageView {
  size: PageSize;
  /** Added to the page's own. */
  rotation: number;
  /** The annotations that a layer draws or hides, by their `objectId`. It is the same list as long as they are. */
  without?: readonly string[];
  underlay?: Underlay | undefined;
}

const NONE: readonly string[] = [];

/** For a page's layers: the element that has its picture. */
export const PictureHolder = createContext<RefObject<HTMLElement | null>>({ current: null });

/** For a page's layers: the file of which its picture is, once that is drawn. An edited page has one of its own. */
export const PicturedFile = createContext<EngineDocument | null>(null);

/** The one thing that shows a page, in a box of its size. */
export function PageCanvas(props: PageCanvasProps) {
  const {
    pdf,
    pageIndex,
    contentConfig,
    box,
    size,
    rotation,
    scale,
    near = true,
    minor,
    without = NONE,
    underlay,
    children,
  } = props;
  const holder = useRef<HTMLDivElement>(null);
  const [state, setState] = useState<DrawingState>('waiting');
  const [missing, setMissing] = useState(without);
  const [pictured, setPictured] = useState<EngineDocument | null>(null);
  const look = useLook();
  const pixelRatio = usePixelRatio();

  // Before the paint: a picture that is kept comes with its box.
  useLayoutEffect(() => {
    if (!holder.current) return;
    const view = { pdf, pageIndex, contentConfig, box };
    function tell(state: DrawingState) {
      setState(state);
      if (state !== 'drawn') return;
      setMissing(without);
      setPictured(pdf);
    }
    // In the same frame as the new picture, the layers stop drawing what it shows again.
    let isLater = false;
    const tellAtOnce = (state: DrawingState) => (isLater ? flushSync(() => tell(state)) : tell(state));
    const shown = { view, size, rotation, scale, pixelRatio, look, without, underlay, near, minor };
    const leave = showPage(holder.current, shown, tellAtOnce);
    isLater = true;
    return leave;
  }, [pdf, pageIndex, contentConfig, box, size, rotation, scale, pixelRatio, look, without, underlay, near, minor]);

  const { width, height } = displaySize(size, rotation);
  return (
    <div
      className="page-canvas"
      data-state={state}
      style={{ width: width * scale, height: height * scale, background: look.colors?.background }}
    >
      <div ref={holder} className="page-picture" aria-hidden="true" />
      {state === 'failed' && !minor && <p className="page-failure">{t('Cette page n’a pas pu être affichée.')}</p>}
      <PictureHolder value={holder}>
        <PicturedFile value={pictured}>
          <MissingInPicture value={missing}>{children}</MissingInPicture>
        </PicturedFile>
      </PictureHolder>
    </div>
  );
}

/** A page of the open document. */
export function SourcePage({ page, source, live, ...shown }: Shown & { page: PageRef; source: DocumentSource }) {
  const view = usePageView(page, source, shown.near);
  const without = useLeftOut(page, live);
  const underlay = useUnderlay(page, source);
  const size = sizeIn(source, page);
  return (
    size && (
      <PageCanvas {...view} {...shown} without={without} underlay={underlay} size={size} rotation={page.rotation} />
    )
  );
}

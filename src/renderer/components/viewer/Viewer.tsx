import './Viewer.css';
import {
  type ComponentType,
  type ReactNode,
  type Ref,
  useCallback,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import type { Rect, Size } from '../../../core/geometry/geometry';
import { type Box, boxesIn, layoutPages, pagesBetween } from '../../../core/viewer/pageLayout';
import { type VisibleArea, visibleArea } from '../../../core/viewer/viewFrame';
import { availableSize } from '../../../core/viewer/zoom';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import type { Modifiers } from '../../state/selection';
import { makesSomething, type Tool } from '../../state/tools';
import { currentBox, notePlace, relayOut, type View, type ViewInputs, viewBox } from '../../state/viewer/view';
import type { ViewerHandle } from '../../state/viewer/viewer';
import { classes } from '../kit/classes';
import { useAfterPictures } from '../kit/pages/useAfterPictures';
import { isWithin, useNearPages } from '../kit/pages/useNearPages';
import { usePixelRatio } from '../kit/pages/usePixelRatio';
import { useSelectedSpan } from './useSelectedSpan';
import { ViewerPage } from './ViewerPage';
import { createViewerHandle } from './viewerHandle';
import { followViewTool, VIEW_TOOLS } from './viewTools';
import { followWheel } from './viewZoom';

export interface ViewerProps extends Omit<ViewInputs, 'layout'> {
  ref?: Ref<ViewerHandle | null>;
  /** Of each page as it is shown, at scale 1. */
  sizes: readonly Size[];
  twoPages: boolean;
  coverPage: boolean;
  selection: ReadonlySet<string>;
  tool: Tool;
  /** Every page has its text, for screen readers. */
  allText?: boolean;
  /** The page on which a text is being typed. Out of view it keeps its layers, so that the keys still reach the text. */
  typedPage?: string | undefined;
  /** Of a further view on the same document, from 2. */
  number?: number;
  /** There is room for rulers along the top and the left. */
  rulers?: boolean;
  /** Something else covers it: it keeps its place, and draws nothing. */
  isCovered?: boolean;
  /** What lies over each page, in place of what the features of the window bring. */
  Layers?: ComponentType<LayerProps>;
  /** What lies over and around the view, and measures it. */
  children?(view: View): ReactNode;

  onSelect?(pageId: string, click: Modifiers): void;
  /** The page that was clicked last is no longer in view. */
  onClickedGone?(): void;
  onAvailableSize?(size: Size): void;
  onAtStart?(atStart: boolean): void;
  onVisibleArea?(area: VisibleArea | null): void;
  onLoupe?(index: number, rect: Rect): void;
}

/** The scrolling view of a document's pages. It holds where the user looks, and nothing of the document. */
export function Viewer(props: ViewerProps) {
  const { ref, pages, sizes, source, scale, twoPages, coverPage, shownPages, selection, tool, allText } = props;
  const element = useRef<HTMLElement>(null);
  const [viewWidth, setViewWidth] = useState(0);
  const [control, setControl] = useState<{ view: View; handle: ViewerHandle }>();
  const [zoomBox, showZoomBox] = useState<Box | null>(null);
  const { near, around, follow } = useNearPages();
  const selectedSpan = useSelectedSpan(element);
  const clickedId = useRef<string>(undefined);
  const pixelRatio = usePixelRatio();
  // The pictures of the first pages don't wait for what lies over them, unless a press is meant for that from the start.
  const hasLayers = useAfterPictures(!!control && pages.length > 0) || makesSomething(props) || !!props.Layers;

  const layout = useMemo(
    () => layoutPages(sizes, { scale, twoPages, coverPage, shownPages, viewWidth, pixelRatio }),
    [sizes, scale, twoPages, coverPage, shownPages, viewWidth, pixelRatio],
  );
  const inputs: ViewInputs = { ...props, layout };
  const withText = allText ? ([0, pages.length - 1] as const) : selectedSpan;
  const typed = props.typedPage ? pages.findIndex(({ id }) => id === props.typedPage) : -1;

  const { onSelect, onClickedGone } = props;
  const select = useCallback(
    (pageId: string, click: Modifiers) => {
      clickedId.current = pageId;
      onSelect?.(pageId, click);
    },
    [onSelect],
  );

  const report = useEffectEvent((view: View) => {
    const box = viewBox(view);
    const isClickedGone = () => {
      const index = pages.findIndex(({ id }) => id === clickedId.current);
      return !isWithin(index, pagesBetween(view.inputs.layout, box.top, box.top + box.height));
    };
    if (clickedId.current && box.height > 0 && isClickedGone()) {
      clickedId.current = undefined;
      onClickedGone?.();
    }
    follow(view.inputs.layout, view.element);
    props.onAtStart?.(view.element.scrollTop < 1);
    props.onVisibleArea?.(visibleArea(view.inputs.layout, box, currentBox(view)?.index ?? 0));
  });
  const measure = useEffectEvent((scroller: HTMLElement) => {
    setViewWidth(scroller.clientWidth);
    props.onAvailableSize?.(availableSize({ width: scroller.offsetWidth, height: scroller.offsetHeight }));
  });
  const begin = useEffectEvent((scroller: HTMLElement): View => ({ element: scroller, inputs }));
  const onLoupe = useEffectEvent((index: number, rect: Rect) => props.onLoupe?.(index, rect));

  // Before all else: the first layout is already that of the real size.
  useLayoutEffect(() => {
    if (!element.current) return;
    const view = begin(element.current);
    measure(view.element);
    setControl({ view, handle: createViewerHandle(view) });

    // At once, so that the pages that have come into view are in the frame that shows the scroll.
    const onScroll = () =>
      flushSync(() => {
        notePlace(view);
        report(view);
      });
    const resizes = new ResizeObserver(() => {
      flushSync(() => measure(view.element));
      onScroll();
    });
    resizes.observe(view.element);
    view.element.addEventListener('scroll', onScroll, { passive: true });
    const stopWheel = followWheel(view);
    return () => {
      resizes.disconnect();
      view.element.removeEventListener('scroll', onScroll);
      stopWheel();
    };
  }, []);

  useLayoutEffect(() => {
    if (control) relayOut(control.view, inputs);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: with another layout other pages are in view
  useLayoutEffect(() => control && report(control.view), [control, layout]);
  useImperativeHandle<ViewerHandle | null, ViewerHandle | null>(ref, () => control?.handle ?? null, [control]);

  const gesture = props.onZoom && VIEW_TOOLS[tool];
  const name = props.number ? t('Document, vue {number}', { number: props.number }) : t('Document');
  useEffect(
    () =>
      control && gesture && followViewTool({ ...control, showZoomBox, onLoupe: (...at) => onLoupe(...at) }, gesture),
    [control, gesture],
  );

  return (
    <div className={classes('viewer-frame', props.rulers && 'with-rulers', gesture && `tool-${tool.toLowerCase()}`)}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it is scrolled with the keys */}
      <section ref={element} className="viewer" tabIndex={0} aria-label={name}>
        <div className="viewer-pages" style={{ width: layout.width, height: layout.height }}>
          {boxesIn(layout, props.isCovered ? [] : [around, withText, [typed, typed]]).flatMap(box => {
            const keepsText = isWithin(box.index, withText);
            const isNear = isWithin(box.index, near);
            const isTyped = box.index === typed;
            const page = pages[box.index];
            const file = page && source(page.sourceId);
            if (!page || !file) return [];
            return (
              <ViewerPage
                key={page.id}
                page={page}
                source={file}
                scale={scale}
                box={box}
                near={isNear}
                layers={!hasLayers ? 'none' : isNear || isTyped ? 'all' : keepsText ? 'text' : 'none'}
                Layers={props.Layers}
                selected={selection.has(page.id)}
                onSelect={select}
              />
            );
          })}
        </div>
      </section>
      {zoomBox && <div className="zoom-box" style={zoomBox} />}
      {control && props.children?.(control.view)}
    </div>
  );
}

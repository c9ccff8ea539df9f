/*
 * Shows pages as a list box that scrolls, drawing thumbnails just for the boxes around the view,
 * the current page and a grabbed one. It keeps neither selection nor current page: clicks and keys
 * go to the listeners, and what they change comes back as properties. Scrolling and resizing pass
 * the layout and the element to follow, which settles the ranges of pages drawn. Layout effects
 * then scroll a new current page or place to drop into view.
 */
import {
  type KeyboardEvent,
  lazy,
  type MouseEvent,
  Suspense,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
} from 'react';
import type { PageRef } from '../../../core/document/pageRef';
import type { Size } from '../../../core/geometry/geometry';
import { boxesIn, type PlacedBox } from '../../../core/viewer/pageLayout';
import { type DropPlace, type ThumbnailLayout, thumbnailLabel } from '../../../core/viewer/thumbnailLayout';
import type { VisibleArea } from '../../../core/viewer/viewFrame';
import { clamp } from '../../../shared/clamp';
import { t } from '../../i18n';
import type { DocumentSource } from '../../pdf/opening/source';
import type { Modifiers } from '../../state/selection';
import { classes } from '../kit/classes';
import { IconButton } from '../kit/controls/Button';
import { isWithin, useNearPages } from '../kit/pages/useNearPages';
import { ThumbnailPicture } from './ThumbnailPicture';
import { type PageDragListeners, usePageDrag } from './usePageDrag';
import { ViewFrame } from './ViewFrame';

export interface ThumbnailListProps extends PageDragListeners {
  pages: readonly PageRef[];
  /** Of each page as it is shown, at scale 1. */
  sizes: readonly Size[];
  /**
   * Without a source the thumbnail is left out, though the layout keeps its place.
   */
  source(id: string): DocumentSource | undefined;
  layout: ThumbnailLayout;
  thumbWidth: number;
  selection: ReadonlySet<string>;
  currentIndex: number;
  labels?: readonly string[];
  badges: boolean;
  viewArea?: VisibleArea | null;

  onSelect(pageId: string, click: Modifiers): void;
  onActivate(index: number): void;
  /**
   * Without it the thumbnails have no button to delete.
   */
  onDelete?(pageId: string): void;
  onMenu?(menu: { index: number; x: number; y: number }): void;
  /**
   * Without it no frame is drawn, even when there is a viewArea.
   */
  onPan?(index: number, fx: number, fy: number): void;
  onZoomFrame?(index: number, fx: number, fy: number, factor: number): void;
}

/**
 * Loaded when a thumbnail first needs it. Its Suspense has no fallback, so the picture stands
 * alone until then.
 */
const ThumbElements = lazy(() => import('./elements/ThumbElements'));

/** The height of the line where pages will land, in pixels. */
const DROP_LINE = 4;

/**
 * For choices that must count as a plain click, whatever keys are held.
 */
const NO_KEYS: Modifiers = { shiftKey: false, ctrlKey: false };

export function ThumbnailList(props: ThumbnailListProps) {
  const { pages, sizes, layout, thumbWidth, selection, currentIndex, viewArea } = props;
  const { onSelect, onActivate, onDelete, onMenu, onPan, onZoomFrame } = props;
  const list = useRef<HTMLDivElement>(null);
  const listId = useId();
  const { near, around, follow } = useNearPages();
  const drag = usePageDrag(layout, props);
  // Is -1 when nothing is grabbed or the grabbed page is gone, which matches no thumbnail's index.
  const grabbed = drag.grabbedId ? pages.findIndex(({ id }) => id === drag.grabbedId) : -1;

  // Effect events, here and below, read the latest layout and current page, even from the observer
  // that is set up just once.
  const followList = useEffectEvent(() => list.current && follow(layout, list.current));
  // Scrolls no further than needed. In a list 400 high, a row from 300 to 500 allows scrollTop
  // from 100 to 300: 50 becomes 100, 350 becomes 300, and 200 stays.
  function reveal(top: number, bottom: number) {
    const scroller = list.current;
    if (scroller) scroller.scrollTop = clamp(scroller.scrollTop, bottom - scroller.clientHeight, top);
  }
  const showCurrent = useEffectEvent(() => {
    const cell = layout.boxes[currentIndex];
    if (cell) reveal(cell.top, cell.rowBottom);
  });
  // Just a single column scrolls to the line. For a cell at 400 that is 150 high, a drop after it
  // puts the line at 550 and reveals 546 to 554.
  const showDropLine = useEffectEvent(({ index, isAfter }: DropPlace) => {
    const cell = layout.boxes[index];
    if (!cell || layout.columns > 1) return;
    const line = cell.top + (isAfter ? cell.height : 0);
    reveal(line - DROP_LINE, line + DROP_LINE);
  });
  useLayoutEffect(() => {
    if (drag.place) showDropLine(drag.place);
  }, [drag.place]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: not for every change of the pages, which may be made far away
  useLayoutEffect(() => showCurrent(), [currentIndex, thumbWidth, layout.columns]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with another layout or place other pages are in view
  useLayoutEffect(() => void followList(), [layout, currentIndex]);
  useLayoutEffect(() => {
    const element = list.current as HTMLElement;
    let isHidden = false;
    const resizes = new ResizeObserver(() => {
      // Pages were turned in full screen, where the list can't scroll.
      if (isHidden && element.clientHeight) showCurrent();
      // Set after the test above, so that it tells of the previous size. Heights of 600, 0 and 600
      // show the current page at the third call alone.
      isHidden = !element.clientHeight;
      followList();
    });
    resizes.observe(element);
    return () => resizes.disconnect();
  }, []);

  // The selection comes first, then the move to the page. An index without a page does nothing.
  function choose(index: number, keys: Modifiers, goesThere: boolean) {
    const page = pages[index];
    if (page) onSelect(page.id, keys);
    if (page && goesThere) onActivate(index);
  }

  function takeKey(press: KeyboardEvent) {
    const { columns } = layout;
    // The space bar has step 0, not undefined: it passes the test below and acts on the current
    // page. Keys pressed inside a child, such as a button, are left to it.
    const step = { ArrowUp: -columns, ArrowDown: columns, ArrowLeft: -1, ArrowRight: 1, ' ': 0 }[press.key];
    if (step === undefined || press.altKey || press.target !== press.currentTarget) return;
    press.preventDefault();
    // Stops at the ends: with 3 columns and 6 pages, the down arrow at index 4 gives 7, cut to 5.
    const index = clamp(currentIndex + step, 0, pages.length - 1);
    // With Ctrl the arrows only move, and the space bar adds the page.
    if (press.ctrlKey && step) onActivate(index);
    else choose(index, press, true);
  }

  // A click outside the selection first makes its page the only choice; one inside leaves the
  // selection whole, so that the menu can serve all of it.
  function openMenu(click: MouseEvent, index: number, pageId: string) {
    if (!onMenu) return;
    click.preventDefault();
    if (!selection.has(pageId)) choose(index, NO_KEYS, true);
    onMenu({ index, x: click.clientX, y: click.clientY });
  }

  function thumbnail({ index, left, top, width, height }: PlacedBox) {
    const [page, size] = [pages[index], sizes[index]];
    const source = page && props.source(page.sourceId);
    if (!source || !size) return null;

    // A page 520 wide in a thumbnail of 130 gets scale 0.25, so a height of 800 becomes 200.
    const scale = thumbWidth / size.width;
    const label = props.labels?.[index];
    const shownNumber = thumbnailLabel(index, label);
    const selected = selection.has(page.id);
    // The view's own area is looked at before the others, and the first with this index wins.
    const area = viewArea && [viewArea, ...viewArea.others].find(seen => seen.index === index)?.area;
    const name = `${t('Page')} ${index + 1}${label ? t(' (numérotée « {x} »)', { x: label }) : ''}`;
    return (
      // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the list has the keyboard
      <div
        key={page.id}
        id={`${listId}${index}`}
        role="option"
        aria-selected={selected}
        aria-posinset={index + 1}
        aria-setsize={pages.length}
        className={classes(
          'thumb',
          selected && 'selected',
          index === currentIndex && 'current',
          drag.place?.index === index && (drag.place.isAfter ? 'drop-after' : 'drop-before'),
        )}
        style={{ left, top, width, height }}
        aria-label={name}
        aria-description={source.name}
        title={`${name} — ${source.name}`}
        draggable
        onClick={click => choose(index, click, !click.ctrlKey && !click.metaKey && !click.shiftKey)}
        onContextMenu={click => openMenu(click, index, page.id)}
        onDragStart={start => {
          // Whatever keys are held: what moves here must be what would arrive elsewhere.
          if (!selected) onSelect(page.id, NO_KEYS);
          // In the order of the pages, not that in which they were selected. The test uses the
          // selection as last drawn, so a page selected just above is still taken alone.
          const ids = selected ? pages.flatMap(({ id }) => (selection.has(id) ? id : [])) : [page.id];
          drag.start(
            start,
            page.id,
            ids,
            ids.length > 1 ? `${ids.length} ${t('page(s)')}` : `${t('Page')} ${shownNumber}`,
          );
        }}
      >
        <div className="thumb-page">
          <ThumbnailPicture
            page={page}
            source={source}
            scale={scale}
            near={isWithin(index, near)}
            badge={props.badges}
          />
          {area && onPan && (
            <ViewFrame
              area={area}
              size={{ width: thumbWidth, height: size.height * scale }}
              onPan={(...corner) => onPan(index, ...corner)}
              onZoom={onZoomFrame && ((...zoom) => onZoomFrame(index, ...zoom))}
            />
          )}
          {(isWithin(index, near) || index === grabbed) && (
            <Suspense>
              <ThumbElements page={page} source={source} scale={scale} onGrab={() => drag.grab(page.id)} />
            </Suspense>
          )}
          {onDelete && (
            <IconButton
              className="thumb-delete"
              icon="delete"
              tabIndex={-1}
              label={t('Supprimer la page {x}', { x: index + 1 })}
              title={t('Supprimer cette page')}
              onClick={click => {
                // Or the click would go on to the thumbnail and select the page being deleted.
                click.stopPropagation();
                onDelete(page.id);
              }}
            />
          )}
        </div>
        <span className="thumb-label">{shownNumber}</span>
      </div>
    );
  }

  // The current page is drawn even when far from view, since aria-activedescendant names its id.
  // The grabbed one must stay too: an element taken from the document can't report the end of its
  // drag.
  return (
    <div
      ref={list}
      role="listbox"
      className={classes('thumb-list', layout.columns > 1 && 'grid')}
      tabIndex={0}
      aria-label={t('Pages')}
      aria-multiselectable="true"
      aria-activedescendant={`${listId}${currentIndex}`}
      onScroll={({ currentTarget }) => follow(layout, currentTarget)}
      onKeyDown={takeKey}
      {...drag.handlers}
    >
      <div style={{ width: layout.width, height: layout.height }}>
        {boxesIn(layout, [around, [currentIndex, currentIndex], [grabbed, grabbed]]).flatMap(
          box => thumbnail(box) ?? [],
        )}
      </div>
    </div>
  );
}

import {
  type MouseEvent,
  type PointerEvent,
  type SyntheticEvent,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { type Rect, transformRect } from '../../../../core/document/geometry';
import type { FileLinks } from '../../../../core/links/fileLinks';
import type { ReadLink } from '../../../../core/links/linkAnnotations';
import { MIN_SIZE } from '../../../../core/links/linkLayout';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { readFileLinks } from '../../../pdf/reading/fileLinks';
import { pageNumbers, pagePlaces } from '../../../state/document/sourceLists';
import { linksUi } from '../../../state/links';
import { deselectEverything, selection } from '../../../state/selection';
import { toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { ContextMenu } from '../../kit/Menu';
import type { PageFrame } from '../../kit/pageFrame';
import { traceRect } from '../../kit/traceRect';
import { dragLinks } from './dragLinks';
import { mayLink, selectedLinks, selectLinks, takeForeignLink } from './editLinks';
import { ForeignLinkBox, LinkBox } from './LinkBoxes';
import { takeLinkKey } from './linkKeys';
import { linkMenu, openProperties } from './linkMenu';
import { linksOn } from './linksOn';

const NONE: readonly string[] = [];

const linkIdAt = ({ target }: SyntheticEvent) =>
  target instanceof Element ? target.closest<HTMLElement>('[data-link]')?.dataset.link : undefined;

/** Lies over a page while the link tool is in hand, and has the pointer alone. */
export function LinkSurface(frame: PageFrame) {
  const app = useAppWindow();
  const { page, toLayer } = frame;
  const surface = useRef<HTMLDivElement>(null);
  const endDrag = useRef<(() => void) | null>(null);
  const [sketch, setSketch] = useState<Rect | null>(null);
  const [menu, setMenu] = useState<{ x: number; y: number } | null>(null);
  const chosen = useSlice(selection, ({ links }) => (links?.pageId === page.id ? links.linkIds : NONE));
  const isChosen = useMemo(() => new Set(chosen), [chosen]);
  const { links, foreign } = usePageLinks(frame);
  const numbers = useSlice(pageNumbers);
  const pageNumberOf = useCallback((pageId: string) => numbers.get(pageId), [numbers]);
  const take = useCallback((read: ReadLink) => takeForeignLink(app, page.id, read), [app, page.id]);

  function pressLink(press: PointerEvent, id: string) {
    press.stopPropagation();
    if (press.button === 2) return;
    const isAdded = press.shiftKey || press.ctrlKey || press.metaKey;
    if (isAdded) selectLinks(app, page.id, isChosen.has(id) ? chosen.filter(other => other !== id) : [...chosen, id]);
    else if (!isChosen.has(id)) selectLinks(app, page.id, [id]);
    (press.target as Element).closest<HTMLElement>('[data-link]')?.focus({ preventScroll: true });

    const selected = selectedLinks(app).filter(({ locked }) => !locked);
    const pressed = selected.find(link => link.id === id);
    if (press.button !== 0 || !pressed || !mayLink(app)) return;
    const isHandle = (press.target as Element).matches('.link-handle');
    endDrag.current = dragLinks(app, frame, surface.current, press.nativeEvent, {
      kind: isHandle ? 'resize' : 'move',
      links: isHandle ? [pressed] : selected,
      onEnd() {
        endDrag.current = null;
      },
    });
  }

  function press(event: PointerEvent) {
    const id = linkIdAt(event);
    if (id) return pressLink(event, id);
    if (event.button !== 0) return;
    deselectEverything(app);
    const isInHand = () => app.get(toolSettings).tool === 'link';
    traceRect(app, frame, surface.current, event, {
      draw: rect => setSketch(isInHand() ? rect : null),
      end(rect) {
        if (rect && isInHand() && Math.min(rect[2] - rect[0], rect[3] - rect[1]) >= MIN_SIZE && mayLink(app))
          app.set(linksUi, { dialog: { pageId: page.id, rect } });
      },
    });
    surface.current?.focus({ preventScroll: true });
  }

  function openMenu(event: MouseEvent) {
    event.preventDefault();
    event.stopPropagation();
    const id = linkIdAt(event);
    if (!id) selectLinks(app, page.id, []);
    else if (!isChosen.has(id)) selectLinks(app, page.id, [id]);
    setMenu({ x: event.clientX, y: event.clientY });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it holds the links, which have the keyboard
    <div
      ref={surface}
      className="link-surface"
      tabIndex={-1}
      onPointerDown={press}
      onDoubleClick={event => openProperties(app, page.id, linkIdAt(event))}
      onContextMenu={openMenu}
      // The page below would be selected.
      onClick={event => event.stopPropagation()}
      onFocus={event => {
        const id = linkIdAt(event);
        if (id && event.target.matches(':focus-visible') && !isChosen.has(id)) selectLinks(app, page.id, [id]);
      }}
      onKeyDown={event => {
        if (event.key === 'Escape' && endDrag.current) endDrag.current();
        else if (!takeLinkKey(app, page.id, event)) return;
        event.preventDefault();
      }}
    >
      {foreign.map(read => (
        <ForeignLinkBox key={read.link.id} {...{ read, toLayer, pageNumberOf }} onTake={take} />
      ))}
      {links.map(link => (
        <LinkBox
          key={link.id}
          {...{ link, toLayer, pageNumberOf }}
          isChosen={isChosen.has(link.id)}
          hasHandle={chosen.length === 1 && chosen[0] === link.id}
        />
      ))}
      {sketch && <div className="link-sketch" style={boxOfRect(transformRect(toLayer, sketch))} />}
      {menu && (
        <ContextMenu
          {...menu}
          items={linkMenu(app, page.id)}
          onPointerLeave={() => setMenu(null)}
          onClose={() => setMenu(null)}
        />
      )}
    </div>
  );
}

/** Those of the file join them once they are read. */
function usePageLinks({ page, source }: PageFrame) {
  const app = useAppWindow();
  const places = useSlice(pagePlaces);
  const [read, setRead] = useState<FileLinks>();
  const { pageIndex } = page;
  useEffect(() => {
    let isLate = false;
    void readFileLinks(source, pageIndex).then(links => isLate || setRead(links));
    return () => {
      isLate = true;
    };
  }, [source, pageIndex]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `linksOn` asks for both
  return useMemo(() => linksOn(app, page), [app, page, places, read]);
}

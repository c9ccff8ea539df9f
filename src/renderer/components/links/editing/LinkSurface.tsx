import { type PointerEvent, useCallback, useEffect, useMemo, useState } from 'react';
import type { FileLinks } from '../../../../core/document/fileLinks';
import { type Rect, transformRect } from '../../../../core/geometry/geometry';
import type { ReadLink } from '../../../../core/links/linkAnnotations';
import { MIN_SIZE } from '../../../../core/links/linkLayout';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { readFileLinks } from '../../../pdf/reading/fileLinks';
import { pageNumbers, pagePlaces } from '../../../state/document/sourceLists';
import { linksUi } from '../../../state/links';
import { deselectEverything } from '../../../state/selection';
import { toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { ContextMenu } from '../../kit/menus/Menu';
import { arrowMove } from '../../kit/pageLayers/arrowMove';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { traceRect } from '../../kit/pageLayers/traceRect';
import { type OpenedMenu, type PlacedThings, placedEvents } from '../../kit/placed/placedEvents';
import { placedKeys, selectFocused } from '../../kit/placed/placedKeys';
import { usePlacedSelection } from '../../kit/placed/usePlacedSelection';
import { dragLinks } from './dragLinks';
import { mayLink, nudgeSelected, removeSelected, takeForeignLink } from './editLinks';
import { ForeignLinkBox, LinkBox } from './LinkBoxes';
import { takeLinkKey } from './linkKeys';
import { linkMenu, openProperties } from './linkMenu';
import { linksOn } from './linksOn';

/** Lies over a page while the link tool is in hand, and has the pointer alone. */
export function LinkSurface(frame: PageFrame) {
  const app = useAppWindow();
  const { page, toLayer } = frame;
  const [sketch, setSketch] = useState<Rect | null>(null);
  const [menu, setMenu] = useState<OpenedMenu | null>(null);
  const { chosen, isChosen, layer, selecting } = usePlacedSelection('links', page.id);
  const { links, foreign } = usePageLinks(frame);
  const numbers = useSlice(pageNumbers);
  const pageNumberOf = useCallback((pageId: string) => numbers.get(pageId), [numbers]);
  const take = useCallback((read: ReadLink) => takeForeignLink(app, page.id, read), [app, page.id]);

  function trace(press: PointerEvent<HTMLElement>) {
    deselectEverything(app);
    const isInHand = () => app.get(toolSettings).tool === 'link';
    traceRect(app, frame, press.currentTarget, press, {
      draw: rect => setSketch(isInHand() ? rect : null),
      end(rect) {
        if (rect && isInHand() && Math.min(rect[2] - rect[0], rect[3] - rect[1]) >= MIN_SIZE && mayLink(app))
          app.set(linksUi, { dialog: { pageId: page.id, rect } });
      },
    });
    press.currentTarget.focus({ preventScroll: true });
  }

  const things: PlacedThings = {
    ...selecting,
    // A click on one of several leaves them all selected.
    drag: press => dragLinks(app, frame, { ...press, click() {} }),
    pressBeside: trace,
    open: id => openProperties(app, page.id, id),
    openMenu: setMenu,
  };
  const takeKey = placedKeys(things, {
    arrow: ({ key, shiftKey }) => arrowMove(frame, { key, shiftKey, ctrlKey: false, altKey: false }),
    move: by => nudgeSelected(app, by),
    remove: () => removeSelected(app),
    take: press => takeLinkKey(app, page.id, press),
  });

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it holds the links, which have the keyboard */}
      <div
        ref={layer}
        className="link-surface"
        tabIndex={-1}
        {...placedEvents(things)}
        onFocus={selectFocused(things)}
        onKeyDown={takeKey}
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
      </div>
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={linkMenu(app, page.id)}
          onPointerLeave={() => setMenu(null)}
          onClose={() => setMenu(null)}
        />
      )}
    </>
  );
}

/** The links of a page. Those of the file join the others once they are read. */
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

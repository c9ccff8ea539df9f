import './zones.css';
import {
  type DragEvent,
  type KeyboardEvent,
  type PointerEvent,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { type Rect, type Size, transformRect } from '../../../core/geometry/geometry';
import { visualSize } from '../../../core/geometry/viewGeometry';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { viewPosition } from '../../state/viewer/viewer';
import { zonePick } from '../../state/viewer/zonePick';
import { useAppWindow, useSlice } from '../../window/hooks';
import { focusedElement } from '../kit/keys/focus';
import { currentPageElement } from '../kit/keys/viewerKeys';
import { arrowMove } from '../kit/pageLayers/arrowMove';
import { type PageFrame, usePageFrame } from '../kit/pageLayers/pageFrame';
import { traceRect } from '../kit/pageLayers/traceRect';
import { readyZones } from './readyZones';

const LEAST: Size = { width: 50, height: 25 };

/** Over everything else on a page while the window waits for a zone. */
export function ZonePickLayer(props: LayerProps) {
  const frame = usePageFrame(props);
  const isPicking = useSlice(zonePick, ({ picking }) => !!picking);
  return frame && isPicking && <PickSurface {...frame} />;
}

const stop = (event: SyntheticEvent) => event.stopPropagation();

/** What had the focus when a wait began, and has it back afterwards: only a control that was reached by keyboard. */
const askedFrom = new WeakMap<object, HTMLElement | null>();

function PickSurface(frame: PageFrame) {
  const app = useAppWindow();
  const picking = useSlice(zonePick, zone => zone.picking);
  const surface = useRef<HTMLDivElement>(null);
  const outline = useRef<HTMLDivElement>(null);
  /** The one that is being traced, or that would be placed now. */
  const [zone, setZone] = useState<Rect | null>(null);
  const { page, rotation, toLayer } = frame;
  const { clickSize, least = LEAST, by = 'click' } = picking ?? {};
  const zones = readyZones(app, frame, () => surface.current, clickSize);

  const isAwaited = () => !!picking && app.get(zonePick).picking === picking;
  const give = (rect: Rect | null) => rect && isAwaited() && picking?.settle({ pageId: page.id, rect });

  function trace(event: PointerEvent) {
    stop(event);
    traceRect(app, frame, surface.current, event, {
      draw: rect => isAwaited() && setZone(rect),
      end(rect, at) {
        const { width, height } = rect ? visualSize(rect, rotation) : { width: 0, height: 0 };
        const placed = zones.around(at);
        if (width >= least.width && height >= least.height) give(rect);
        else if (by === 'click') give(placed);
        else setZone(placed);
      },
    });
  }

  function drag(event: DragEvent) {
    if (by !== 'drop') return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
    setZone(zones.under(event));
  }

  function moveByKey(press: KeyboardEvent) {
    const by = arrowMove(frame, press);
    if (!clickSize || !(by || (press.key === 'Enter' && !press.ctrlKey && !press.altKey))) return;
    press.preventDefault();
    // A pointer that rests on the page takes it along when the view scrolls.
    if (!zone) return setZone(zones.inSight());
    // A key that is still held from the button doesn't count.
    if (!by) return press.repeat || give(zone);
    setZone(zones.moved(zone, by));
    requestAnimationFrame(() => outline.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' }));
  }

  const takeKeyboard = useEffectEvent(() => {
    if (!picking?.clickSize || by === 'drop' || !currentPageElement(app)?.contains(surface.current)) return;
    const focused = focusedElement();
    if (!askedFrom.has(picking)) askedFrom.set(picking, focused?.matches(':focus-visible') ? focused : null);
    // Who turns the pages from elsewhere, such as the thumbnails, goes on there.
    else if (focused && !focused.closest('.viewer')) return;
    surface.current?.focus({ preventScroll: true });
  });
  const current = useSlice(viewPosition, position => position.current);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the frame goes along to the page that is turned to
  useEffect(() => takeKeyboard(), [picking, current]);
  // Before a dialog opens, which hands it on. A page that only goes out of view leaves it where it is.
  useLayoutEffect(
    () => () => {
      if (picking && app.get(zonePick).picking !== picking) askedFrom.get(picking)?.focus({ preventScroll: true });
    },
    [app, picking],
  );

  return (
    // biome-ignore lint/a11y/useSemanticElements: it covers a whole page
    <div
      ref={surface}
      role="button"
      aria-label={picking?.tooltip}
      aria-description={clickSize && t('Flèches : déplacer le cadre. Entrée : le placer. Échap : annuler.')}
      tabIndex={clickSize ? 0 : -1}
      className="zone-pick"
      style={{ cursor: picking?.cursor }}
      title={picking?.tooltip}
      onPointerDown={trace}
      onPointerMove={event => event.buttons === 0 && clickSize && setZone(zones.under(event))}
      onPointerLeave={event => event.buttons === 0 && setZone(null)}
      onClick={stop}
      onDoubleClick={event => {
        stop(event);
        if (by === 'doubleClick') give(zones.under(event));
      }}
      onDragOver={drag}
      onDragLeave={() => setZone(null)}
      onDrop={drop => {
        drag(drop);
        if (by === 'drop') give(zones.under(drop));
      }}
      onFocus={() => zone || setZone(zones.inSight())}
      onBlur={({ relatedTarget }) => relatedTarget?.closest('.zone-pick') && setZone(null)}
      onKeyDown={moveByKey}
    >
      {zone && <div ref={outline} className="traced-zone" style={boxOfRect(transformRect(toLayer, zone))} />}
    </div>
  );
}

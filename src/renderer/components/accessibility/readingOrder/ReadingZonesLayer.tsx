import './readingZones.css';
import { type PointerEvent, useMemo, useState } from 'react';
import type { ReadingZone } from '../../../../core/accessibility/zones/readingZone';
import {
  addZonePart,
  createZone,
  moveZoneBy,
  removeZoneParts,
} from '../../../../core/accessibility/zones/readingZones';
import { areaOf, inflate, type Point, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { t } from '../../../i18n';
import type { LayerProps } from '../../../layers';
import { documentState } from '../../../state/document/document';
import { changeZone, changeZones, readingUi, readingZonesOn } from '../../../state/readingZones';
import { viewPosition } from '../../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { ContextMenu } from '../../kit/menus/Menu';
import { arrowMove } from '../../kit/pageLayers/arrowMove';
import { type PageFrame, usePageFrame } from '../../kit/pageLayers/pageFrame';
import { traceRect } from '../../kit/pageLayers/traceRect';
import { type OpenedMenu, type PlacedThings, placedEvents } from '../../kit/placed/placedEvents';
import { placedKeys, selectFocused } from '../../kit/placed/placedKeys';
import { usePlacedSelection } from '../../kit/placed/usePlacedSelection';
import { dragZone, LEAST_SIDE } from './dragZone';
import { removeZone } from './editZones';
import { ZoneBox } from './ZoneBox';

/** So close to a part, a press still means it. In points. */
const NEAR = 1;

const isLarge = ([x1, y1, x2, y2]: Rect) => Math.min(x2 - x1, y2 - y1) >= LEAST_SIDE;

/** The parts of a page in the order in which they are read. `isPassive`: they are only shown. */
export default function ReadingZonesLayer({ isPassive, ...layer }: LayerProps & { isPassive: boolean }) {
  const frame = usePageFrame(layer);
  return frame && <Surface frame={frame} isPassive={isPassive} />;
}

function Surface({ frame, isPassive }: { frame: PageFrame; isPassive: boolean }) {
  const app = useAppWindow();
  const { page, toLayer } = frame;
  const zones = useSlice(documentState, readingZonesOn(page.id));
  const isDrawing = useSlice(readingUi, ({ drawing }) => drawing) && !isPassive;
  const { isChosen, layer, selecting } = usePlacedSelection('readingZones', page.id);
  const [sketch, setSketch] = useState<Rect | null>(null);
  const [dragged, setDragged] = useState<ReadingZone | null>(null);
  const [menu, setMenu] = useState<OpenedMenu | null>(null);
  const levels = useMemo(() => {
    const largestFirst = zones.toSorted((a, b) => areaOf(b.rect) - areaOf(a.rect));
    return new Map(largestFirst.map(({ id }, level) => [id, level]));
  }, [zones]);

  /** Selects one zone at a time. The panel shows what it is: of pages side by side, this one is now the current one. */
  function select(ids: readonly string[]) {
    selecting.select(ids.slice(-1));
    const current = app.get(documentState).pages.findIndex(({ id }) => id === page.id);
    if (ids.length) app.set(viewPosition, { current });
  }

  /** With Shift it is added to the selected zone; with Ctrl, what it touches is taken away from there. */
  function draw(area: Rect, { shiftKey, ctrlKey }: PointerEvent) {
    const [selected] = selecting.selected();
    if (selected && shiftKey) {
      if (isLarge(area)) changeZone(app, page.id, selected, zone => addZonePart(zone, area));
    } else if (selected && ctrlKey)
      changeZone(app, page.id, selected, zone => removeZoneParts(zone, inflate(area, NEAR)));
    else if (isLarge(area)) {
      const zone = createZone(area, app.get(readingUi).type);
      changeZones(app, page.id, zones => [...zones, zone]);
      select([zone.id]);
    }
  }
  const trace = (press: PointerEvent<HTMLElement>) =>
    traceRect(app, frame, press.currentTarget, press.nativeEvent, {
      isFree: true,
      draw: setSketch,
      end: (rect, [x, y]: Point) => draw(rect ?? [x, y, x, y], press),
    });

  const things: PlacedThings = {
    selected: selecting.selected,
    select,
    drag: press => dragZone(app, frame, press, setDragged),
    pressBeside: trace,
    open: id => document.querySelector<HTMLElement>(`.zone-list [data-row="${CSS.escape(id)}"] select`)?.focus(),
    openMenu: setMenu,
  };
  const takeKey = placedKeys(things, {
    arrow: press => arrowMove(frame, press),
    move([dx, dy], ids) {
      for (const id of ids) changeZone(app, page.id, id, zone => moveZoneBy(zone, dx, dy));
    },
    remove(ids) {
      for (const id of ids) removeZone(app, page.id, id);
    },
  });

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it holds the zones, which have the keyboard */}
      <div
        ref={layer}
        className={classes('reading-zones', isPassive && 'passive', isDrawing && 'drawing')}
        {...placedEvents(things)}
        onFocus={selectFocused(things)}
        onKeyDown={takeKey}
      >
        {zones.map((zone, at) => (
          <ZoneBox
            key={zone.id}
            zone={dragged?.id === zone.id ? dragged : zone}
            rank={at + 1}
            level={levels.get(zone.id) ?? 0}
            toLayer={toLayer}
            isChosen={isChosen.has(zone.id)}
            isPassive={isPassive}
            hasHandles={isChosen.has(zone.id) && !isDrawing && !isPassive}
          />
        ))}
        {sketch && <div className="zone-sketch" style={boxOfRect(transformRect(toLayer, sketch))} />}
      </div>
      {menu?.id && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={[
            { label: t('Supprimer la zone'), icon: 'delete', onClick: () => removeZone(app, page.id, menu.id ?? '') },
          ]}
          onClose={() => setMenu(null)}
        />
      )}
    </>
  );
}

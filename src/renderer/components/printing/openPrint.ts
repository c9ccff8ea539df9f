import { boundsOf, type Point, type Rect } from '../../../core/geometry/geometry';
import { pointFromViewFraction } from '../../../core/geometry/viewGeometry';
import { t } from '../../i18n';
import { printUi } from '../../state/printing';
import { viewArea, viewPosition, viewSettings } from '../../state/viewer/viewer';
import { type PickedZone, pickZone } from '../../state/viewer/zonePick';
import type { AppWindow } from '../../window/appWindow';

export const openPrint = (app: AppWindow) => app.set(printUi, { open: true, view: visiblePart(app), isZoneNew: false });

/** The zone stays on offer for the next prints. */
export const printZone = (app: AppWindow, zone: PickedZone) =>
  app.set(printUi, { open: true, view: null, zone, isZoneNew: true });

export async function traceZone(app: AppWindow) {
  app.set(printUi, { open: false });
  const zone = await pickZone(app, {
    hint: t('Tracez sur la page la zone à imprimer (Échap pour annuler).'),
    tooltip: t('Tracez la zone à imprimer'),
  });
  if (zone) printZone(app, zone);
}

/** A page that is cut by less than this share is seen in full. */
const HARDLY_CUT = 0.01;

function visiblePart(app: AppWindow): Rect | null {
  const { area: seen } = app.get(viewArea);
  const { current } = app.get(viewPosition);
  const area = seen && [seen, ...seen.others].find(({ index }) => index === current)?.area;
  if (!area) return null;
  const [left, top, right, bottom] = area;
  const isCut = Math.max(left, top, 1 - right, 1 - bottom) > HARDLY_CUT;
  return isCut && right > left && bottom > top ? asPrinted(area, app.get(viewSettings).viewRotation) : null;
}

const SQUARE: Rect = [0, 0, 1, 1];

/** The view may be turned, which the paper is not. */
function asPrinted([left, top, right, bottom]: Rect, viewRotation: number): Rect {
  const corner = (across: number, down: number): Point => {
    const [x, y] = pointFromViewFraction(across, down, SQUARE, viewRotation);
    return [x, 1 - y];
  };
  return boundsOf([corner(left, top), corner(right, bottom)]);
}

import type { Rect, Size } from '../../../core/geometry/geometry';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { documentState } from '../document/document';
import { setNotice, setStatus, status } from '../frame/status';
import { chooseTool, toolSettings } from '../tools';

export interface ZoneChoice {
  /** For the status bar: what is to be traced, and that Escape ends it. */
  hint: string;
  /** Over the pages. */
  tooltip: string;
  /** A crosshair by default. */
  cursor?: string;
  /**
   * Of the zone that needs no tracing, in points, upright for who reads the page in a view that is not turned. It shows
   * under the pointer. Without it only a traced rectangle counts.
   */
  clickSize?: Size;
  /** In points, as seen: a smaller rectangle was meant for a click. By default, that of a small signature. */
  least?: Size;
  /** What places that zone; a click by default. */
  by?: 'doubleClick' | 'drop';
  /** The signature plan that waits for its place. */
  plan?: string;
  /** Who leaves it with Escape has changed his mind about the zone alone, and goes on where it was asked for. */
  onEscape?(): void;
}

export interface PickedZone {
  pageId: string;
  /** In page space. */
  rect: Rect;
}

interface Picking extends ZoneChoice {
  settle(zone: PickedZone | null): void;
}

/** While it is there, a layer over each page takes the pointer. */
export const zonePick = defineSlice({ picking: null as Picking | null });

/** Null when the user leaves it: with Escape, another tool or another command, or when the document changes. */
export function pickZone(app: AppWindow, choice: ZoneChoice): Promise<PickedZone | null> {
  endZonePick(app);
  // A tool that moves the view would have the pointer first.
  chooseTool(app, 'select');
  setNotice(app, choice.hint);
  const { revision } = app.get(documentState);
  return new Promise(resolve => {
    function settle(zone: PickedZone | null) {
      stop();
      app.set(zonePick, { picking: null });
      if (app.get(status).message === choice.hint) setStatus(app, '');
      resolve(zone);
    }
    const stop = app.subscribe(() => {
      if (app.get(toolSettings).tool !== 'select' || app.get(documentState).revision !== revision) settle(null);
    });
    app.set(zonePick, { picking: { ...choice, settle } });
  });
}

/** As `endZonePick`, for the Escape key. */
export function escapeZonePick(app: AppWindow) {
  const { picking } = app.get(zonePick);
  const hasEnded = endZonePick(app);
  picking?.onEscape?.();
  return hasEnded;
}

/** Answers whether one was under way. */
export function endZonePick(app: AppWindow) {
  const { picking } = app.get(zonePick);
  picking?.settle(null);
  return !!picking;
}

import { type BaseUnit, convertLength, formatLength, type Unit } from '../../../core/geometry/lengths';
import { type Guide, readViewAids, snapPoint, type ViewAids } from '../../../core/viewer/viewAids';
import type { Off } from '../../../shared/signal';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive, storedSlice } from '../../window/slices';
import { reading } from '../frame/frame';
import { readStoredJson, writeStoredJson } from '../storage/storage';

const KEY = 'quorvin-pdf.viewAids';

export const loadViewAids = () => readViewAids(readStoredJson(KEY));
export const saveViewAids = (aids: ViewAids) => writeStoredJson(KEY, aids);

export const viewAids = storedSlice(loadViewAids, (_, change) => saveViewAids({ ...loadViewAids(), ...change }));
export const placedGuides = defineSlice({ guides: [] as readonly Guide[] });

/** The guides that show the margins of a new document: top, bottom, left and right. */
export const MARGIN_GUIDES = ['marge0', 'marge1', 'marge2', 'marge3'] as const;

/** In points from the left edge of a page. */
export const rightMargin = (app: AppWindow) =>
  app.get(placedGuides).guides.find(({ id }) => id === MARGIN_GUIDES[3])?.pos;

export const showsRulers = derive(
  ({ get }) => [get(viewAids).rulers, get(reading).presentation],
  (rulers, presentation) => rulers && !presentation,
);

/** A guide on its way. */
export interface GuideDrag {
  axis: Guide['axis'];
  /** Absent for a new one. */
  id?: string;
  /** The pointer, in the window. */
  x: number;
  y: number;
  /** Where it would come to lie; null off the pages. */
  pos: number | null;
}

export const guideDrag = defineSlice({ drag: null as GuideDrag | null });

export const removeGuide = (app: AppWindow, id?: string) =>
  app.set(placedGuides, { guides: app.get(placedGuides).guides.filter(guide => guide.id !== id) });

/** Where a point that is being drawn comes to lie, in pixels from the top left corner of a page shown at `scale`. */
export const snapDisplayPoint = (app: AppWindow, x: number, y: number, scale: number) =>
  snapPoint(x, y, scale, app.get(viewAids), app.get(placedGuides).guides);

// The unit is the whole program's, and also serves pages that have no window.

export const UNIT_EVENT = 'ostrel:unite';

export const measureUnit = () => loadViewAids().unit;

export function setMeasureUnit(unit: Unit) {
  saveViewAids({ ...loadViewAids(), unit });
  dispatchEvent(new CustomEvent(UNIT_EVENT, { detail: unit }));
}

/** When the unit is chosen, in this page or in another. */
export function onMeasureUnit(listener: (unit: Unit) => void): Off {
  const listening = new AbortController();
  addEventListener(UNIT_EVENT, event => listener((event as CustomEvent<Unit>).detail), { signal: listening.signal });
  addEventListener('storage', ({ key }) => key === KEY && listener(measureUnit()), { signal: listening.signal });
  return () => listening.abort();
}

/** Of one length, or of the sides of something. */
export const formatMeasure = (value: number | readonly number[], base: BaseUnit, unit = measureUnit()) =>
  formatLength(
    [value].flat().map(length => convertLength(length, base, 'pt')),
    unit,
  );

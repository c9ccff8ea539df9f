import { areaOf, inflate, intersect, isInRect, moveRect, type Rect, unionOf } from '../../geometry/geometry';
import { t } from '../../i18n';
import type { ReadingZone, ZoneType } from './readingZone';
import { createTable } from './tableGrid';
import { newZoneId } from './zoneId';

/** Types whose zones need words for what they show. */
export const ALT_TYPES: ReadonlySet<ZoneType> = new Set(['Figure', 'FigureCaption', 'Formula']);

export function zoneTypeLabel(type: ZoneType): string {
  switch (type) {
    case 'P':
      return t('Texte');
    case 'Figure':
      return t('Figure');
    case 'FigureCaption':
      return t('Figure et légende');
    case 'Formula':
      return t('Formule');
    case 'Table':
      return t('Tableau');
    case 'L':
      return t('Liste');
    case 'Artifact':
      return t('Artefact (ignoré)');
    default:
      return t('Titre {n}', { n: type.slice(1) });
  }
}

export function createZone(rect: Rect, type: ZoneType = 'P', id = newZoneId()): ReadingZone {
  return type === 'Table' ? { id, rect, type, table: createTable(2, 2) } : { id, rect, type };
}

export function setZoneType(zone: ReadingZone, type: ZoneType): ReadingZone {
  if (type === zone.type) return zone;
  if (type !== 'Table') return { ...zone, type };
  const { parts: _, ...whole } = zone;
  return { ...whole, type, rect: zoneBounds(zone), table: zone.table ?? createTable(2, 2) };
}

export const zoneRects = ({ type, rect, parts = [] }: ReadingZone): readonly Rect[] =>
  type === 'Table' ? [rect] : [rect, ...parts];

export const zoneBounds = (zone: ReadingZone) => zoneRects(zone).reduce(unionOf);

export const addZonePart = (zone: ReadingZone, rect: Rect): ReadingZone =>
  zone.type === 'Table' ? zone : { ...zone, parts: [...(zone.parts ?? []), rect] };

/** Takes away the rectangles that `rect` touches, unless none would be left. */
export function removeZoneParts(zone: ReadingZone, rect: Rect): ReadingZone {
  const rects = zoneRects(zone);
  const [first, ...others] = rects.filter(part => !intersect(part, rect));
  if (!first || others.length === rects.length - 1) return zone;
  const { parts: _, ...whole } = zone;
  return others.length ? { ...whole, rect: first, parts: others } : { ...whole, rect: first };
}

export function moveZoneBy(zone: ReadingZone, dx: number, dy: number): ReadingZone {
  if (dx === 0 && dy === 0) return zone;
  const rect = moveRect(zone.rect, [dx, dy]);
  return zone.parts ? { ...zone, rect, parts: zone.parts.map(part => moveRect(part, [dx, dy])) } : { ...zone, rect };
}

/** Changes places with the zone that is read so many places later, or earlier if `delta` is negative. */
export function moveZone(zones: readonly ReadingZone[], id: string, delta: number): readonly ReadingZone[] {
  const from = zones.findIndex(zone => zone.id === id);
  const [moved, other] = [zones[from], zones[from + delta]];
  if (!moved || !other || moved === other) return zones;
  return zones.with(from, other).with(from + delta, moved);
}

/** The index of the zone under a point, -1 without one. A zone in another one comes before it. */
export function zoneAt(zones: readonly ReadingZone[], x: number, y: number, tolerance = 0): number {
  let found = -1;
  let least = Infinity;
  for (const [index, zone] of zones.entries()) {
    for (const rect of zoneRects(zone)) {
      if (areaOf(rect) >= least || !isInRect([x, y], inflate(rect, tolerance))) continue;
      found = index;
      least = areaOf(rect);
    }
  }
  return found;
}

interface PlacedZone {
  zone: ReadingZone;
  bounds: Rect;
}

const fromTop = (a: PlacedZone, b: PlacedZone) => b.bounds[3] - a.bounds[3] || a.bounds[0] - b.bounds[0];

/** Zones that are drawn by hand may overlap a little, or begin a little higher than their neighbours. */
const TOLERANCE = 3;

/** From top to bottom; zones side by side from left to right, and columns of them one after the other. */
export function sortZones(zones: readonly ReadingZone[]): ReadingZone[] {
  return inOrder(zones.map(zone => ({ zone, bounds: zoneBounds(zone) }))).map(({ zone }) => zone);
}

interface Column {
  x1: number;
  x2: number;
  zones: PlacedZone[];
}

function inOrder(placed: readonly PlacedZone[]): PlacedZone[] {
  const order: PlacedZone[] = [];
  let others: PlacedZone[] = [];
  for (const columns of partsOf(placed.toSorted(fromTop))) {
    if (areColumns(columns)) {
      order.push(...inBands(others), ...columns.flatMap(column => inOrder(column.zones)));
      others = [];
    } else {
      others.push(...columns.flatMap(column => column.zones));
    }
  }
  return [...order, ...inBands(others)];
}

/** Cut across the page where nothing lies, unless columns go on there. */
function partsOf(placed: readonly PlacedZone[]): Column[][] {
  const slices: PlacedZone[][] = [];
  let lowest = Infinity;
  for (const next of placed) {
    const [, bottom, , top] = next.bounds;
    const isBelow = top <= lowest + TOLERANCE;
    if (isBelow) slices.push([next]);
    else slices.at(-1)?.push(next);
    lowest = isBelow ? bottom : Math.min(lowest, bottom);
  }
  const parts: Column[][] = [];
  for (const slice of slices) {
    const columns = slice.map(next => ({ x1: next.bounds[0], x2: next.bounds[2], zones: [next] }));
    const above = parts.at(-1);
    const grown = above && above.length > 1 ? joinColumns([...above, ...columns]) : [];
    if (grown.length > 1) parts.splice(-1, 1, grown);
    else parts.push(joinColumns(columns));
  }
  return parts;
}

function joinColumns(columns: readonly Column[]): Column[] {
  const joined: Column[] = [];
  for (const { x1, x2, zones } of columns.toSorted((a, b) => a.x1 - b.x1)) {
    const last = joined.at(-1);
    if (last && x1 < last.x2 - TOLERANCE) {
      last.x2 = Math.max(last.x2, x2);
      last.zones = [...last.zones, ...zones];
    } else {
      joined.push({ x1, x2, zones });
    }
  }
  return joined;
}

/** Several zones in each, which don't stand in rows as those of a form do. */
function areColumns(columns: readonly Column[]) {
  const long = columns.filter(({ zones }) => zones.length > 1);
  if (long.length < 2) return false;
  const tops = long.flatMap(({ zones }, column) => zones.map(({ bounds }) => ({ column, top: bounds[3] })));
  tops.sort((a, b) => b.top - a.top);
  const level = tops.filter(({ column, top }, index) => {
    const before = tops[index - 1];
    return before && before.column !== column && before.top - top <= TOLERANCE;
  });
  return level.length <= Math.min(...long.map(({ zones }) => zones.length)) / 2;
}

/** Zones that are level with the first one of their band are read with it. */
function inBands(placed: readonly PlacedZone[]): PlacedZone[] {
  const bands: [PlacedZone, ...PlacedZone[]][] = [];
  for (const next of placed.toSorted(fromTop)) {
    const band = bands.at(-1);
    if (band && areLevel(band[0].bounds, next.bounds)) band.push(next);
    else bands.push([next]);
  }
  return bands.flatMap(band => band.sort((a, b) => a.bounds[0] - b.bounds[0]));
}

const areLevel = (a: Rect, b: Rect) =>
  Math.min(a[3], b[3]) - Math.max(a[1], b[1]) > Math.min(a[3] - a[1], b[3] - b[1]) / 2;

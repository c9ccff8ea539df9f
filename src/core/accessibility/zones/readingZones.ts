import { areaOf, inflate, intersect, isInRect, moveRect, type Rect, unionOf } from '../../document/geometry';
import { t } from '../../i18n';
import type { ReadingZone, ZoneType } from './readingZone';
import { createTable } from './tableGrid';

/** Their zones need words for what they show. */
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

let idsGiven = 0;

export function newZoneId() {
  idsGiven += 1;
  return `z${Date.now().toString(36)}${idsGiven.toString(36)}`;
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

/** From top to bottom; zones that stand side by side from left to right. */
export function sortZones(zones: readonly ReadingZone[]): ReadingZone[] {
  const placed = zones
    .map(zone => ({ zone, bounds: zoneBounds(zone) }))
    .sort((a, b) => b.bounds[3] - a.bounds[3] || a.bounds[0] - b.bounds[0]);
  const bands: [PlacedZone, ...PlacedZone[]][] = [];
  for (const next of placed) {
    const band = bands.at(-1);
    if (band && areLevel(band[0].bounds, next.bounds)) band.push(next);
    else bands.push([next]);
  }
  return bands.flatMap(band => band.sort((a, b) => a.bounds[0] - b.bounds[0]).map(({ zone }) => zone));
}

const areLevel = (a: Rect, b: Rect) =>
  Math.min(a[3], b[3]) - Math.max(a[1], b[1]) > Math.min(a[3] - a[1], b[3] - b[1]) / 2;

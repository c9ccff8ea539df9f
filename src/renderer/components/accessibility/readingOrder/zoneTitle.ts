import type { ReadingZone } from '../../../../core/accessibility/zones/readingZone';
import { zoneTypeLabel } from '../../../../core/accessibility/zones/readingZones';

/** "2. Figure" */
export const zoneName = (rank: number, { type }: ReadingZone) => `${rank}. ${zoneTypeLabel(type)}`;

export const zoneTitle = (rank: number, zone: ReadingZone) =>
  zone.alt ? `${zoneName(rank, zone)} — ${zone.alt}` : zoneName(rank, zone);

import { useEffect, useState } from 'react';
import type { ReadingZone } from '../../../../core/accessibility/zones/readingZone';
import { ALT_TYPES, zoneBounds } from '../../../../core/accessibility/zones/readingZones';
import type { PageRef } from '../../../../core/document/pageRef';
import type { Rect } from '../../../../core/geometry/geometry';
import { useAppWindow } from '../../../window/hooks';

const NONE: ReadonlySet<string> = new Set();

/** The zones, by their ids, that say nothing themselves, but whose picture has a description. */
export function useDescribedZones(page: PageRef, zones: readonly ReadingZone[]): ReadonlySet<string> {
  const app = useAppWindow();
  const [described, setDescribed] = useState(NONE);
  const isAsked =
    !!page.altTexts?.some(text => text.trim()) && zones.some(({ type, alt }) => ALT_TYPES.has(type) && !alt?.trim());
  useEffect(() => {
    setDescribed(NONE);
    if (!isAsked) return undefined;
    const asking = new AbortController();
    app.doc
      .listFigures(asking.signal, true, page)
      .then(({ figures }) => {
        const told = figures.filter(({ alt }) => alt.trim());
        const isTold = (zone: ReadingZone) => told.some(({ bbox }) => isSame(bbox, zoneBounds(zone)));
        if (!asking.signal.aborted) setDescribed(new Set(zones.filter(isTold).map(({ id }) => id)));
      })
      // The warning stays.
      .catch(() => {});
    return () => asking.abort();
  }, [app, isAsked, page, zones]);
  return described;
}

/** Tags tell where a zone lies to a hundredth of a point. */
const isSame = (one: Rect, other: Rect) => one.every((side, index) => Math.abs(side - (other[index] ?? 0)) < 0.01);

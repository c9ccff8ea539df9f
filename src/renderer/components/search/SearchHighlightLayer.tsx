import { useEffect, useMemo, useState } from 'react';
import { type Rect, transformRect } from '../../../core/geometry/geometry';
import { displayTransform } from '../../../core/geometry/pageSize';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import type { LayerProps } from '../../layers';
import { hitZones } from '../../pdf/editing/pageEditing';
import { sizeIn } from '../../pdf/opening/source';
import type { SearchResult } from '../../pdf/reading/search';
import { searchState } from '../../state/search/search';
import { useSlice } from '../../window/hooks';
import { whenFound } from '../kit/whenFound';

/** Near the letters at once, and on them as soon as the page has been read. */
function useZones({ page, source }: LayerProps, own: readonly SearchResult[]) {
  const [found, setFound] = useState({ own, zones: [] as readonly (readonly Rect[])[] });
  const isRunning = useSlice(searchState, ({ running }) => !!running);
  useEffect(() => {
    if (isRunning || own.length === 0) return;
    const zones = hitZones(
      source,
      page,
      own.map(({ places = [] }) => places),
    );
    return whenFound(zones, zones => setFound({ own, zones }));
  }, [isRunning, own, page, source]);
  return (result: SearchResult) => {
    const zones = found.own === own ? found.zones[own.indexOf(result)] : undefined;
    return zones?.length ? zones : result.rects;
  };
}

/** The look of the layer comes with the panel, without which nothing is found. */
export function SearchHighlightLayer(layer: LayerProps) {
  const { page, source, scale } = layer;
  const results = useSlice(searchState, state => state.results);
  const active = useSlice(searchState, ({ active }) => (active?.pageId === page.id ? active : null));
  const own = useMemo(() => results.filter(({ pageId }) => pageId === page.id), [results, page.id]);
  const zonesOf = useZones(layer, own);
  const size = sizeIn(source, page);
  if (!size || own.length === 0) return null;

  const transform = displayTransform(size, page.rotation, scale);
  const boxes = (rects: readonly Rect[], className: string) =>
    rects.map((rect, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a box is nothing but its place
      <div key={index} className={className} style={boxOfRect(transformRect(transform, rect))} />
    ));
  return (
    <div className="search-hits" aria-hidden="true">
      {boxes(own.flatMap(zonesOf), 'search-hit')}
      {boxes(active ? zonesOf(active) : [], 'search-hit active')}
    </div>
  );
}

import { useMemo } from 'react';
import { type Rect, transformRect } from '../../../core/document/geometry';
import { displayTransform } from '../../../core/document/pageSize';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import type { LayerProps } from '../../layers';
import { sizeIn } from '../../pdf/source';
import { searchState } from '../../state/search';
import { useSlice } from '../../window/hooks';

/** Its look comes with the panel, without which nothing is found. */
export function SearchHighlightLayer({ page, source, scale }: LayerProps) {
  const results = useSlice(searchState, state => state.results);
  const active = useSlice(searchState, ({ active }) => (active?.pageId === page.id ? active : null));
  const own = useMemo(() => results.filter(({ pageId }) => pageId === page.id), [results, page.id]);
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
      {boxes(
        own.flatMap(result => result.rects),
        'search-hit',
      )}
      {boxes(active?.rects ?? [], 'search-hit active')}
    </div>
  );
}

import { useMemo } from 'react';
import { inflate, type Rect, transformRect } from '../../../core/document/geometry';
import { selection } from '../../state/selection';
import { useSlice } from '../../window/hooks';
import type { PageFrame } from '../comments/pageFrame';
import { boxPath } from '../comments/svgPaths';

/** The zones and marks of a page as one shape each: there can be hundreds. The text below stays readable. */
export function ZoneShapes({ page, width, height, toLayer, minor }: PageFrame) {
  const { redactions, foreignRedactions } = page;
  const index = useSlice(selection, ({ content }) =>
    !minor && content?.pageId === page.id && 'redactionIndex' in content ? content.redactionIndex : -1,
  );
  const [zones, marks] = useMemo(() => {
    const pathOf = (rects: readonly Rect[]) => rects.map(rect => boxPath(transformRect(toLayer, rect))).join('');
    return [pathOf(redactions), pathOf(foreignRedactions?.flatMap(mark => mark.rects) ?? [])];
  }, [redactions, foreignRedactions, toLayer]);
  const selected = redactions[index];
  return (
    <svg className="redaction-shapes" width={width} height={height} aria-hidden="true">
      {marks && <path d={marks} className="foreign" />}
      {zones && <path d={zones} />}
      {selected && <path d={boxPath(inflate(transformRect(toLayer, selected), 3))} className="frame" />}
    </svg>
  );
}

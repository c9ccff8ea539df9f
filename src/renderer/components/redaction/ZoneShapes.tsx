import { useEffect, useMemo, useState } from 'react';
import { annotationBounds } from '../../../core/comments/shape/bounds';
import { inflate, type Rect, transformRect } from '../../../core/geometry/geometry';
import { strayLetters } from '../../pdf/editing/pageEditing';
import { goingWhole } from '../../state/redaction/goingWhole';
import { selection } from '../../state/selection';
import { useAppWindow, useSlice } from '../../window/hooks';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { boxPath } from '../kit/pageLayers/svgPaths';
import { whenFound } from '../kit/whenFound';

/** The zones and marks of a page as one shape each: there can be hundreds. The text below stays readable. */
export function ZoneShapes(frame: PageFrame) {
  const { page, width, height, toLayer, minor } = frame;
  const { redactions, redactionComments, foreignRedactions } = page;
  const index = useSlice(selection, ({ content }) =>
    !minor && content?.pageId === page.id ? content.redactionIndex : -1,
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
      {selected && !redactionComments?.[index] && <StrayLetters {...frame} zone={selected} />}
      {selected && <path d={boxPath(inflate(transformRect(toLayer, selected), 3))} className="frame" />}
    </svg>
  );
}

/** A zone drawn a little too high also takes letters of the next line, which its cover would not show. So do fields and text boxes. */
function StrayLetters({ page, source, toLayer, zone }: PageFrame & { zone: Rect }) {
  const app = useAppWindow();
  const [found, setFound] = useState({ zone, letters: [] as readonly Rect[] });
  // A page that can't be read becomes a picture.
  useEffect(
    () => whenFound(strayLetters(source, page, zone), letters => setFound({ zone, letters })),
    [source, page, zone],
  );
  const { fields, texts } = goingWhole(app, page, zone);
  const going = [
    ...(found.zone === zone ? found.letters : []),
    ...fields.map(({ rect }) => rect),
    ...texts.map(annotationBounds),
  ];
  return <path d={going.map(rect => boxPath(transformRect(toLayer, rect))).join('')} className="stray" />;
}

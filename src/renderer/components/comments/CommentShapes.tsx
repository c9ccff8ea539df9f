import { use } from 'react';
import type { Annotation } from '../../../core/comments/annotation';
import { annotationBounds } from '../../../core/comments/bounds';
import { intersect, type Rect } from '../../../core/document/geometry';
import { AnnotationShape } from './AnnotationShape';
import type { PageFrame } from './pageFrame';
import { ShownColors } from './readingColors';

/** Comments over the picture of their page, the last on top. */
export function CommentShapes({ comments, frame }: { comments: readonly Annotation[]; frame: PageFrame }) {
  const colors = use(ShownColors);
  // Each frame pays for it where there is no graphics card, and nobody reads a thumbnail.
  const blend = frame.minor ? undefined : colors.blend;
  return (
    <svg className="comment-shapes" width={frame.width} height={frame.height} aria-hidden="true">
      <g transform={`matrix(${frame.toLayer})`}>
        {sheetsOf(comments).map(([first, ...others]) => (
          <g key={first.id} style={{ mixBlendMode: first.kind === 'highlight' ? blend : undefined }}>
            {[first, ...others].map(comment => (
              <AnnotationShape key={comment.id} comment={comment} />
            ))}
          </g>
        ))}
      </g>
    </svg>
  );
}

type Sheet = [Annotation, ...Annotation[]];

/**
 * What is blended with the page costs a pass over it. So highlights share one, as long as none lies on another, whose
 * colour it has to let through.
 */
function sheetsOf(comments: readonly Annotation[]): Sheet[] {
  const sheets: Sheet[] = [];
  let marked: Rect[] = [];
  for (const comment of comments) {
    const sheet = sheets.at(-1);
    const isMark = comment.kind === 'highlight';
    const bounds = isMark ? annotationBounds(comment) : undefined;
    const joins =
      sheet && isMark === (sheet[0].kind === 'highlight') && !(bounds && marked.some(rect => intersect(rect, bounds)));
    if (joins) sheet.push(comment);
    else {
      sheets.push([comment]);
      marked = [];
    }
    if (bounds) marked.push(bounds);
  }
  return sheets;
}

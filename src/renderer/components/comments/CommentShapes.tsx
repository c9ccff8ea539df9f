import { use } from 'react';
import { annotationBounds } from '../../../core/comments/shape/bounds';
import { type DrawnComment, isPlainNote } from '../../../core/comments/shownComments';
import { intersect, type Rect } from '../../../core/geometry/geometry';
import { useStillInPicture } from '../../state/comments/shownComments';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { ShownColors } from '../kit/pageLayers/readingColors';
import { AnnotationPicture } from './AnnotationPicture';
import { AnnotationShape } from './AnnotationShape';

/**
 * Comments over the picture of their page, the last on top. Highlights are among them only while a gesture has them, and
 * where they lie on other comments: see `markPicture`.
 */
export function CommentShapes({ comments, frame }: { comments: readonly DrawnComment[]; frame: PageFrame }) {
  const { blend } = use(ShownColors);
  // In the view these are cards.
  const isInPicture = useStillInPicture(frame.page);
  const shapes = frame.minor ? comments : comments.filter(({ comment }) => !isPlainNote(comment));
  return (
    <svg className="comment-shapes" width={frame.width} height={frame.height} aria-hidden="true">
      <g transform={`matrix(${frame.toLayer})`}>
        {sheetsOf(shapes).map(sheet => (
          <g key={sheet[0].comment.id} style={{ mixBlendMode: isMark(sheet[0]) ? blend : undefined }}>
            {sheet.map(({ comment, look }) => (
              <g key={comment.id} visibility={isInPicture(comment) ? 'hidden' : undefined}>
                {/* As its own program has drawn it, for as long as that shows what it says. */}
                {look ? <AnnotationPicture frame={frame} look={look} /> : <AnnotationShape comment={comment} />}
              </g>
            ))}
          </g>
        ))}
      </g>
    </svg>
  );
}

type Sheet = [DrawnComment, ...DrawnComment[]];

const isMark = ({ comment, look }: DrawnComment) => comment.kind === 'highlight' && !look;

/**
 * What is blended with the page costs a pass over it. So highlights share one, as long as none lies on another, whose
 * colour it has to let through.
 */
function sheetsOf(comments: readonly DrawnComment[]): Sheet[] {
  const sheets: Sheet[] = [];
  let marked: Rect[] = [];
  for (const drawn of comments) {
    const sheet = sheets.at(-1);
    const bounds = isMark(drawn) ? annotationBounds(drawn.comment) : undefined;
    const covers = bounds && marked.some(rect => intersect(rect, bounds));
    if (sheet && isMark(sheet[0]) === !!bounds && !covers) sheet.push(drawn);
    else {
      sheets.push([drawn]);
      marked = [];
    }
    if (bounds) marked.push(bounds);
  }
  return sheets;
}

import { clamp } from '../../shared/clamp';
import { compact } from '../../shared/compact';
import type { Rect } from '../geometry/geometry';
import type { Annotation, CommentFont } from './annotation';
import { restyleAnnotation } from './shape/changeShape';
import { rewrite } from './text/textFrame';

/** What its dialog lets the user change of a comment. */
export interface CommentProperties extends Pick<Annotation, 'color' | 'author' | 'contents'> {
  /** In percent. */
  opacity: number;
  locked: boolean;
  subject: string;
  /** In points, as the next one; absent where the kind has none. */
  width?: number;
  fontSize?: number;
  font?: CommentFont;
}

export const propertiesOf = (comment: Annotation): CommentProperties => ({
  color: comment.color,
  author: comment.author,
  contents: comment.contents,
  opacity: Math.round(comment.opacity * 100),
  locked: !!comment.locked,
  subject: comment.subject ?? '',
  ...('width' in comment && { width: comment.width }),
  ...('fontSize' in comment && { fontSize: comment.fontSize, font: comment.font ?? { family: 'helvetica' } }),
});

/** What the user has left as it was says nothing: a comment of which nothing was changed comes back. */
export function changeProperties(
  comment: Annotation,
  before: CommentProperties,
  after: CommentProperties,
  view?: Rect,
): Annotation {
  const changed = Object.fromEntries(
    Object.entries(after).filter(([key, value]) => JSON.stringify(value) !== JSON.stringify(Reflect.get(before, key))),
  ) as Partial<CommentProperties>;
  const { color, width, fontSize, font, opacity, contents } = changed;
  const [author, subject] = [changed.author?.trim(), changed.subject?.trim()];
  if (Object.keys(changed).length === 0) return comment;

  const restyled = restyleAnnotation(comment, { color, width, fontSize, font });
  const described = compact({
    ...restyled,
    ...(opacity !== undefined && { opacity: clamp(opacity / 100, 0.1, 1) }),
    ...(author && { author }),
    ...(subject !== undefined && { subject: subject || undefined }),
    ...(changed.locked !== undefined && { locked: changed.locked || undefined }),
  }) as Annotation;
  return contents === undefined ? described : rewrite(described, contents, view);
}

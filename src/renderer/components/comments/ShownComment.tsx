import type { DrawnComment } from '../../../core/comments/shownComments';
import { AnnotationPicture } from './AnnotationPicture';
import { AnnotationShape } from './AnnotationShape';
import type { PageFrame } from './pageFrame';

/** As its own program has drawn it, for as long as that shows what it says. */
export const ShownComment = ({ comment, look, frame }: DrawnComment & { frame: PageFrame }) =>
  look ? <AnnotationPicture frame={frame} look={look} /> : <AnnotationShape comment={comment} />;

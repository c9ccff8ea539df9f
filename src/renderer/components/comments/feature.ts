import type { Feature } from '../../window/feature';
import { CommentLayer } from './CommentLayer';

export const commentsFeature: Feature = {
  layers: { annotation: CommentLayer },
};

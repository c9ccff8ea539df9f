import type { ComponentType } from 'react';
import { CreationSurface } from './creation/CreationSurface';
import { VertexMarks } from './creation/VertexMarks';
import type { PageFrame } from './pageFrame';
import { TypingPart } from './typing/TypingPart';

/**
 * What is done with comments on a page of the view, from the bottom to the top. Each part lies over the page's box and
 * lets the pointer through where it has nothing to do with it.
 */
export const COMMENT_PARTS: Readonly<Record<string, ComponentType<PageFrame>>> = {
  creation: CreationSurface,
  vertexMarks: VertexMarks,
  typing: TypingPart,
};

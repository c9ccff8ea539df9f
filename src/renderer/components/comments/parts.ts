import type { ComponentType } from 'react';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { CreationSurface } from './creation/CreationSurface';
import { VertexMarks } from './creation/VertexMarks';
import { HoverWindow } from './notes/HoverWindow';
import { NoteCards } from './notes/NoteCards';
import { NoteWindows } from './notes/NoteWindows';
import { CommentKeys } from './selecting/CommentKeys';
import { CommentPointer } from './selecting/CommentPointer';
import { Handles } from './selecting/Handles';
import { TrashButton } from './selecting/TrashButton';
import { TypingPart } from './typing/TypingPart';

/**
 * What is done with comments on a page of the view, from the bottom to the top. Each part lies over the page's box and
 * lets the pointer through where it has nothing to do with it.
 */
export const COMMENT_PARTS: Readonly<Record<string, ComponentType<PageFrame>>> = {
  keys: CommentKeys,
  pointer: CommentPointer,
  noteCards: NoteCards,
  creation: CreationSurface,
  vertexMarks: VertexMarks,
  handles: Handles,
  trash: TrashButton,
  noteWindows: NoteWindows,
  hoverWindow: HoverWindow,
  typing: TypingPart,
};

import type { Annotation } from '../../../../core/comments/annotation';
import { defineSlice } from '../../../window/slices';

/** They stay when they were pasted, and when another document is opened. */
export const commentClipboard = defineSlice({ comments: [] as readonly Annotation[] });

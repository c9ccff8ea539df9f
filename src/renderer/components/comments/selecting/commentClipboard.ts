import type { Annotation } from '../../../../core/comments/annotation';
import { defineSlice } from '../../../window/slices';

/** It stays when it was pasted, and when another document is opened. */
export const commentClipboard = defineSlice({ comment: null as Annotation | null });

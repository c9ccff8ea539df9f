import type { StylePatch } from '../../../core/textStyle/textSpans';
import type { TextStyle } from '../../../core/textStyle/textStyle';
import { defineSlice } from '../../window/slices';

export interface FontEntry {
  id: string;
  /** In the user's language. */
  label: string;
}

export interface FontQuestion {
  /** Its family is the id of an entry, or a font that can only be kept. */
  style: TextStyle;
  families: readonly FontEntry[];
  /** Gets what the user has changed. A key without a value clears it. */
  apply(patch: StylePatch<TextStyle>): void;
}

/** The dialog "Police" is shown while it has a question. */
export const fontDialog = defineSlice({ question: null as FontQuestion | null });

import type { History } from '../../../core/document/history';

/** A part of a text that is being typed; a caret where both are equal. */
export type Span = readonly [start: number, end: number];

/** What a step of undo did: more of the same belongs to it. */
export type Made = 'typed' | 'erased' | undefined;

/** Of a text while it is being typed. The document's own history knows nothing of it. */
export interface TypedHistory<State, Style> {
  history: History<State>;
  /** Of the letters that are typed next, where the user has chosen it for them. */
  style?: Style | undefined;
  /** What the last step has done. */
  made?: Made;
}

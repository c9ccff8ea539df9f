import { event, given, message } from './member';

/** What the user has typed for a dialog that was not there yet. */
export interface TypedAhead {
  /** What stands in the field then, with the selection in it. */
  text: string;
  from: number;
  to: number;
  /** The key that has ended it. */
  key?: 'Enter' | 'Escape';
}

/** Between a page that asks for a file and the core; no part of `desktop`. */
export const typedAheadMembers = {
  /** The dialog has the keyboard now. */
  takeTypedAhead: event(),
  /** null when nothing waits */
  typedAhead: message(given<TypedAhead | null>()),
};

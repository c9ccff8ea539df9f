import type { Annotation } from '../core/comments/annotation';
import type { TakenComment } from '../core/comments/takenComment';
import type { BinaryId } from '../core/document/binaries';
import type { DocumentExtras } from '../core/document/extras';
import type { PageRef } from '../core/document/pageRef';
import type { OpenView } from '../core/viewer/openingView';
import { event, given, message, request } from './member';

export interface FollowSource {
  id: string;
  name: string;
  /** Absent when the follow windows have it already. */
  bytes?: Uint8Array;
  password?: string;
  ownerPassword?: string;
  formGroup?: string;
}

/** A comment, or the id of one that the follow windows have already or that comes with the same page. */
export type FollowComment = string | Annotation;

/** A page that has changed. With thousands of comments, all of them at each change would be megabytes. */
export interface FollowPage extends Omit<PageRef, 'annotations' | 'takenComments'> {
  annotations: readonly FollowComment[];
  /** "same" when they have not changed. */
  takenComments?: 'same' | readonly (Omit<TakenComment, 'read'> & { read: FollowComment })[];
}

/** A document for the windows that follow it. The core passes it on and keeps nothing of it. */
export interface FollowState {
  /** The message has the whole document, and not what has changed since the last. */
  full: boolean;
  sources: readonly FollowSource[];
  /** A page that has not changed is its id alone. */
  pages: readonly (string | FollowPage)[];
  /** The pictures that layers draw, letterheads, and the files that the user has attached. Each is sent once. */
  binaries?: readonly (readonly [BinaryId, Uint8Array])[];
  /** Absent when they have not changed. */
  extras?: DocumentExtras;
  /** The files of the letterheads in `extras`, which are without bytes there. */
  templates?: readonly BinaryId[];
  title: string;
  /** What was redacted in it. */
  removedTexts?: readonly string[];
  /** For a window that starts. */
  view?: OpenView;
}

export const followWindowMembers = {
  followOpen: message(),
  /** tab id of the follow window that needs the whole document */
  onFollowRequest: event(given<number>()),
  /** The last follow window has gone. */
  onFollowEnd: event(),
  /** tab id of a follow window or null for all, state */
  followSend: message(given<number | null>(), given<FollowState>()),
  /** → the window's number, from 2; null when there is nothing to follow any more */
  followStart: request().answers<{ copy: number } | null>(),
  onFollowState: event(given<FollowState>()),
  followShowOrigin: message(),
  followClose: message(),
  /** The origin shows another document: its follow windows close. */
  followRelease: message(),
};

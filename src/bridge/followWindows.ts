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
}

/** A document for the windows that follow it. The core passes it on and keeps nothing of it. */
export interface FollowState {
  /** It is the whole document, and not what has changed since the last. */
  full: boolean;
  sources: readonly FollowSource[];
  /** A page that has not changed is its id alone. */
  pages: readonly (string | PageRef)[];
  /** Absent when they have not changed. */
  extras?: DocumentExtras;
  title: string;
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

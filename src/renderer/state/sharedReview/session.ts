import type { ReviewPresence, ReviewSettings } from '../../../core/sharedReview/reviewFiles';
import { defineSlice } from '../../window/slices';

export interface ReviewParticipant extends ReviewPresence {
  initiator: boolean;
}

/** How another participant is shown over the pages. */
export type ParticipantLook = 'tool' | 'laser' | 'none';

/** Why this window takes no part. */
export type ReviewAbsence =
  /** The user has left, or has not given the code. */
  | 'left'
  | 'removed'
  /** He doesn't want anything to be exchanged through that folder. */
  | 'refused';

export const OUT_OF_REVIEW = {
  /** The common folder, as this workstation has it; empty until it is found. */
  folder: '',
  /** Settings are read, access is granted: comments are exchanged. */
  joined: false,
  /** The settings read last: they hold while the folder is out of reach. */
  settings: null as ReviewSettings | null,
  /** The review was begun here. */
  isOwn: false,
  /** The others who are there. */
  participants: [] as readonly ReviewParticipant[],
  needsCode: false,
  /** The code has been given, here and until the document is opened again. */
  unlocked: false,
  /** Holds until the document is opened again. */
  absence: null as ReviewAbsence | null,
  /** The author whose view this window follows. */
  followed: null as string | null,
  looks: {} as Readonly<Record<string, ParticipantLook>>,
};

/** What this window knows of the shared review that its document belongs to. */
export const reviewSession = defineSlice(OUT_OF_REVIEW);

export const NOTHING_EXCHANGED = {
  /** The participants whose comments have been read, with the dates of their files. */
  participants: [] as readonly { author: string; updated: string }[],
  /** When it last succeeded; null before. */
  synced: null as Date | null,
  /** Why the last one has failed; empty when it hasn't. */
  error: '',
};

/** How the exchange of comments goes. */
export const reviewExchange = defineSlice(NOTHING_EXCHANGED);

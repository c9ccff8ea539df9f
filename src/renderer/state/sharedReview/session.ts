import type { ReviewPresence, ReviewSettings } from '../../../core/sharedReview/reviewFiles';
import { defineSlice } from '../../window/slices';

export interface ReviewParticipant extends ReviewPresence {
  initiator: boolean;
}

/** How another participant is shown over the pages. */
export type ParticipantLook = 'tool' | 'laser' | 'none';

/** What this window knows of the shared review that its document belongs to. */
export const reviewSession = defineSlice({
  /** Settings are read, access is granted: comments are exchanged. */
  joined: false,
  /** Those read last: they hold while the folder is out of reach. */
  settings: null as ReviewSettings | null,
  /** The others who are there. */
  participants: [] as readonly ReviewParticipant[],
  needsCode: false,
  /** The user has left it, here and until the document is opened again. */
  left: false,
  /** The author whose view this window follows. */
  followed: null as string | null,
  looks: {} as Readonly<Record<string, ParticipantLook>>,
});

/** How the exchange of comments goes. */
export const reviewExchange = defineSlice({
  /** Those whose comments have been read, with the dates of their files. */
  participants: [] as readonly { author: string; updated: string }[],
  /** When it last succeeded; null before. */
  synced: null as Date | null,
  /** Why the last one has failed; empty when it hasn't. */
  error: '',
});

import {
  cleanRecents,
  type RecentChange,
  type RecentEntry,
  readRecentChange,
  readRecentLimit,
} from '../shared/recentList';
import { type Argument, event, request } from './member';

const list: Argument<RecentEntry[]> = cleanRecents;
const change: Argument<RecentChange, RecentChange | null> = readRecentChange;
const limit: Argument<number> = readRecentLimit;

export const recentFileMembers = {
  /** `stored` is false while the core has never had a list. */
  recentsGet: request().answers<{ list: RecentEntry[]; stored: boolean }>(),
  /** the page's own list, taken over when the core has none → list kept */
  recentsSeed: request(list).answers<RecentEntry[]>(),
  /** change, number of entries kept besides the pinned ones → new list */
  recentsChange: request(change, limit).answers<RecentEntry[]>(),
  onRecentsChange: event(list),
};

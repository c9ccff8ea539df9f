import type { RecentChange, RecentEntry } from '../shared/recentList';
import { event, given, request } from './member';

export const recentFileMembers = {
  /** `stored` is false while the core has never had a list. */
  recentsGet: request().answers<{ list: RecentEntry[]; stored: boolean }>(),
  /** the page's own list, taken over when the core has none → list kept */
  recentsSeed: request(given<RecentEntry[]>()).answers<RecentEntry[]>(),
  /** change, number of entries kept besides the pinned ones → new list */
  recentsChange: request(given<RecentChange>(), given<number>()).answers<RecentEntry[]>(),
  onRecentsChange: event(given<RecentEntry[]>()),
};

/** A document opened lately. Pages and core use the same rules for their lists. */
export interface RecentEntry {
  name: string;
  /** Absolute path, which tells the entries apart. */
  location: string;
  /** When it was last opened, in ISO 8601; empty when unknown. */
  date: string;
  /** Stays in the list whatever the limit. */
  pinned?: boolean;
}

export type RecentChange =
  | { kind: 'remember'; name: string; location: string; date: string }
  | { kind: 'forget'; location: string }
  /** Pins it, or takes the pin away. */
  | { kind: 'pin'; location: string }
  /** The limit has changed. */
  | { kind: 'trim' };

/** Windows takes small letters for capitals, and either slash. Its paths begin with a drive or a server. */
const keyOf = (location: string) =>
  /^(?:[a-z]:|\\\\)/i.test(location) ? location.replaceAll('/', '\\').toLowerCase() : location;

/** The limit counts the entries that are not pinned. */
export function applyRecentChange(list: readonly RecentEntry[], change: RecentChange, limit: number): RecentEntry[] {
  if (change.kind === 'trim') return arrange(list, limit);
  const { location } = change;
  const isMeant = (entry: RecentEntry) => keyOf(entry.location) === keyOf(location);
  const others = list.filter(entry => !isMeant(entry));
  switch (change.kind) {
    case 'forget':
      return others;
    case 'pin':
      return arrange(
        list.map(entry => (isMeant(entry) ? { ...entry, pinned: !entry.pinned } : entry)),
        limit,
      );
    case 'remember': {
      const { name, date } = change;
      const pinned = list.find(isMeant)?.pinned;
      return arrange([{ name, location, date, ...(pinned && { pinned }) }, ...others], limit);
    }
  }
}

/** The pinned entries first, then the others up to the limit. */
export const arrange = (list: readonly RecentEntry[], limit: number): RecentEntry[] => [
  ...list.filter(({ pinned }) => pinned),
  ...list.filter(({ pinned }) => !pinned).slice(0, limit),
];

/** The entries of a list that comes from a file or a storage; what is none is left out. */
export const cleanRecents = (stored: unknown): RecentEntry[] =>
  Array.isArray(stored) ? stored.flatMap(entry => cleanEntry(entry) ?? []) : [];

function cleanEntry(entry: unknown): RecentEntry | null {
  const { name, location, date, pinned }: Partial<Record<string, unknown>> = Object(entry);
  if (typeof name !== 'string' || typeof location !== 'string' || !location) return null;
  return { name, location, date: typeof date === 'string' ? date : '', ...(pinned ? { pinned: true } : {}) };
}

/** Null for what is no change. */
export function readRecentChange(value: unknown): RecentChange | null {
  const { kind, location }: Partial<Record<string, unknown>> = Object(value);
  if (kind === 'trim') return { kind };
  if (kind === 'remember') {
    const entry = cleanEntry(value);
    return entry && { kind, name: entry.name, location: entry.location, date: entry.date };
  }
  if (kind !== 'forget' && kind !== 'pin') return null;
  return typeof location === 'string' && location ? { kind, location } : null;
}

/** From 5 to 50 entries; 15 for what is no number. */
export const readRecentLimit = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) ? Math.min(Math.max(Math.round(value), 5), 50) : 15;

/** A document opened lately. Pages and core use the same rules for their lists. */
export interface RecentEntry {
  name: string;
  /** Absolute path, which tells the entries apart: letter case counts. */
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

import type { HeaderFooterSettings } from '../headerFooter';

/** Where the next job of a plan begins. */
export interface BatesResume {
  /** The number after the last one that was given. */
  start: number;
  /** The same of the further counters. */
  more?: number[];
  /** Of the end, as ISO text. */
  date: string;
  /** As it was printed; empty for none. */
  last: string;
}

/** The settings for a job that goes on after that one. */
export function resumed(settings: HeaderFooterSettings, { start, more = [] }: BatesResume): HeaderFooterSettings {
  const { bates, batesMore } = settings;
  return {
    ...settings,
    bates: { ...bates, start },
    ...(batesMore && {
      batesMore: batesMore.map((counter, rank) => ({ ...counter, start: more[rank] ?? counter.start })),
    }),
  };
}

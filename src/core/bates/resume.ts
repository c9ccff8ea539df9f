import { isRecord } from '../../shared/json';
import { batesNumber, continueBates } from '../decorations/bates';
import type { HeaderFooterSettings } from '../decorations/headerFooter';

/** Where the next job of a plan begins. */
export interface BatesResume {
  /** The number after the last one that was given. */
  start: number;
  /** Where the further counters go on. */
  more?: number[];
  /** Of the end, as ISO text. */
  date: string;
  /** As it was printed; empty for none. */
  last: string;
}

/** Soon after it, two pages would show the same number: they are no longer counted one by one. */
const LAST_START = 9_000_000_000_000_000;
const isStart = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= LAST_START;

function readResume(stored: unknown): BatesResume | undefined {
  const { start, more, date, last } = isRecord(stored) ? stored : {};
  if (!isStart(start)) return undefined;
  return {
    start,
    ...(Array.isArray(more) && more.every(isStart) && { more }),
    date: typeof date === 'string' ? date : '',
    last: typeof last === 'string' ? last : '',
  };
}

/**
 * Under which numbers are kept that were given without a plan, beside the last ones of all: jobs of two cases take turns.
 * No plan's name begins with a space.
 */
export const seriesKey = ({ bates: { prefix, suffix = '' } }: HeaderFooterSettings) => ` ${prefix}…${suffix}`;

/** By the names of the plans. Damaged ones are left out. */
export type BatesResumes = ReadonlyMap<string, BatesResume>;

export const readResumes = (stored: unknown): BatesResumes =>
  new Map(
    Object.entries(isRecord(stored) ? stored : {}).flatMap(([plan, record]) => {
      const resume = readResume(record);
      return resume ? [[plan, resume]] : [];
    }),
  );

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

/** What the next job has to know once so many pages have their numbers. */
export function resumeAfter(settings: HeaderFooterSettings, pages: number, last?: string): BatesResume {
  const { bates, batesMore } = continueBates(settings, pages);
  return {
    start: bates.start,
    ...(batesMore && { more: batesMore.map(({ start }) => start) }),
    date: new Date().toISOString(),
    last: last ?? batesNumber(settings.bates, pages),
  };
}

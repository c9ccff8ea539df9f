import { batesNumber } from '../decorations/bates';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import type { BatesResume, BatesResumes } from './resume';

/**
 * The job that has gone furthest among those that have given the numbers with which one by these settings would begin.
 * Whatever its plan was: on the pages, only the numbers are seen.
 */
export const jobRepeated = (settings: HeaderFooterSettings, jobs: BatesResumes) =>
  [...jobs].filter(([, job]) => repeats(settings, job)).sort(([, one], [, other]) => other.start - one.start)[0];

function repeats({ bates }: HeaderFooterSettings, { start, last }: BatesResume) {
  const { prefix, suffix = '' } = bates;
  const number = Number(last.slice(prefix.length, last.length - suffix.length));
  // With another prefix they are others.
  return bates.start < start && batesNumber({ ...bates, start: number }, 1) === last;
}

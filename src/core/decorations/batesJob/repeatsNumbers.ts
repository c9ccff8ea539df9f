import { batesNumber } from '../bates';
import type { HeaderFooterSettings } from '../headerFooter';
import type { BatesResume } from './resume';

/** Whether a job that begins with the settings' own start would give numbers that the last one has given. */
export function repeatsNumbers({ bates }: HeaderFooterSettings, { start, last }: BatesResume) {
  const { prefix, suffix = '' } = bates;
  const number = Number(last.slice(prefix.length, last.length - suffix.length));
  // With another prefix they are others.
  return bates.start < start && (last === '' || batesNumber({ ...bates, start: number }, 1) === last);
}

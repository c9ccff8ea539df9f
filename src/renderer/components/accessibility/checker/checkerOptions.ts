/*
 * Reads and writes the user's choice of checks as JSON in the storage. Reading goes through
 * `parseCheckerOptions`, which turns whatever is stored into complete options.
 */
import { CHECKS } from '../../../../core/checker/checks';
import { isRecord, parseJson } from '../../../../shared/json';
import { readStored, writeStoredJson } from '../../../state/storage/storage';

export interface CheckerOptions {
  /** The ids of checks that the user doesn't want. */
  skip: string[];
  /** The dialog first asks what to check. */
  showAtStart: boolean;
}

export const OPTIONS_KEY = 'ostrel.verificateurAccessibilite';

export function parseCheckerOptions(stored: string | undefined | null): CheckerOptions {
  const read = parseJson(stored ?? undefined);
  // Anything that is not a record counts as no choice: all checks are done, without asking first.
  if (!isRecord(read)) return { skip: [], showAtStart: false };
  const skip = Array.isArray(read.skip) ? read.skip : [];
  // Going through `CHECKS` drops unknown ids and duplicates and sets the order: stored `fonts`,
  // `gone`, `fonts` gives `fonts` once.
  return {
    skip: CHECKS.map(({ id }): string => id).filter(id => skip.includes(id)),
    showAtStart: read.showAtStart === true,
  };
}

export const loadCheckerOptions = () => parseCheckerOptions(readStored(OPTIONS_KEY));
export const saveCheckerOptions = (options: CheckerOptions) => writeStoredJson(OPTIONS_KEY, options);

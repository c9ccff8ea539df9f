import {
  type BookmarkStyle,
  bookmarkStyles,
  type OfficeConversionOptions,
  officeOptions,
} from '../../../bridge/officeOptions';
import { isRecord } from '../../../shared/json';
import { readStoredJson, writeStoredJson } from '../storage/storage';

/** The styles are kept while the bookmarks come from elsewhere. */
export type StoredOfficeOptions = Required<OfficeConversionOptions>;

/** Proposed to whoever chooses styles for the first time. */
export const DEFAULT_STYLES: readonly BookmarkStyle[] = [1, 2, 3].map(level => ({ style: `heading ${level}`, level }));

const KEY = 'ostrel.conversionOffice';

/** For the next conversion: another tab may have changed them. */
export function loadOfficeOptions(): StoredOfficeOptions {
  const stored = readStoredJson(KEY);
  return { ...officeOptions(stored), styles: bookmarkStyles(isRecord(stored) ? stored.styles : undefined) };
}

export const saveOfficeOptions = (options: StoredOfficeOptions) => writeStoredJson(KEY, options);

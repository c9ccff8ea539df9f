import type { BookmarkStyle, OfficeConversionOptions } from '../../bridge/officeOptions';
import { isRecord, oneOf, readFields } from '../../shared/json';
import { readStoredJson, writeStoredJson } from './storage';

/** The styles are kept while the bookmarks come from elsewhere. */
export type StoredOfficeOptions = Required<OfficeConversionOptions>;

/** Proposed to whoever chooses styles for the first time. */
export const DEFAULT_STYLES: readonly BookmarkStyle[] = [1, 2, 3].map(level => ({ style: `heading ${level}`, level }));

const KEY = 'ostrel.conversionOffice';

const isStyle = (entry: unknown): entry is BookmarkStyle =>
  isRecord(entry) && typeof entry.style === 'string' && !!entry.style.trim();

/** For the next conversion: another tab may have changed them. */
export function loadOfficeOptions(): StoredOfficeOptions {
  const stored = readStoredJson(KEY);
  const styles = isRecord(stored) && Array.isArray(stored.styles) ? stored.styles.filter(isStyle) : [];
  const usual = { comments: false, properties: false, bookmarks: 'headings' } as const;
  const fields = readFields<Omit<StoredOfficeOptions, 'styles'>>(stored, usual, {
    bookmarks: oneOf(['headings', 'wordBookmarks', 'styles', 'none']),
  });
  return { ...fields, styles };
}

export const saveOfficeOptions = (options: StoredOfficeOptions) => writeStoredJson(KEY, options);

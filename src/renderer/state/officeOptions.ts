import type { OfficeConversionOptions } from '../../bridge/officeOptions';

export const loadOfficeOptions = (): OfficeConversionOptions => ({
  comments: false,
  properties: false,
  bookmarks: 'headings',
});

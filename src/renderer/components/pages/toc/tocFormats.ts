import { readTocOptions, type TocOptions } from '../../../../core/pages/toc/tocOptions';
import { isRecord } from '../../../../shared/json';
import { namedShelf } from '../../../state/storage/shelf';

/** The look of a table of contents under a name of the user's. */
export interface TocFormat {
  name: string;
  options: TocOptions;
}

/** In the order in which they were saved. */
export const tocFormats = namedShelf('quorvin-pdf.tocFormats', (stored): TocFormat | undefined => {
  const { name, options } = isRecord(stored) ? stored : {};
  return typeof name === 'string' && isRecord(options) ? { name, options: readTocOptions(options) } : undefined;
});

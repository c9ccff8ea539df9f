import { readTocOptions, type TocOptions } from '../../../../core/pages/toc/tocOptions';
import { isRecord } from '../../../../shared/json';
import { readStoredJson, writeStoredJson } from '../../../state/storage/storage';

/** The look of a table of contents under a name of the user's. */
export interface TocFormat {
  name: string;
  options: TocOptions;
}

const FORMATS = 'quorvin-pdf.tocFormats';

/** In the order in which they were saved. */
export function loadTocFormats(): TocFormat[] {
  const stored = readStoredJson(FORMATS);
  if (!Array.isArray(stored)) return [];
  return stored.flatMap(format =>
    isRecord(format) && typeof format.name === 'string' && isRecord(format.options)
      ? [{ name: format.name, options: readTocOptions(format.options) }]
      : [],
  );
}

export const saveTocFormats = (formats: readonly TocFormat[]) => writeStoredJson(FORMATS, formats);

// What a worker does with the files that it is given.
import { drawsImage } from '../../../core/content/drawsImage';
import { fill, setCoreTranslator, t } from '../../../core/i18n';
import { openPdf } from '../../../core/pdf/openPdf';
import type { IndexedContent } from '../../../core/search/embeddedIndex';
import type { FileHit } from '../../../core/search/fileHits';
import type { IndexContentFlags } from '../../../core/search/indexedKinds';
import { documentProps } from '../../../core/search/readContent';
import { createContentSearch, type FolderQuery } from '../../../core/search/searchContent';
import { embeddedIndexOf } from '../../../core/search/storedIndex';
import type { FileReference } from '../../platform/batch';
import { extractIndexedContent, readContent } from './extractContent';

export interface SearchedFile {
  hits: FileHit[];
  /** What could not be searched in it. */
  trouble?: string | undefined;
}

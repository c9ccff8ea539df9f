import type { PageBytes } from '../../../../core/pages/splitting/pageBytes';
import type { OpenedSource } from '../../../pdf/openSource';
import type { AppWindow } from '../../../window/appWindow';

interface PageBytesChoices {
  /** Another opened file instead of the document. */
  from?: Pick<OpenedSource, 'source' | 'pages' | 'extras'>;
  signal?: AbortSignal;
}

/** How much the pages bring into the files of a split. `sizeStarts` tells where these begin. */
export async function pageBytes(_app: AppWindow, _choices: PageBytesChoices = {}): Promise<PageBytes> {
  throw new Error('not yet');
}

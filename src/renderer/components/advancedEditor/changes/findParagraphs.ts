import type { SoughtText } from '../../../../core/advancedEditor/changes/occurrences';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { isScanEdit } from '../../../../core/text/scans/erasedAreas';
import { t } from '../../../i18n';
import type { DocumentSource } from '../../../pdf/opening/source';
import { readByMany } from '../../../pdf/workers/readByMany';
import { startWorker } from '../../../pdf/workers/startWorker';
import type { FoundOnPage, SoughtPage } from './paragraphFinder';

interface Finding {
  source(id: string): DocumentSource | undefined;
  sought: SoughtText;
  signal: AbortSignal;
  /** Some pages at a time, in no order. */
  onRead(pages: readonly ReadPage[]): Promise<void>;
}

export interface ReadPage extends FoundOnPage {
  page: PageRef;
}

const brokenOff = () => t('La lecture des pages s’est interrompue.');

/** Looks for a text in the paragraphs of all pages, many at a time. */
export const findParagraphs = (pages: Pages, { source, sought, signal, onRead }: Finding) =>
  readByMany<FoundOnPage[]>(pages, {
    source,
    signal,
    start() {
      const { call, end } = startWorker('paragraphs', { brokenOff });
      return {
        open: (file, password) => call('open', file, password),
        read: some => call('find', some.map(soughtPage), sought),
        end,
      };
    },
    onRead: (some, found) => onRead(some.map((page, index) => ({ page, ...(found[index] as FoundOnPage) }))),
  });

function soughtPage({ pageIndex, textEdits, hiddenTextGone }: PageRef): SoughtPage {
  const edits = textEdits.filter(edit => !isScanEdit(edit));
  return {
    pageIndex,
    hiddenTextGone,
    ...(edits.length > 0 && { texts: Object.fromEntries(edits.map(({ id, text }) => [id, text])) }),
  };
}

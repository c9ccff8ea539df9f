import type { BatchJournalEntry } from '../../../core/batch/journal';
import { t } from '../../i18n';
import { largeShelf } from '../storage/largeShelf';

/** The last runs in any tab. One of thousands of files is too long for the storage of settings. */
export const batchJournal = largeShelf<BatchJournalEntry>({
  key: 'ostrel.lots.journal',
  record: 'lots.journal',
  reader: async () => (await import('../../../core/batch/journal')).readJournal,
  notKept: x => t('Journal non enregistré : {x}', { x }),
});

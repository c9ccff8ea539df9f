import type { CustomStamp } from '../../../core/comments/customStamp';
import { t } from '../../i18n';
import { largeShelf } from '../storage/largeShelf';

/** The stamps that the user has made, in the order in which he made them. */
export const {
  load: loadStampLibrary,
  known: knownStamps,
  useEntries: useStamps,
  change: changeStamps,
} = largeShelf<CustomStamp>({
  key: 'quorvin-pdf.tampons',
  record: 'liste',
  reader: async () => (await import('../../../core/comments/checkStamp')).checkedStamps,
  notKept: x => t('Tampons non enregistrés : {x}', { x }),
});

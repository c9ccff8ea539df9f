import { type BatchChoices, type BatchSequence, renameSequence, saveSequence } from '../../../core/batch/sequence';
import { t } from '../../i18n';
import { largeShelf } from '../storage/largeShelf';

/** What the user has chosen for his files, under names: with letterheads and other PDFs. */
export const batchSequences = largeShelf<BatchSequence>({
  key: 'ostrel.lots.sequences',
  record: 'lots.sequences',
  reader: async () => (await import('../../../core/batch/readSequence')).readSequences,
  notKept: x => t('Séquences non enregistrées : {x}', { x }),
});

/** In the place of the one with its name. These fail with a sentence when the list can't be kept. */
export const keepSequence = (name: string, choices: BatchChoices) =>
  batchSequences.change(sequences => saveSequence(sequences, name, choices));
export const nameSequence = ({ id }: BatchSequence, name: string) =>
  batchSequences.change(sequences => renameSequence(sequences, id, name));
export const removeSequence = (removed: BatchSequence) =>
  batchSequences.change(sequences => sequences.filter(({ id }) => id !== removed.id));

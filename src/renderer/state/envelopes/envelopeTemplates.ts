import { t } from '../../i18n';
import { largeShelf } from '../storage/largeShelf';

/** The user's own, with their backgrounds: too large for the storage of settings. */
export const ownEnvelopes = largeShelf({
  key: 'ostrel.enveloppes',
  record: 'enveloppes',
  async reader() {
    const { readEnvelopeTemplate } = await import('../../../core/envelopes/template');
    return stored => (Array.isArray(stored) ? stored : []).flatMap(entry => readEnvelopeTemplate(entry) ?? []);
  },
  notKept: reason => t('Enveloppe non enregistrée : {reason}', { reason }),
});

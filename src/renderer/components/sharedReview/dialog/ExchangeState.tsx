/*
 * Shows the state of the comment exchange from the session: who has sent comments and when, the
 * last synchronisation, and what went wrong. It only reads state and starts no exchange itself.
 */
import { t } from '../../../i18n';
import { commentRefusal } from '../../../state/comments/comments';
import { reviewExchange } from '../../../state/sharedReview/session';
import { useSlice } from '../../../window/hooks';
import { Trouble } from '../../kit/controls/fields';
import { Heading } from '../../kit/dialogs/Section';
import { shownDate } from '../../kit/shownDate';
import { fateOfUnsent } from '../session/activeReview';

/** Whose comments are here, and since when nothing has been exchanged. */
export function ExchangeState() {
  const { participants, synced, error } = useSlice(reviewExchange);
  // What becomes of comments not yet sent. It is shown only beside an error, and not when
  // commenting is refused.
  const fate = useSlice(fateOfUnsent);
  // Only whether there is a refusal matters here, not its content.
  const isRefused = !!useSlice(commentRefusal);
  return (
    <>
      <Heading icon="comment">{t('Commentaires échangés')}</Heading>
      {participants.length === 0 && <p className="hint">{t('Personne d’autre pour l’instant.')}</p>}
      {participants.map(({ author, updated }) => (
        <p key={author}>
          {author || t('anonyme')} — {t('mis à jour le {date}', { date: shownDate(updated) ?? '' })}
        </p>
      ))}
      {synced && <p>{t('Dernière synchronisation : {time}', { time: shownDate(synced) ?? '' })}</p>}
      <Trouble>{error}</Trouble>
      {error && !isRefused && <p>{fate}</p>}
    </>
  );
}

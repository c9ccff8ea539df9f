/*
 * Lays out the running review: folder, own name, protection, participants, invitations and
 * exchange. What appears depends on the session's `absence` and on whether its settings have been
 * read. It changes nothing itself but passes `attempt` to the parts whose actions may fail, and
 * `work` to the inviting part.
 */
import { t } from '../../../i18n';
import { authorState } from '../../../state/comments/author';
import { useCollabPrefs } from '../../../state/sharedReview/collabPrefs';
import { type ReviewAbsence, reviewSession } from '../../../state/sharedReview/session';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Row, Trouble } from '../../kit/controls/fields';
import { Heading } from '../../kit/dialogs/Section';
import type { DialogWork } from '../../kit/dialogs/useDialogWork';
import { changeSecurity, chooseFolder } from '../actions';
import { reviewHere } from '../session/activeReview';
import { endOfReview } from '../session/announce';
import { ExchangeState } from './ExchangeState';
import { Inviting } from './Inviting';
import { Participants } from './Participants';
import { Security } from './Security';

/** Runs what may fail, and shows why. */
export type Attempt = (action: () => unknown) => void;

/**
 * The Record type demands a text for each kind of absence, so a new kind doesn't compile without
 * one.
 */
const ABSENCES: Readonly<Record<ReviewAbsence, string>> = {
  left: t('Vous ne participez plus à cette session dans cette fenêtre.'),
  removed: t('L’initiateur vous a retiré de la session.'),
  refused: t('Vous n’avez pas accepté ce dossier commun : rien n’y est lu ni écrit.'),
};

interface SessionFaceProps {
  isInitiator: boolean;
  work: DialogWork;
  attempt: Attempt;
}

export function SessionFace({ isInitiator, work, attempt }: SessionFaceProps) {
  const app = useAppWindow();
  // Undefined while there is no review here; the name of the folder then stays empty.
  const folder = useSlice(reviewHere)?.folder;
  const author = useSlice(authorState).author || t('anonyme');
  // A blank nickname falls back to the author name, which itself falls back to the word for
  // anonymous: '  ' with author 'Anna' shows 'Anna' twice.
  const nickname = useCollabPrefs().nickname.trim() || author;
  // `settings` may be missing, as before the first reading; the protection and the name of the
  // initiator are then left out.
  const { settings, absence } = useSlice(reviewSession);
  const end = useSlice(endOfReview);
  // An absence takes precedence over the message about the review's end. Those absent see neither
  // participants nor invitations. The exchange is hidden only after a refusal, so whoever has left
  // or was removed can still see when comments last came in. The initiator also finds those he has
  // removed, and readmits them all together.
  return (
    <>
      <p>
        {t('Dossier commun :')} <strong>{folder}</strong>{' '}
        <Button kind="plain" onClick={() => attempt(() => chooseFolder(app))}>
          {t('Il est ailleurs sur ce poste…')}
        </Button>
      </p>
      {!absence && (
        <p>
          {t('Vous participez sous le nom « {author} » (surnom : {nickname}).', { author, nickname })}{' '}
          {isInitiator && t('Vous avez lancé cette session.')}
          {settings && !isInitiator && t('Session lancée par {name}.', { name: settings.initiator || t('anonyme') })}
        </p>
      )}
      <Trouble>{absence ? ABSENCES[absence] : end}</Trouble>
      {settings && <Security settings={settings} isInitiator={isInitiator} attempt={attempt} />}
      {!absence && (
        <>
          <Heading icon="people">{t('Participants présents')}</Heading>
          <Participants isInitiator={isInitiator} attempt={attempt} />
        </>
      )}
      {isInitiator && !!settings?.removed.length && (
        <Row>
          <span className="hint">{t('Retirés de la session : {names}.', { names: settings.removed.join(', ') })}</span>
          <Button kind="plain" onClick={() => attempt(() => changeSecurity(app, { readmit: true }))}>
            {t('Les réadmettre')}
          </Button>
        </Row>
      )}
      {!absence && <Inviting work={work} />}
      {absence !== 'refused' && <ExchangeState />}
    </>
  );
}

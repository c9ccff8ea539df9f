/*
 * Hosts the dialog of the shared review and picks its face by the document: one to start a review
 * if it has none, one to run it otherwise. Starting or stopping changes the document's extras, and
 * the face follows from that without a switch of its own. Actions that may fail run through an
 * attempt, whose message is shown in the dialog.
 */
import './reviewDialog.css';
import { useState } from 'react';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { loadCollabPrefs } from '../../../state/sharedReview/collabPrefs';
import { reviewUi } from '../../../state/sharedReview/reviewUi';
import { reviewSession } from '../../../state/sharedReview/session';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { useDialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import { leaveReview, rejoinReview, type StartChoice, startReview, stopReview } from '../actions';
import { syncComments } from '../exchange/syncComments';
import { isInitiator as initiator } from '../session/activeReview';
import { SessionFace } from './SessionFace';
import { StartFace } from './StartFace';

/** Begins a review of the document, or shows the one it is in. */
export function ReviewSessionHost() {
  const app = useAppWindow();
  // Reduced to a boolean, as only the presence of a review decides which face is shown.
  const isInReview = useSlice(documentState, ({ extras }) => !!extras.review);
  const close = () => app.set(reviewUi, { open: false });
  // The early return comes after the last hook, so that the hooks run in the same order whether
  // the dialog is open or not.
  if (!useSlice(reviewUi).open) return null;
  return isInReview ? <RunningReview onClose={close} /> : <NewReview onClose={close} />;
}

function NewReview({ onClose }: { onClose(): void }) {
  const app = useAppWindow();
  const { trouble, attempt } = useAttempt();
  // The function form reads the preferences once, when the dialog appears, and not at each render.
  // The folder last preferred is the proposal.
  const [choice, setChoice] = useState<StartChoice>(() => ({
    folder: loadCollabPrefs().folder,
    code: '',
    mode: 'normal',
    live: false,
  }));
  const answer = {
    label: t('Démarrer la relecture'),
    // On success nothing is closed here: startReview writes the review into the document, and the
    // host then shows RunningReview in place of this component.
    give: () => attempt(() => startReview(app, choice)),
    disabled: !choice.folder,
  };
  return (
    <Dialog title={t('Relecture partagée')} size="medium" closeLabel={t('Fermer')} onClose={onClose} answer={answer}>
      <StartFace choice={choice} onChange={setChoice} />
      <Trouble>{trouble}</Trouble>
    </Dialog>
  );
}

/** The dialog is longer than its window, and what has failed stands at its top. */
const intoSight = (trouble: HTMLElement | null) => trouble?.scrollIntoView({ block: 'nearest' });

function RunningReview({ onClose }: { onClose(): void }) {
  const app = useAppWindow();
  // The progress of sending invitations, shared by the dialog, its fields and the inviting part
  // below.
  const work = useDialogWork(t('invitation'), () => {});
  const { trouble, attempt } = useAttempt();
  const { absence } = useSlice(reviewSession);
  const isInitiator = useSlice(initiator);
  // The buttons depend on role and absence. The initiator may stop the review but isn't offered
  // leaving it; the others may leave. Whoever is absent gets the way back in place of leaving and
  // synchronising.
  const aside = (
    <>
      {isInitiator && <Button onClick={() => stopReview(app)}>{t('Arrêter la relecture')}</Button>}
      {absence && <Button onClick={() => attempt(() => rejoinReview(app))}>{t('Rejoindre la session')}</Button>}
      {!absence && !isInitiator && <Button onClick={() => leaveReview(app)}>{t('Quitter la session')}</Button>}
      {!absence && <Button onClick={() => syncComments(app)}>{t('Synchroniser maintenant')}</Button>}
    </>
  );
  // The side buttons are withheld while an invitation is being made, so the review can't be
  // stopped or left from here in the middle of it.
  return (
    <Dialog title={t('Relecture partagée')} size="medium" onClose={onClose} work={work} aside={!work.running && aside}>
      <WorkFields work={work}>
        <SessionFace isInitiator={isInitiator} work={work} attempt={attempt} />
      </WorkFields>
      {trouble && (
        <div ref={intoSight}>
          <Trouble>{trouble}</Trouble>
        </div>
      )}
    </Dialog>
  );
}

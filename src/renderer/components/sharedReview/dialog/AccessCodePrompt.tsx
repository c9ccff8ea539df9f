/*
 * Asks for the access code of a protected review for as long as the session state says that one is
 * needed. The typed code goes to submitCode, which clears `needsCode` when it is right and so
 * takes the dialog away; a wrong one leaves it open with an error. Closing the dialog leaves the
 * session.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import { reviewSession } from '../../../state/sharedReview/session';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Field } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { leaveReview, submitCode } from '../actions';

/** Leaving the question leaves the session: its dialog leads back. */
export function AccessCodePrompt() {
  return useSlice(reviewSession).needsCode && <CodeDialog />;
}

/**
 * A component of its own, so that its state goes with it: the next question starts with an empty
 * field and no error.
 */
function CodeDialog() {
  const app = useAppWindow();
  const name = useSlice(reviewSession).settings?.initiator ?? '';
  const [code, setCode] = useState('');
  const [isWrong, setWrong] = useState(false);
  const answer = {
    label: t('Rejoindre'),
    // The error stays while the user types on, until the next answer is judged.
    give: () => setWrong(!submitCode(app, code)),
    disabled: !code.trim(),
  };
  return (
    <Dialog
      title={t('Relecture partagée : code d’accès')}
      size="small"
      closeLabel={t('Ne pas rejoindre')}
      onClose={() => leaveReview(app)}
      answer={answer}
    >
      <p>{t('Cette session est protégée : saisissez le code d’accès donné par {name}.', { name })}</p>
      <Field label={t('Code d’accès')} error={isWrong ? t('Code d’accès incorrect.') : null}>
        <input
          type="password"
          autoFocus
          autoComplete="off"
          value={code}
          onChange={({ target }) => setCode(target.value)}
        />
      </Field>
    </Dialog>
  );
}

/*
 * Shows why a save failed and offers whatever ways on the error brings with it. The host reads the
 * error from the savingUi slice and draws nothing while it is null. The dialog keeps no state and
 * hands the chosen action to onClose, so askAboutFailure can show it too, with an onClose of its
 * own.
 */
import { t } from '../../../i18n';
import { type SaveErrorInfo, savingUi } from '../../../state/files/saving';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';

export function SaveErrorHost() {
  const app = useAppWindow();
  const error = useSlice(savingUi, ui => ui.error);
  // The error is cleared before the action runs: a retry that fails at once may set a new one,
  // which clearing afterwards would wipe out.
  function close(act?: () => void) {
    app.set(savingUi, { error: null });
    act?.();
  }
  return error && <SaveErrorDialog {...error} onClose={close} />;
}

export function SaveErrorDialog({
  message,
  location,
  backup,
  document,
  retry,
  saveAs,
  onClose,
}: SaveErrorInfo & { onClose(act?: () => void): void }) {
  const elsewhere = saveAs && { label: t('Enregistrer sous…'), give: () => onClose(saveAs) };
  // Without a retry there are no buttons from here: saveAs, if given, goes to the Dialog as its
  // answer, and onEnter passes undefined to onClose, which then runs no action.
  const footer = retry && (
    <>
      <Button onClick={() => onClose()}>{t('Fermer')}</Button>
      {elsewhere && <Button onClick={elsewhere.give}>{elsewhere.label}</Button>}
      <Button kind="primary" autoFocus onClick={() => onClose(retry)}>
        {t('Réessayer')}
      </Button>
    </>
  );
  return (
    <Dialog
      title={t('Enregistrement impossible')}
      size="small"
      footer={footer}
      closeLabel={t('Fermer')}
      answer={retry ? undefined : elsewhere}
      onClose={() => onClose()}
      onEnter={() => onClose(retry)}
    >
      <p role="alert" className="copyable">
        {message}
      </p>
      {location && <p className="hint copyable">{location}</p>}
      {!backup && <p>{t('Le fichier enregistré sur le disque n’a pas été modifié.')}</p>}
      <p>
        {document
          ? t(
              'Le document reste ouvert avec vos modifications, toujours à enregistrer. Le détail est noté dans Aide › Journal et rapport.',
            )
          : t('Le document ouvert n’est pas modifié. Le détail est noté dans Aide › Journal et rapport.')}
      </p>
    </Dialog>
  );
}

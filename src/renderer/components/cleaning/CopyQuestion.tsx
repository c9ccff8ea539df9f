/*
 * Asks which version goes into the mail when a cleaned copy already exists: that copy, the open
 * document, or a fresh cleaning. The revision of the copy decides which answer is put forward.
 */
import { t } from '../../i18n';
import { type CleanedCopy, cleaningUi, openSendMail } from '../../state/cleaning';
import { documentState } from '../../state/document/document';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Dialog } from '../kit/dialogs/Dialog';
import { openCleaning } from './openCleaning';
import { sendCopy } from './saveCleaned';

/** Who has cleaned a document means to send the clean copy. It may be older than his last changes. */
export default function CopyQuestion({ copy }: { copy: CleanedCopy }) {
  const app = useAppWindow();
  // The copy is up to date only if the document still has the revision it was made from. A copy of
  // revision 7 beside a document at revision 9 counts as outdated.
  const isPresent = copy.revision === app.get(documentState).revision;
  const { name } = copy;
  const close = () => app.set(cleaningUi, { copy: null });
  // Wraps an answer so that this question is gone before the mail or the next dialog opens.
  const then = (act: () => unknown) => () => {
    close();
    act();
  };
  const send = then(() => sendCopy(app, copy));
  const clean = then(() => openCleaning(app, { sends: true, wasAsked: true }));

  // Enter and the focused button must agree: sending the copy while it is up to date, cleaning
  // again once it is outdated. The outdated copy can still be sent, but as a plain button.
  return (
    <Dialog
      title={t('Envoyer la copie nettoyée ?')}
      size="small"
      onClose={close}
      onEnter={isPresent ? send : clean}
      footer={
        <>
          <Button onClick={then(() => openSendMail(app))}>{t('Envoyer le document ouvert')}</Button>
          <Button onClick={send} {...(isPresent && { autoFocus: true, kind: 'primary' })}>
            {t('Envoyer la copie nettoyée')}
          </Button>
          {!isPresent && (
            <Button autoFocus kind="primary" onClick={clean}>
              {t('Nettoyer le document…')}
            </Button>
          )}
        </>
      }
    >
      <p>
        {isPresent
          ? t('Vous avez nettoyé ce document. La copie nettoyée est « {name} ».', { name })
          : t(
              'Ce document a changé depuis que vous l’avez nettoyé. La copie nettoyée, « {name} », n’a pas ces changements.',
              {
                name,
              },
            )}
      </p>
      <p className="hint">{t('Le document ouvert contient encore tout ce qui a été retiré de la copie.')}</p>
    </Dialog>
  );
}

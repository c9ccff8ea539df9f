import { t } from '../../i18n';
import { authorState } from '../../state/comments/author';
import { documentState, documentTitle } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { faxUi } from '../../state/fax';
import { setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/lateDialog';

const FaxDialog = lateDialog(async () => ({ default: (await import('./FaxDialog')).FaxDialog }));

function FaxHost() {
  const app = useAppWindow();
  const { author } = useSlice(authorState);
  const { printing, modificationDenied } = useSlice(authorRights);
  if (!useSlice(faxUi).open) return null;
  const close = () => app.set(faxUi, { open: false });
  return (
    <FaxDialog
      documentName={app.get(documentTitle)}
      author={author}
      mayPrint={printing}
      mayChange={!modificationDenied}
      onSend={async choice => {
        close();
        await (await import('./sendFax')).sendFax(app, choice);
      }}
      onClose={close}
    />
  );
}

function openFax(app: AppWindow) {
  const { security } = app.get(documentState).extras;
  // The service could not open it, and a fax would show what the password keeps.
  if (!security?.userPassword || security.scope === 'attachments') return app.set(faxUi, { open: true });
  setNotice(
    app,
    t(
      'Fax impossible : le document est protégé par un mot de passe ; retirez la protection pour ajouter une page de garde ou l’envoyer en TIFF.',
    ),
  );
}

/** Faxes, which leave by e-mail to a service. */
export const faxFeature: Feature = {
  commands: { sendFax: openFax },
  dialogs: { fax: FaxHost },
};

import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { setNotice } from '../../state/frame/status';
import { pageDialogs } from '../../state/pages/pageDialogs';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { whileOpen } from '../kit/dialogs/whileOpen';

const FaxHost = lateDialog(() => import('./FaxHost'));

function openFax(app: AppWindow) {
  const { security, certificates } = app.get(documentState).extras;
  if (certificates)
    return setNotice(
      app,
      t('Fax impossible : le document est chiffré pour certaines personnes, et un fax se lit sans certificat.'),
    );
  // The service could not open it, and a fax would show what the password keeps.
  if (!security?.userPassword || security.scope === 'attachments') return app.set(pageDialogs, { open: 'sendFax' });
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
  dialogs: { fax: whileOpen(FaxHost, 'sendFax') },
};

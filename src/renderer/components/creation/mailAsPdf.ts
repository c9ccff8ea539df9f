/*
 * Works in two stages that share the two lists `pdfs` and `troubles`. First a run converts the
 * files, finishes the results one after another and fills the lists; then, if the run succeeded, a
 * message is opened with them. What is said at the end joins the troubles of finishing with the
 * outcome of the sending.
 */
import type { NewFile } from '../../../bridge/files';
import type { MailResult } from '../../../bridge/mail';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { convertFiles, type FileToConvert } from '../files/incoming/convertFiles';
import { finishIfCreated } from '../files/incoming/finishCreated';
import { openMessage } from '../files/sending/openMessage';

/** Attaches the files to a new message, each as a PDF. None is opened or saved. */
export async function mailAsPdf(app: AppWindow, files: readonly FileToConvert[]) {
  const pdfs: NewFile[] = [];
  const troubles: string[] = [];
  const areMade = await app.run(t('création de PDF'), async app => {
    for (const pdf of await convertFiles(app, files)) {
      const { file, trouble } = await finishIfCreated(app, pdf);
      pdfs.push({ name: file.name, bytes: file.bytes });
      if (trouble) troubles.push(trouble);
    }
  });
  // Finishing may fail midway and leave `pdfs` partly filled, so the message depends on the result
  // of the run and not on the list.
  if (areMade)
    await openMessage(app, {
      send: mail => mail.sendMany(pdfs, {}),
      isOther: true,
      // The outcome comes last, after the troubles; without any trouble it stands alone, with no
      // dash.
      says: sent => [...troubles, outcome(sent)].join(' — '),
    });
}

function outcome({ result, names: { length: count } }: { result: MailResult; names: readonly string[] }) {
  if (result === 'sent')
    return t('{count} PDF créé(s) et remis à votre messagerie dans un nouveau message (non enregistrés).', { count });
  if (result === 'cancelled') return t('Envoi par e-mail annulé : les PDF créés ne sont pas enregistrés.');
  return t(
    'Aucune messagerie compatible trouvée : les {count} fichier(s) sont montrés dans l’Explorateur, glissez-les dans votre message.',
    { count },
  );
}

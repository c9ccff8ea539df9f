import type { MailResult } from '../../../bridge/mail';
import { t } from '../../i18n';
import { baseName, documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { type MessageFile, messageFile } from '../files/sending/messageFile';
import { openMessage } from '../files/sending/openMessage';

/**
 * Opens a message with the whole document to those whom the address names, whatever fields the button wants. Answers
 * whether it was sent, and the form is still as it was then.
 */
export async function mailForm(app: AppWindow, addresses: readonly string[], isComplete: () => boolean) {
  let file: MessageFile | null = null;
  await app.run(t('envoi du formulaire'), async app => {
    file = isComplete() ? await messageFile(app) : null;
  });
  return !!file && send(app, addresses, file);
}

async function send(app: AppWindow, addresses: readonly string[], { bytes, lacks }: MessageFile) {
  const { revision } = app.get(documentState);
  const to = addresses.join(', ');
  // For a message that the user has to write himself. By then another window has the focus, and this one may not.
  await navigator.clipboard?.writeText(to).catch(() => {});
  const recipients = addresses.map(address => ({ name: '', address }));
  const answer = await openMessage(app, {
    send: mail => mail.send(`${app.get(baseName)}.pdf`, bytes, { to: recipients }),
    says: ({ result }) => outcome(result, to),
    lacks,
  });
  return answer?.result === 'sent' && app.get(documentState).revision === revision;
}

function outcome(result: MailResult, to: string) {
  if (result === 'sent') return t('Formulaire remis à votre messagerie (destinataire : {to}).', { to });
  if (result === 'cancelled') return t('Envoi annulé.');
  return t(
    'Messagerie introuvable : le fichier est montré dans l’Explorateur ; destinataire : {to} (adresse copiée).',
    { to },
  );
}

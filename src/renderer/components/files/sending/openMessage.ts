import type { MailResult } from '../../../../bridge/mail';
import { t } from '../../../i18n';
import type { Platform } from '../../../platform/platform';
import { reportError } from '../../../startUp';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { failureText } from '../../../window/runner';

interface Message<Answer> {
  /** Hands the files over. */
  send(mail: Platform['mail']): Promise<Answer>;
  /** The sentence at the end. */
  says(answer: Answer): string;
  /** What is to be known of the files, as `messageFile` tells it. */
  lacks?: string | undefined;
}

/**
 * Opens a new message in the user's mail program, and tells in the end what became of it. He writes as long as he likes:
 * call this outside `app.run`, which would keep him from his document. Null after a failure, of which he knows.
 */
export async function openMessage<Answer extends { result: MailResult }>(
  app: AppWindow,
  { send, says, lacks }: Message<Answer>,
): Promise<Answer | null> {
  const tell = (sentence: string, stays: boolean) =>
    (stays || lacks ? setNotice : setStatus)(app, [sentence, lacks].filter(Boolean).join(' — '));
  tell(t('Ouverture d’un nouveau message dans votre messagerie…'), false);
  try {
    const answer = await send(app.platform.mail);
    tell(says(answer), answer.result === 'unavailable');
    return answer;
  } catch (error) {
    reportError(t('envoi'), error);
    setNotice(app, failureText(t('envoi'), error));
    return null;
  }
}

/** What became of one document; `name` is that of the attachment. */
export function mailOutcome({ result, name }: { result: MailResult; name: string }) {
  if (result === 'sent') return t('« {name} » a été remis à votre messagerie.', { name });
  if (result === 'cancelled') return t('Envoi par e-mail annulé.');
  return t(
    'Aucune messagerie compatible trouvée : « {name} » est montré dans l’Explorateur, glissez-le dans votre message.',
    { name },
  );
}

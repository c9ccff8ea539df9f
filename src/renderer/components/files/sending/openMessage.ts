import type { MailResult } from '../../../../bridge/mail';
import { t } from '../../../i18n';
import type { Platform } from '../../../platform/platform';
import { reportError } from '../../../startUp';
import { setNotice, setStatus } from '../../../state/frame/status';
import { isSought } from '../../../state/redaction/redactionTraces';
import type { AppWindow } from '../../../window/appWindow';
import { failureText } from '../../../window/runner';

interface Message<Answer> {
  /** Hands the files over. */
  send(mail: Platform['mail']): Promise<Answer>;
  /** The sentence at the end. */
  says(answer: Answer): string;
  /** What is to be known of the files, as `messageFile` tells it. */
  lacks?: string | undefined;
  /** The files have nothing to do with the open document, or were looked through before they were sealed. */
  isOther?: boolean;
}

/**
 * Opens a new message in the user's mail program, and tells in the end what became of it. He writes as long as he likes:
 * call this outside `app.run`, which would keep him from his document. Null after a failure, of which he knows.
 */
export async function openMessage<Answer extends { result: MailResult }>(
  app: AppWindow,
  { send, says, lacks, isOther }: Message<Answer>,
): Promise<Answer | null> {
  const tell = (sentence: string, stays: boolean) =>
    (stays || lacks ? setNotice : setStatus)(app, [sentence, lacks].filter(Boolean).join(' — '));
  tell(t('Ouverture d’un nouveau message dans votre messagerie…'), false);
  try {
    const answer = await send(isOther ? app.platform.mail : askingMail(app));
    tell(says(answer), answer.result === 'unavailable');
    return answer;
  } catch (error) {
    reportError(t('envoi'), error);
    setNotice(app, failureText(t('envoi'), error));
    return null;
  }
}

/** Asks first where a file still tells what was redacted in the open document, unless `messageFile` has done so. */
function askingMail(app: AppWindow): Platform['mail'] {
  const { mail } = app.platform;
  async function mayLeave(name: string, bytes: Uint8Array) {
    if (!isSought(app, [])) return true;
    let isAgreed = false;
    await app.run(t('envoi'), async inner => {
      const { agreesToTraces } = await import('./agreesToTraces');
      isAgreed = await agreesToTraces(inner, { name, bytes, removedTexts: [] });
    });
    return isAgreed;
  }
  return {
    send: async (name, bytes, extras) =>
      (await mayLeave(name, bytes)) ? mail.send(name, bytes, extras) : { result: 'cancelled', name },
    async sendMany(files, extras) {
      for (const { name, bytes } of files)
        if (!(await mayLeave(name, bytes))) return { result: 'cancelled', names: [] };
      return mail.sendMany(files, extras);
    },
  };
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

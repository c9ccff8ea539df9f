import type { signingMembers } from '../../bridge/signing';
import { isRecord, parseJson } from '../../shared/json';
import { t } from '../i18n';
import type { PageHandlers } from '../shell/serve';
import type { Dialogs, ShellWindow } from '../shell/shell';
import type { ProtectedStorage } from '../system/protectedStorage';

const hostOf = (url: string) => URL.parse(url.trim())?.host ?? '';

/**
 * Pages keep the protected forms, and name the server to which one is sent. Should a document take over its page, each
 * password still reaches only the server for which it was typed.
 */
export function timestampPasswords(storage: ProtectedStorage, dialogs: Pick<Dialogs, 'message'>) {
  /** Of earlier versions, which noted no server. */
  const agreed = new Set<string>();

  async function mayReceive(window: ShellWindow | null, host: string, form: string) {
    const key = `${host} ${form}`;
    if (agreed.has(key)) return true;
    const pressed = await dialogs.message(window, {
      kind: 'question',
      title: t('Mot de passe d’horodatage'),
      message: t('Envoyer à {host} le mot de passe enregistré pour l’horodatage ?', { host }),
      detail: t(
        'Saisissez-le de nouveau dans Fichier › Options › Signature et protection, et cette question ne reviendra plus.',
      ),
      buttons: [t('Envoyer'), t('Annuler')],
    });
    if (pressed === 0) agreed.add(key);
    return pressed === 0;
  }

  const handlers: PageHandlers<Pick<typeof signingMembers, 'protectSecret'>> = {
    protectSecret: (_caller, password, url) => storage.protect(JSON.stringify({ host: hostOf(url), password })),
  };
  return {
    handlers,
    /** Undefined when it is not for this server, or can't be read any more. */
    async read(form: string, url: string, window: ShellWindow | null): Promise<string | undefined> {
      const text = await storage.read(form).catch(() => undefined);
      if (text === undefined) return undefined;
      const host = hostOf(url);
      const kept = parseJson(text);
      // Another secret of the program is for no server.
      if (isRecord(kept)) return kept.host === host ? (kept.password as string) : undefined;
      return (await mayReceive(window, host, form)) ? text : undefined;
    },
  };
}

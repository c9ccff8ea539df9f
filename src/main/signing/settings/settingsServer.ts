import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { isRecord } from '../../../shared/json';
import { plainAddress } from '../../../shared/plainAddress';
import { t } from '../../i18n';
import { jsonFile } from '../../jsonFile';
import type { Dialogs, ShellWindow } from '../../shell/shell';
import { isWebAddress } from '../servers/download';
import { fetchSettings } from './fetchSettings';

const digestOf = (file: Uint8Array) => createHash('sha256').update(file).digest('hex');

/**
 * Where the settings of this workstation come from. Pages keep the address and name it: the user has agreed to it here, so
 * that no document that has taken over its page sends or fetches anything elsewhere.
 */
export function settingsServer(profile: string, dialogs: Pick<Dialogs, 'message'>) {
  const file = jsonFile(join(profile, 'serveur-parametres.json'));
  /** By address: a field that is left and a button that is pressed may ask at once. */
  const asked = new Map<string, Promise<boolean>>();
  let received = '';

  const isAllowed = (address: string) => {
    const stored = file.read();
    return isRecord(stored) && stored.address === address;
  };
  async function ask(address: string, window: ShellWindow | null) {
    const pressed = await dialogs.message(window, {
      kind: 'question',
      title: t('Paramètres de protection'),
      message: t('Charger les paramètres de protection de ce poste depuis cette adresse ?'),
      detail: [
        isWebAddress(address) ? plainAddress(address) : address.replace(/\s+/g, ' '),
        t(
          'Les identités que contient un fichier signé par une identité approuvée seront approuvées sans autre question.',
        ),
      ].join('\n\n'),
      buttons: [t('Autoriser'), t('Annuler')],
    });
    if (pressed === 0) file.write({ address });
    return pressed === 0;
  }
  async function allow(given: string, window: ShellWindow | null): Promise<boolean> {
    const address = given.trim();
    if (isAllowed(address)) return true;
    const answer = asked.get(address) ?? ask(address, window).finally(() => asked.delete(address));
    asked.set(address, answer);
    return answer;
  }

  return {
    allow,
    async fetch(address: string, window: ShellWindow | null) {
      if (!(await allow(address, window))) throw new Error(t('vous n’avez pas autorisé cette adresse'));
      const settings = await fetchSettings(address);
      received = digestOf(settings);
      return settings;
    },
    /** Whether this file is what came last. */
    hasSent: (settings: Uint8Array) => digestOf(settings) === received,
  };
}

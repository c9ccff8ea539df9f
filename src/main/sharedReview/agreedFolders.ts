import { isAbsolute, join, resolve } from 'node:path';
import { isRecord } from '../../shared/json';
import { pathKey } from '../../shared/pathKey';
import { t } from '../i18n';
import { jsonFile } from '../jsonFile';
import type { Dialogs, View } from '../shell/shell';

/** By its name alone: asking a server for anything would already tell it who the user is. */
const placeOf = (folder: string) => pathKey(resolve(folder));

/** Names that no folder has, and that would write their own words into the question. */
const MISLEADING = /[\p{Cc}\p{Zl}\p{Zp}\u202a-\u202e\u2066-\u2069]|^.{500}/u;
const isPlain = (folder: string) => isAbsolute(folder) && !MISLEADING.test(folder);

/**
 * The common folders that the user has chosen or agreed to. Any PDF can name one, on any server: before his answer nothing
 * is read or written there.
 */
export function createAgreedFolders(profile: string, dialogs: Pick<Dialogs, 'message' | 'pickFolder'>) {
  const file = jsonFile(join(profile, 'relectures.json'));
  const kept = () => {
    const read = file.read();
    const folders = isRecord(read) ? read.dossiers : undefined;
    return Array.isArray(folders) ? folders.filter(folder => typeof folder === 'string') : [];
  };
  const agreed = new Map(kept().map(folder => [placeOf(folder), folder]));
  const answers = new Map<string, Promise<string | null>>();

  function add(folder: string) {
    agreed.set(placeOf(folder), folder);
    file.write({ dossiers: [...new Set([...kept(), folder])] });
  }

  async function pick({ window }: View, title: string, folder: string) {
    const chosen =
      window &&
      (await dialogs.pickFolder(window, {
        title,
        ...(folder && { folder }),
        isOpenToPage: async typed => isAgreed(typed),
      }));
    if (chosen) add(chosen);
    return chosen;
  }

  /** The document names it as whoever began the review has it. */
  async function ask(page: View, folder: string) {
    const pressed = await dialogs.message(page.window, {
      kind: 'question',
      title: t('Relecture partagée'),
      message: t('Ce document est en relecture partagée. Échanger vos commentaires par ce dossier commun ?'),
      detail: `${folder}\n\n${t('Votre nom, vos commentaires et, si elles sont partagées en temps réel, les pages du document y seront écrits. N’acceptez que si vous connaissez ce dossier.')} ${t('S’il est ailleurs sur ce poste, par exemple sous une autre lettre, choisissez-le.')}`,
      buttons: [t('Participer'), t('Choisir le dossier…'), t('Ne pas participer')],
    });
    if (pressed === 1) return pick(page, t('Dossier commun de la relecture (réseau, OneDrive…)'), '');
    if (pressed !== 0) return null;
    add(folder);
    return folder;
  }

  const isAgreed = (folder: string) => isAbsolute(folder) && agreed.has(placeOf(folder));
  return {
    isAgreed,
    pick,
    all: () => [...agreed.values()],
    /** Several tabs may ask at once, for one answer: the folder, or the one that the user has chosen in its place. */
    async agree(page: View, folder: string, again: boolean) {
      if (isAgreed(folder)) return folder;
      if (!isPlain(folder)) return null;
      const place = placeOf(folder);
      const before = answers.get(place);
      if (before && (!again || (await before))) return before;
      const answer = ask(page, folder);
      answers.set(place, answer);
      return answer;
    },
  };
}

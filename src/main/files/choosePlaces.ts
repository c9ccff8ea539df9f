import { relative } from 'node:path';
import { numberedPath } from '../folders/freeNames';
import { targetIn } from '../folders/targetIn';
import { t } from '../i18n';
import type { Dialogs, PickFolder, ShellWindow } from '../shell/shell';
import { fileFacts } from './fileFacts';
import { checkPageFolder, mayPageFill } from './pageAccess';

/** Places named in the question; the others are counted. */
const MOST_NAMED = 8;

/** Asks for a folder, and before files of these names are replaced there. Null when the user cancels either. */
export async function choosePlaces(dialogs: Dialogs, window: ShellWindow, ask: PickFolder, names: readonly string[]) {
  const isOpenToPage = (folder: string) => mayPageFill(folder, placesIn(folder, names));
  const folder = await dialogs.pickFolder(window, { ...ask, isOpenToPage });
  if (!folder) return null;
  const places = placesIn(folder, names);
  await checkPageFolder(folder, places);
  const facts = await Promise.all(places.map(fileFacts));
  const present = places.filter((_place, index) => facts[index]).map(place => relative(folder, place));
  if (present.length && !(await mayReplace(dialogs, window, present))) return null;
  return { folder, places, replaced: places.filter((_place, index) => facts[index]) };
}

/** A file whose name another one has, in whatever case, is numbered; a name that only one has stays. */
function placesIn(folder: string, names: readonly string[]): string[] {
  const wanted = names.map(name => targetIn(folder, name));
  const taken = new Set(wanted.map(caseless));
  const given = new Set<string>();
  return wanted.map(own => {
    let place = own;
    if (given.has(caseless(own))) {
      for (let number = 2; taken.has(caseless(place)); number++) place = numberedPath(own, number);
    }
    given.add(caseless(own));
    taken.add(caseless(place));
    return place;
  });
}
const caseless = (path: string) => path.toLowerCase();

async function mayReplace(dialogs: Dialogs, window: ShellWindow, present: readonly string[]): Promise<boolean> {
  const others = present.length - MOST_NAMED;
  const named = present.slice(0, MOST_NAMED);
  const pressed = await dialogs.message(window, {
    kind: 'warning',
    title: t('Fichiers déjà présents'),
    message: t('{n} fichier(s) du même nom existe(nt) déjà dans ce dossier.', { n: present.length }),
    detail: [...named, ...(others > 0 ? [t('… et {n} autre(s)', { n: others })] : [])].join('\n'),
    buttons: [t('Remplacer'), t('Annuler')],
    main: 1,
    cancel: 1,
  });
  return pressed === 0;
}

import type { CombineFile } from '../../../../core/build/combineFiles';
import { pathIn } from '../../../../shared/fileName';
import { samePath } from '../../../../shared/recentFolders';
import { noteEvent, noteStep } from '../../../activityNotes';
import { t } from '../../../i18n';
import { combineInWorker } from '../../../pdf/building/combineInWorker';
import type { DocumentFile } from '../../../pdf/opening/source';
import { STANDARD } from '../../../state/creationProfiles/nextProfile';
import { documentState } from '../../../state/document/document';
import { allRemoved } from '../../../state/redaction/redactionTraces';
import type { ActionWindow } from '../../../window/appWindow';
import { finishCreated, tellCreated } from '../../files/incoming/finishCreated';
import { noLongerLocked, takeable } from '../../files/incoming/takeable';
import { openFiles, openPaths } from '../../files/opening/openDocuments';
import { withHiddenLayers } from '../../files/saving/hiddenLayers';
import { withSignatures } from '../../files/saving/leftOut';
import type { CombineChoice, CombineItem, CombinePlace } from './combineChoice';

/** A file that has been read, with what is taken of it. */
export type ReadItem = Pick<CombineItem, 'name' | 'range' | 'folder'> & { file: DocumentFile };

/** For the journal. */
const PLACES: Record<CombinePlace, string> = {
  new: 'nouveau document',
  start: 'au début',
  end: 'à la fin',
  before: 'avant une page',
  after: 'après une page',
};

/**
 * Puts the files together where the user wants them. Nothing has changed when it fails, nor when it answers false: then
 * a file stays closed for want of its password.
 */
export async function combine(app: ActionWindow, choice: CombineChoice, signal: AbortSignal): Promise<boolean> {
  const { items, place, page, bookmarks } = choice;
  const { pages } = app.get(documentState);
  const { length } = pages;
  const present = length ? `, document ouvert de ${length} page(s)` : '';
  noteEvent(
    'assemblage',
    `${items.length} fichier(s), ${PLACES[place]}, signets ${bookmarks ? 'oui' : 'non'}${present}`,
  );
  const read = await readItems(app, items, signal);
  if (!read) return false;
  app.track(t('Combinaison des fichiers'))(read.length - 1, read.length);
  if (place === 'new') await combineAsNew(app, read, choice, signal);
  else
    await (await import('./addCombined')).addCombined(
      app,
      read,
      { ...choice, place, beside: pages[page - 1]?.id },
      signal,
    );
  return true;
}

async function readItems(app: ActionWindow, items: readonly CombineItem[], signal: AbortSignal) {
  const read: ReadItem[] = [];
  for (const [done, { name, file, location, range, folder }] of items.entries()) {
    signal.throwIfAborted();
    app.track(t('Lecture de {name}', { name }))(done, items.length);
    noteStep(`lecture du fichier ${done + 1}/${items.length}`);
    const found = file ?? (location === undefined ? undefined : await app.platform.readFile(location));
    if (!found) continue;
    const taken = await takeable(app, found, signal);
    if (!taken) return null;
    read.push({ name, range, folder, file: taken });
  }
  return read;
}

async function combineAsNew(
  app: ActionWindow,
  read: readonly ReadItem[],
  { items, bookmarks, keepExtension, destination, profileId = STANDARD }: CombineChoice,
  signal: AbortSignal,
) {
  const files = read.map(
    ({ name, range, folder, file: { bytes, password, ownerPassword } }): CombineFile => ({
      name,
      bytes,
      password: password || ownerPassword,
      range,
      folder,
    }),
  );
  const options = { bookmarks, keepExtension, onStep: noteStep };
  const combined = await combineInWorker(files, options, signal);
  const { pages: count } = combined;
  const { length } = files;
  const [madeOf] = items.flatMap(({ location, file }) => location ?? file?.location ?? file?.madeOf ?? []);
  const own = app.get(documentState).file?.location;
  const hasOwn = own && items.some(({ location }) => location && samePath(location, own));
  const removedTexts = hasOwn ? allRemoved(app) : [];
  const made = { name: destination?.name ?? 'Fusion.pdf', bytes: combined.bytes, unsaved: true, madeOf, removedTexts };
  const { file, trouble } = await finishCreated(app, made, profileId);
  const { password } = file;
  const unlocked = password ? '' : noLongerLocked(read.map(({ file }) => file));
  // Another tab may show it.
  const notice = [trouble, unlocked].filter(Boolean).join(' — ');

  if (!destination) {
    await openFiles(app, [{ ...file, notice }]);
    const done = t('{length} fichier(s) combiné(s) : {count} page(s). Enregistrez le document (Enregistrer sous).', {
      length,
      count,
    });
    return tellCreated(app, withSignatures(done, combined), trouble, unlocked);
  }
  const { folder, name } = destination;
  const saved = await app.platform.batch.writeNewFile(folder, name, file.bytes).catch(error => {
    // The message of a failed save is the end of a sentence.
    throw new Error(t('« {name} » n’a pas pu être enregistré : {error}', { name, error: error.message }), {
      cause: error,
    });
  });
  const location = pathIn(folder, saved);
  // He has just had it protected: nobody asks him for its password.
  if (password || notice || removedTexts.length)
    await openFiles(app, [{ ...(await app.platform.readFile(location)), password, notice, removedTexts }]);
  else await openPaths(app, [location]);
  const done = t('{length} fichier(s) combiné(s) : {count} page(s), enregistrées dans {location}.', {
    length,
    count,
    location,
  });
  tellCreated(app, withHiddenLayers(withSignatures(done, combined), combined.hiddenLayers), trouble, unlocked);
}

// The indexes of the user's list, as the search in files and the index manager use them.
import { INDEX_EXTENSION, WORKSTATION_INDEX } from '../../../../core/search/textIndex/indexPaths';
import { type IndexSettings, indexTitle, newIndex } from '../../../../core/search/textIndex/indexSettings';
import type { ListedFile } from '../../../../core/search/textIndex/memoryIndex';
import { fileName } from '../../../../shared/fileName';
import { pathKey } from '../../../../shared/pathKey';
import { serverOf } from '../../../../shared/serverOf';
import { t } from '../../../i18n';
import type { IndexSummary, UpdateMode } from '../../../pdf/fileSearch/indexKeeper';
import { createTextIndexes, type TextIndexes } from '../../../pdf/fileSearch/textIndexes';
import type { IndexProgress, UpdateReport } from '../../../pdf/fileSearch/updateIndex';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { onWindows } from '../../../platform/onWindows';
import type { Platform } from '../../../platform/platform';
import { setNotice } from '../../../state/frame/status';
import { chosenIndexes, type IndexingProgress } from '../../../state/search/folderSearch';
import { changeIndexList, changeRedactedFiles, loadIndexList } from '../../../state/search/indexList';
import { textIndexState } from '../../../state/search/textIndexes';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';

/**
 * Keyed by platform, so callers with the same platform share one TextIndexes. The weak key lets
 * the entry go once nothing else holds the platform.
 */
const opened = new WeakMap<Platform, TextIndexes>();

function indexesOf({ platform }: AppWindow) {
  const indexes = opened.get(platform) ?? createTextIndexes(platform);
  opened.set(platform, indexes);
  return indexes;
}

/** What the list calls an index, also one that can't be read. */
export function nameOfIndex(location: string, index: IndexSummary | null | undefined) {
  // A summary gives the title from its settings. Null (the read failed) and undefined (not read
  // yet) both fall back to the location.
  if (index) return indexTitle(index.settings);
  return location === WORKSTATION_INDEX ? t('Index du poste') : fileName(location);
}

/** Read each time that they are shown: other tabs and workstations change the indexes too. */
export async function readKnownIndexes(app: AppWindow) {
  // Offered before the reads begin, so that the search in files has the chosen names while slow
  // locations are still being read.
  offerChosen(app);
  await Promise.all(
    loadIndexList().map(async ({ location }) => {
      // Caught for each index, so one that fails doesn't reject the Promise.all and the others are
      // still kept.
      try {
        keep(app, location, await indexesOf(app).read(location));
      } catch (error) {
        // Null records that the read failed, whereas a location without an entry hasn't been read
        // yet.
        keep(app, location, null);
        setNotice(app, t('Index non lu : {x}', { x: describeLoadError(error) }));
      }
    }),
  );
}

function keep(app: AppWindow, location: string, index: IndexSummary | null) {
  // The map is copied from the state of this very moment, with no await between get and set. Reads
  // that end side by side in readKnownIndexes therefore don't overwrite each other's entries.
  app.set(textIndexState, { read: new Map(app.get(textIndexState).read).set(location, index) });
  offerChosen(app);
}

/** To the search in files. */
function offerChosen(app: AppWindow) {
  const { read } = app.get(textIndexState);
  const chosen = loadIndexList()
    .filter(({ selected }) => selected)
    .map(({ location }) => location);
  // The closures below hold the chosen locations as they are now. Whatever changes the list or the
  // summaries has to call this again, or the search would go on with the old choice. An index that
  // is unread or broken counts 0 files: 120 files and a null make 120.
  app.set(chosenIndexes, {
    indexes: {
      names: chosen.map(location => nameOfIndex(location, read.get(location))),
      fileCount: chosen.reduce((count, location) => count + (read.get(location)?.fileCount ?? 0), 0),
      manage: () => app.set(textIndexState, { isManaged: true }),
      update: (onProgress, signal) => updateChosen(app, chosen, onProgress, signal),
      search: (query, signal) => indexesOf(app).search(chosen, query, signal),
    },
  });
}

/**
 * Updates one index after the other and returns what could not be done as one text, empty when
 * there is nothing to tell. After an abort the remaining indexes are skipped.
 */
async function updateChosen(
  app: AppWindow,
  chosen: readonly string[],
  onProgress: (progress: IndexingProgress) => void,
  signal: AbortSignal,
) {
  const sentences: string[] = [];
  for (const location of chosen) {
    // Looked up anew in each round, since updateIndex replaces the map in the state while this
    // loop runs.
    const index = app.get(textIndexState).read.get(location);
    // Without folders there is nothing to read, and one that is broken says so in the manager.
    if (signal.aborted || !index?.settings.folders.length) continue;
    const report = await updateIndex(app, location, 'update', onProgress, signal);
    sentences.push(...sentencesOf(report));
  }
  return sentences.join(' ');
}

export async function updateIndex(
  app: AppWindow,
  location: string,
  mode: UpdateMode,
  onProgress: (progress: IndexProgress) => void,
  signal: AbortSignal,
) {
  const report = await indexesOf(app).update(location, mode, onProgress, signal);
  // The report brings the new summary, so the file count offered to the search follows the update.
  keep(app, location, report.index);
  return report;
}

/** Nobody is to find any more what files have lost: the indexes that have them read them anew. */
export async function forgetRedacted(app: AppWindow, files: readonly ListedFile[]) {
  const indexes = indexesOf(app);
  for (const file of files) {
    // The list is loaded again for each file, as it may change during the awaits.
    for (const { location } of loadIndexList()) {
      try {
        // Only an index that has the file is updated. The run shows no progress, and nothing can
        // abort its signal.
        if (await indexes.has(location, file.location))
          await indexes.update(location, 'update', () => {}, new AbortController().signal, file);
      } catch (error) {
        setNotice(app, t('Index non lu : {x}', { x: describeLoadError(error) }));
      }
    }
    // A note goes only if both path and time match, so one made for another state of the same file
    // stays.
    changeRedactedFiles(noted =>
      noted.filter(({ location, mtime }) => location !== file.location || mtime !== file.mtime),
    );
  }
}

/** What an update could not do. */
export function sentencesOf({ unread, unlisted }: UpdateReport): string[] {
  // A condition that doesn't hold leaves false in the array, which the filter drops: two unread
  // files and no unlisted folder give one sentence.
  return [
    unlisted.length > 0 &&
      t('Dossier vide ou hors d’atteinte, dont l’index garde le texte : {folders}.', { folders: unlisted.join(', ') }),
    unread.length > 0 && t('{count} {count|fichier non lu|fichiers non lus}.', { count: unread.length }),
  ].filter(sentence => sentence !== false);
}

export function selectIndex(app: AppWindow, location: string, selected: boolean) {
  changeIndexList(list => list.map(entry => (entry.location === location ? { location, selected } : entry)));
  offerChosen(app);
}

function addIndex(app: AppWindow, location: string, index: IndexSummary) {
  // Compared by pathKey, so that an index already listed under another spelling of its path is
  // replaced, not listed twice.
  const isOther = (entry: { location: string }) => pathKey(entry.location) !== pathKey(location);
  changeIndexList(list => [...list.filter(isOther), { location, selected: true }]);
  // Must follow the change of the list: keep offers the chosen indexes from that list, and the new
  // one would be missing from it.
  keep(app, location, index);
  return location;
}

/** Null when the user gives up. */
export async function createIndex(app: AppWindow, title: string) {
  const location = await app.platform.textIndex.pick('create');
  if (location === null) return null;
  // The extension is cut off in any case of letters. The name that is left serves only when the
  // title is empty.
  const name = fileName(location).replace(new RegExp(`\\.${INDEX_EXTENSION}$`, 'i'), '');
  return addIndex(app, location, await indexesOf(app).create(location, newIndex(title || name)));
}

/** Null when the user gives up. */
export async function openIndex(app: AppWindow) {
  const location = await app.platform.textIndex.pick('open');
  if (location === null) return null;
  // Read before it is listed: a file that can't be read throws here, and the list stays as it was.
  const index = await indexesOf(app).read(location);
  return (await mayReachFrom(app, location)) ? addIndex(app, location, index) : null;
}

/** The server may be a stranger's, and Windows tells each server who asks for a file, with a proof of the password. */
async function mayReachFrom(app: AppWindow, location: string) {
  // Only Windows needs the question, so elsewhere the list of servers stays empty and the answer
  // is yes.
  const named = onWindows ? await indexesOf(app).servers(location) : [];
  // The index's own server has already been reached by reading it. With servers a and b named in
  // an index that lies on a, only b is asked about.
  const others = named.filter(server => server !== serverOf(location));
  if (!others.length) return true;
  return askConfirm({
    title: t('Fichiers d’autres serveurs'),
    message: [
      t('Cet index mène à des fichiers de ces serveurs :'),
      others.join('\n'),
      t(
        'Ils apprendront votre nom d’utilisateur et pourront chercher à deviner votre mot de passe. N’ouvrez cet index que si vous les connaissez.',
      ),
    ].join('\n\n'),
    confirm: t('Ouvrir'),
    loses: true,
  });
}

/** Takes an index off the list. Its file stays. */
export function forgetIndex(app: AppWindow, location: string) {
  changeIndexList(list => list.filter(entry => entry.location !== location));
  indexesOf(app).forget(location);
  // The summary stays in textIndexState, but names and counts go by the list, so the search no
  // longer sees this index.
  offerChosen(app);
}

export async function changeIndex(app: AppWindow, location: string, before: IndexSettings, after: IndexSettings) {
  const shown = app.get(textIndexState).read.get(location);
  // Shows the new settings at once, without waiting for the file. The summary that the change
  // returns then takes their place.
  if (shown) keep(app, location, { ...shown, settings: after });
  keep(app, location, await indexesOf(app).change(location, before, after));
}

import { fileName, folderOf } from '../../shared/fileName';
import { extensionOf } from '../document/canOpenAttachment';
import { insideFolder, sameish, watchCandidate } from './watchCandidate';
import { isWatching, type WatchSettings } from './watchSettings';
import { watchExtensions } from './watchSources';

/** Whether the watched folder takes this file, wherever it lies. */
export const watchTakes = (location: string, settings: WatchSettings) =>
  isWatching(settings) &&
  (sameish(folderOf(location)) === sameish(settings.input) ||
    (settings.subfolders === true && insideFolder(location, settings.input))) &&
  watchExtensions(settings.source).includes(extensionOf(fileName(location)).toLowerCase()) &&
  watchCandidate(location, settings);

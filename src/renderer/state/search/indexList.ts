import { WORKSTATION_INDEX } from '../../../core/search/textIndex/indexPaths';
import type { ListedFile } from '../../../core/search/textIndex/memoryIndex';
import { isRecord } from '../../../shared/json';
import { pathKey } from '../../../shared/pathKey';
import { shelf } from '../storage/shelf';

/** An index that the user knows. */
interface IndexListEntry {
  /** Empty for that of the workstation, which always comes first. */
  location: string;
  /** The search looks into it. */
  selected: boolean;
}

function readEntry(stored: unknown): IndexListEntry | undefined {
  const { location, selected } = isRecord(stored) ? stored : {};
  return typeof location === 'string' ? { location, selected: selected !== false } : undefined;
}

/** Of several entries for one file, the first counts. */
function complete(entries: IndexListEntry[]): IndexListEntry[] {
  const ofWorkstation = entries.find(({ location }) => location === WORKSTATION_INDEX);
  const keys = entries.map(({ location }) => pathKey(location));
  return [
    ofWorkstation ?? { location: WORKSTATION_INDEX, selected: true },
    ...entries.filter(({ location }, at) => location !== WORKSTATION_INDEX && keys.indexOf(pathKey(location)) === at),
  ];
}

export const {
  load: loadIndexList,
  useEntries: useIndexList,
  change: changeIndexList,
} = shelf('ostrel.index.liste', readEntry, complete);

function readFile(stored: unknown): ListedFile | undefined {
  const { location, size, mtime } = isRecord(stored) ? stored : {};
  return typeof location === 'string' && typeof size === 'number' && typeof mtime === 'number'
    ? { location, size, mtime }
    : undefined;
}

/** Files that have lost what was redacted, until the indexes have too: also when the program is closed at once. */
export const { load: loadRedactedFiles, change: changeRedactedFiles } = shelf('ostrel.index.caviardes', readFile);

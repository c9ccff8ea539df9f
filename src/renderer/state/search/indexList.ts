import { pathKey, WORKSTATION_INDEX } from '../../../core/search/textIndex/indexPaths';
import { isRecord, parseJson } from '../../../shared/json';
import { readStored, writeStoredJson } from '../storage/storage';

/** An index that the user knows. */
export interface IndexListEntry {
  /** Empty for that of the workstation, which always comes first. */
  location: string;
  /** The search looks into it. */
  selected: boolean;
}

const LIST = 'ostrel.index.liste';

export function parseIndexList(stored: string | undefined): IndexListEntry[] {
  const found = new Map<string, IndexListEntry>();
  const entries = parseJson(stored);
  for (const entry of Array.isArray(entries) ? entries : []) {
    if (!isRecord(entry) || typeof entry.location !== 'string') continue;
    const { location, selected } = entry;
    if (!found.has(pathKey(location))) found.set(pathKey(location), { location, selected: selected !== false });
  }
  const workstation = found.get(WORKSTATION_INDEX) ?? { location: WORKSTATION_INDEX, selected: true };
  found.delete(WORKSTATION_INDEX);
  return [workstation, ...found.values()];
}

export const loadIndexList = () => parseIndexList(readStored(LIST));

export const saveIndexList = (list: readonly IndexListEntry[]) => writeStoredJson(LIST, list);

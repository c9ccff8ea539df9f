import { isRecord, parseJson } from '../../../shared/json';
import { RAIL_ITEMS, type RailId } from '../../panels';
import { derive } from '../../window/slices';
import { documentState } from '../document/document';
import { pageSetting } from '../storage/pageSetting';

export interface RailPrefs {
  hidden: readonly RailId[];
  /** The panels that open to the right of the document. */
  right: readonly RailId[];
}

export const DEFAULT_RAIL: RailPrefs = { hidden: ['hand', 'select', 'watermarks'], right: [] };

/** How many documents keep a rail of their own. */
const MAX_DOCS = 200;

function readPrefs(stored: unknown): RailPrefs {
  const list = (name: keyof RailPrefs) => {
    const ids = isRecord(stored) && stored[name];
    return Array.isArray(ids) ? ids.filter(id => Object.hasOwn(RAIL_ITEMS, String(id))) : DEFAULT_RAIL[name];
  };
  return { hidden: list('hidden'), right: list('right').filter(id => id !== 'pages') };
}

const common = pageSetting('ostrel.barreVolets', stored => readPrefs(parseJson(stored)));

/** The one saved last comes last. */
const ofDocuments = pageSetting<Readonly<Record<string, RailPrefs>>>(
  'ostrel.barreVoletsDocuments',
  text => {
    const stored = parseJson(text);
    const entries = Object.entries(isRecord(stored) ? stored : {}).filter(([, prefs]) => isRecord(prefs));
    return Object.fromEntries(entries.map(([key, prefs]) => [key, readPrefs(prefs)]));
  },
  documents => Object.keys(documents).length === 0,
);

/** Of the document that can have a rail of its own. */
export const railLocation = derive(
  ({ get }) => [get(documentState)],
  ({ file, following }) => (following ? undefined : file?.location),
);

/** As Windows compares paths. */
const keyOf = (location: string) => location.trim().replaceAll('/', '\\').toLowerCase();

export const ownRailPrefs = (location?: string) => (location && ofDocuments.get()[keyOf(location)]) || null;

export const loadRailPrefs = (location?: string) => ownRailPrefs(location) ?? common.get();

export function useRailPrefs(location?: string) {
  common.useValue();
  ofDocuments.useValue();
  return loadRailPrefs(location);
}

export const saveRailPrefs = common.set;

/** Without any, the document follows the common rail again. */
export function saveOwnRailPrefs(location: string, prefs: RailPrefs | null) {
  const { [keyOf(location)]: _former, ...others } = ofDocuments.get();
  const entries = Object.entries(prefs ? { ...others, [keyOf(location)]: prefs } : others);
  ofDocuments.set(Object.fromEntries(entries.slice(-MAX_DOCS)));
}

/** How many items stand on a rail of this height. Where not all fit, the last place leads to the others. */
export function railFit(height: number, count: number) {
  const places = Math.floor((height - 2) / 40);
  return count <= places ? count : Math.max(0, places - 1);
}

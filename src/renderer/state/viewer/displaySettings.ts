// How the interface looks. A value here that keeps it from starting must not lock the user out.
import { isRecord, parseJson } from '../../../shared/json';

const CACHE = 'quorvin-pdf.recent-thumbnails';

// biome-ignore format: by their owners
const DISPLAY_KEYS = [
  'quorvin-pdf.theme',
  'ostrel.ruban', 'ostrel.ruban.place', 'ostrel.ruban.position', 'ostrel.accesRapide',
  'ostrel.largeurVolets', 'quorvin-pdf.pagesWidth', 'quorvin-pdf.thumbWidth',
  'ostrel.barreVolets', 'ostrel.barreVoletsDocuments',
  'quorvin-pdf.viewAids', 'ostrel.affichage.ouverture', 'ostrel.affichage.dernieresVues', 'ostrel.pleinEcran',
  'ostrel.rendu', 'ostrel.loupe',
  'quorvin-pdf.recent-view', CACHE, 'quorvin-pdf.options.onglet',
  'ostrel.vignettes.cadre', 'ostrel.vignettes.indicateur',
  'quorvin-pdf.postit', 'ostrel.signets.preferences', 'ostrel.enveloppes.grandesVignettes',
];

const BACKUP = 'ostrel.sansEchec.affichage';

/** Without what is only a cache. */
export const displaySnapshot = (storage: Storage): Record<string, string> =>
  Object.fromEntries(
    DISPLAY_KEYS.flatMap(key => {
      const text = key === CACHE ? null : storage.getItem(key);
      return text === null ? [] : [[key, text]];
    }),
  );

/** Gives what they were. */
export function resetDisplaySettings(storage: Storage) {
  const before = displaySnapshot(storage);
  for (const key of DISPLAY_KEYS) storage.removeItem(key);
  return before;
}

/** Sets them aside for this launch. Where they can't be kept, it fails and they stay. */
export function enterSafeDisplay(storage: Storage) {
  if (storage.getItem(BACKUP) === null) storage.setItem(BACKUP, JSON.stringify(displaySnapshot(storage)));
  resetDisplaySettings(storage);
}

/** Gives them back, in place of what was chosen during the safe start. */
export function leaveSafeDisplay(storage: Storage) {
  const backup = parseJson(storage.getItem(BACKUP) ?? undefined);
  if (isRecord(backup)) {
    resetDisplaySettings(storage);
    for (const key of DISPLAY_KEYS) if (typeof backup[key] === 'string') storage.setItem(key, backup[key]);
  }
  storage.removeItem(BACKUP);
}

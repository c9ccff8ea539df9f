import { isRecord, parseJson } from '../../../shared/json';
import { t } from '../../i18n';
import { DEFAULTS, type PrintLayoutSettings, readLayoutSettings } from './layoutSettings';
import { cleanFormats, type NamedFormats } from './namedFormats';

/** What belongs to a single print, or to its pages. */
const UNSAVED = [
  'dpi',
  'comments',
  'fieldsOnly',
  'scaling',
  'reverse',
  'noMargins',
  'sheetOrientation',
  'posterScale',
  'posterOverlap',
  'posterMarks',
] as const satisfies (keyof PrintLayoutSettings)[];

/** How several pages come onto a sheet, saved under a name. */
export type ImpositionPreset = Omit<PrintLayoutSettings, (typeof UNSAVED)[number]>;
export type Presets = ReadonlyMap<string, ImpositionPreset>;

export const IMPOSITION_KEYS = Object.keys(DEFAULTS).filter(
  key => !UNSAVED.some(unsaved => unsaved === key),
) as (keyof ImpositionPreset)[];

export const presetOf = (settings: PrintLayoutSettings) =>
  Object.fromEntries(IMPOSITION_KEYS.map(key => [key, settings[key]])) as unknown as ImpositionPreset;

/** Each with all its fields, also those that came later than it was saved. */
export function readPresets(raw: unknown): Presets {
  const presets = new Map<string, ImpositionPreset>();
  for (const [given, preset] of isRecord(raw) ? Object.entries(raw) : []) {
    const name = given.trim();
    if (name && isRecord(preset)) presets.set(name, presetOf(readLayoutSettings(preset)));
  }
  return presets;
}

/** Whether the dialog could have set all that it has. */
function isSound(preset: unknown) {
  if (!isRecord(preset)) return false;
  const sound = readLayoutSettings(preset);
  return IMPOSITION_KEYS.every(key => !Object.hasOwn(preset, key) || preset[key] === sound[key]);
}

const FILE_FORMAT = 'ostrel-pdf/reglages-imposition';

/** The file that carries them to another workstation. */
export const settingsFile = (presets: Presets, formats: NamedFormats) =>
  JSON.stringify(
    { format: FILE_FORMAT, presets: Object.fromEntries(presets), formats: Object.fromEntries(formats) },
    null,
    1,
  );

/** Of such a file. Fails when it is none, or holds what the dialog could not have set. */
export function parsePresets(text: string): Presets {
  const file = parseJson(text);
  if (file === undefined) throw new Error(t('fichier de réglages illisible (JSON attendu)'));
  if (!isRecord(file) || file.format !== FILE_FORMAT || !isRecord(file.presets))
    throw new Error(t('ce fichier n’est pas un fichier de réglages d’imposition d’Ostrel PDF'));
  for (const [name, preset] of Object.entries(file.presets))
    if (!isSound(preset))
      throw new Error(
        t('ce fichier est endommagé : le réglage « {name} » contient une valeur impossible', { name: name.trim() }),
      );
  return readPresets(file.presets);
}

/** Of the same file; empty when it has none. */
export function parseFormats(text: string): NamedFormats {
  const file = parseJson(text);
  return cleanFormats(isRecord(file) && file.format === FILE_FORMAT ? file.formats : undefined);
}

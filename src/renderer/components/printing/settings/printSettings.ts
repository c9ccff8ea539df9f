// What the print dialog keeps. All tabs share it.
import { type PrintLayoutSettings, readLayoutSettings } from '../../../../core/printing/settings/layoutSettings';
import { cleanFormats, type NamedFormats } from '../../../../core/printing/settings/namedFormats';
import { type Presets, readPresets } from '../../../../core/printing/settings/presets';
import { readStoredJson, writeStoredJson } from '../../../state/storage';

const SETTINGS_KEY = 'quorvin-pdf.impression';
const PRESETS_KEY = 'quorvin-pdf.impression.reglages';
const FORMATS_KEY = 'quorvin-pdf.impression.formats';

export const loadSettings = () => readLayoutSettings(readStoredJson(SETTINGS_KEY));
export const saveSettings = (settings: PrintLayoutSettings) => writeStoredJson(SETTINGS_KEY, settings);

export const loadPresets = () => readPresets(readStoredJson(PRESETS_KEY));
export const savePresets = (presets: Presets) => writeStoredJson(PRESETS_KEY, Object.fromEntries(presets));

export const loadFormats = () => cleanFormats(readStoredJson(FORMATS_KEY));
export const saveFormats = (formats: NamedFormats) => writeStoredJson(FORMATS_KEY, Object.fromEntries(formats));

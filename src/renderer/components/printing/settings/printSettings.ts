// What the print dialog keeps. All tabs share it, but for what belongs to the document of one.
import {
  ofDocument,
  ofUser,
  type PrintLayoutSettings,
  readLayoutSettings,
} from '../../../../core/printing/settings/layoutSettings';
import { cleanFormats, type NamedFormats } from '../../../../core/printing/settings/namedFormats';
import { type Presets, readPresets } from '../../../../core/printing/settings/presets';
import { documentPrint } from '../../../state/printing';
import { readStoredJson, writeStoredJson } from '../../../state/storage/storage';
import type { AppWindow } from '../../../window/appWindow';

const SETTINGS_KEY = 'quorvin-pdf.impression';
const PRESETS_KEY = 'quorvin-pdf.impression.reglages';
const FORMATS_KEY = 'quorvin-pdf.impression.formats';

/** Earlier versions stored those of the document too. */
const loadOwn = () => ofUser(readLayoutSettings(readStoredJson(SETTINGS_KEY)));

export const loadSettings = (app: AppWindow): PrintLayoutSettings => ({
  ...loadOwn(),
  ...app.get(documentPrint).settings,
});

export function saveSettings(app: AppWindow, settings: PrintLayoutSettings) {
  app.set(documentPrint, { settings: ofDocument(settings) });
  writeStoredJson(SETTINGS_KEY, ofUser(settings, loadOwn()));
}

/** Gives what brings the present ones back. */
export function rememberSettings(app: AppWindow) {
  const own = loadOwn();
  const { settings } = app.get(documentPrint);
  return () => {
    app.set(documentPrint, { settings });
    writeStoredJson(SETTINGS_KEY, own);
  };
}

export const loadPresets = () => readPresets(readStoredJson(PRESETS_KEY));
export const savePresets = (presets: Presets) => writeStoredJson(PRESETS_KEY, Object.fromEntries(presets));

export const loadFormats = () => cleanFormats(readStoredJson(FORMATS_KEY));
export const saveFormats = (formats: NamedFormats) => writeStoredJson(FORMATS_KEY, Object.fromEntries(formats));

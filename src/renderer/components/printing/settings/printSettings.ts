// What the print dialog keeps. All tabs share it, but for what belongs to the document of one.
import {
  ofDocument,
  ofUser,
  type PrintLayoutSettings,
  readLayoutSettings,
} from '../../../../core/printing/settings/layoutSettings';
import { cleanFormats } from '../../../../core/printing/settings/namedFormats';
import { readPresets } from '../../../../core/printing/settings/presets';
import { documentPrint } from '../../../state/printing';
import { storedValue } from '../../../state/storage/shelf';
import { readStoredJson, writeStoredJson } from '../../../state/storage/storage';
import type { AppWindow } from '../../../window/appWindow';

const SETTINGS_KEY = 'quorvin-pdf.impression';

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

/** What the user keeps under names, which the storage has as one record. */
function storedMap<Value>(key: string, read: (stored: unknown) => ReadonlyMap<string, Value>) {
  const { change, ...map } = storedValue(key, read, Object.fromEntries);
  return {
    ...map,
    /** In the places of those with their names, or last. */
    keep: (...entries: (readonly [name: string, value: Value])[]) => change(kept => new Map([...kept, ...entries])),
    remove: (removed: string) => change(kept => new Map([...kept].filter(([name]) => name !== removed))),
  };
}

export const printPresets = storedMap('quorvin-pdf.impression.reglages', readPresets);
export const sheetFormats = storedMap('quorvin-pdf.impression.formats', cleanFormats);

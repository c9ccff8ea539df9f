import { type PrintLayoutSettings, readLayoutSettings } from '../../../../core/printing/settings/layoutSettings';
import { readStoredJson, writeStoredJson } from '../../../state/storage';

const SETTINGS_KEY = 'quorvin-pdf.impression';

export const loadSettings = () => readLayoutSettings(readStoredJson(SETTINGS_KEY));
export const saveSettings = (settings: PrintLayoutSettings) => writeStoredJson(SETTINGS_KEY, settings);

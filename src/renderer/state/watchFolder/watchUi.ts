import { isRecord } from '../../../shared/json';
import { defineSlice } from '../../window/slices';
import { readStoredJson } from '../storage/storage';

export const WATCH_KEY = 'ostrel.dossierSurveille';

/** Every tab asks: what reads the settings in full is loaded only where there is something to watch. */
export function watchIsOn() {
  const stored = readStoredJson(WATCH_KEY);
  return isRecord(stored) && stored.enabled === true && !!stored.input && !!stored.output;
}

export const watchUi = defineSlice({
  open: null as 'settings' | 'tasks' | null,
  /** The folder is to be watched, by this tab or another. */
  isOn: watchIsOn(),
});

import { isRecord, parseJson } from '../../../shared/json';
import { defineSlice } from '../../window/slices';
import { pageSetting } from '../storage/pageSetting';

export interface AutoSaveSetting {
  enabled: boolean;
  /** Between two copies. */
  minutes: number;
}

export const MOST_MINUTES = 60;

export function parseAutoSave(stored?: string): AutoSaveSetting {
  const record = parseJson(stored);
  const minutes = Math.round(Number(isRecord(record) && record.minutes));
  return {
    enabled: !(isRecord(record) && record.enabled === false),
    minutes: minutes >= 1 && minutes < Infinity ? Math.min(minutes, MOST_MINUTES) : 2,
  };
}

export const {
  get: loadAutoSave,
  set: saveAutoSave,
  useValue: useAutoSaveSetting,
  onChange: onAutoSaveChange,
} = pageSetting('quorvin-pdf.auto-save', parseAutoSave);

export const recoveryUi = defineSlice({
  open: false,
  /** The dialog has opened by itself. */
  isOffer: false,
});

import type { SequenceSettings } from '../../../core/batch/sequence';
import { batchChoices, changeSettings } from '../../state/batch/batch';
import { useAppWindow, useSlice } from '../../window/hooks';

export interface SettingsProps {
  settings: SequenceSettings;
  change(changed: Partial<SequenceSettings>): void;
}

export function useSettings(): SettingsProps {
  const app = useAppWindow();
  const settings = useSlice(batchChoices, ({ settings }) => settings);
  return { settings, change: changed => changeSettings(app, changed) };
}

/*
 * Turns the settings and their change callback into ready props for controls. Each function takes
 * a setting's key and returns its current value with a handler that reports that one field.
 */
import { BOUNDS, type PrintLayoutSettings } from '../../../../core/printing/settings/layoutSettings';

export interface SettingsProps {
  settings: PrintLayoutSettings;
  change(fields: Partial<PrintLayoutSettings>): void;
}

type BoundedKey = keyof typeof BOUNDS;
/**
 * Keeps just the keys whose setting is a boolean, so tick refuses a number or a choice when
 * compiled.
 */
type SwitchKey = {
  [Key in keyof PrintLayoutSettings]: PrintLayoutSettings[Key] extends boolean ? Key : never;
}[keyof PrintLayoutSettings];

/** What ties a control of the kit to one of the settings. */
export function settingFields({ settings, change }: SettingsProps) {
  const choice = <Key extends keyof PrintLayoutSettings>(key: Key) => ({
    value: settings[key],
    onChange: (value: PrintLayoutSettings[Key]) => change({ [key]: value }),
  });
  return {
    choice,
    number: (key: BoundedKey) => ({ ...choice(key), ...BOUNDS[key] }),
    // Like number, with the added word that the stored value is in millimetres, whatever unit is
    // displayed.
    length: (key: BoundedKey) => ({ ...choice(key), ...BOUNDS[key], base: 'mm' as const }),
    tick: (key: SwitchKey) => ({ checked: settings[key], onChange: (isOn: boolean) => change({ [key]: isOn }) }),
  };
}

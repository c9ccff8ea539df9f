/*
 * Ties a ribbon button to one boolean preference: it looks pressed while that is on, and a click
 * turns it over.
 */
import { type AdvancedPrefs, advancedPrefs } from '../../state/advancedEditor/advancedPrefs';
import { useAppWindow, useSlice } from '../../window/hooks';
import { RibbonButton, type RibbonButtonProps } from '../ribbon/RibbonButton';

interface PrefButtonProps extends RibbonButtonProps {
  /**
   * Preferences that aren't boolean map to `never` and drop out of the union, so naming one is a
   * type error.
   */
  pref: { [Name in keyof AdvancedPrefs]: AdvancedPrefs[Name] extends boolean ? Name : never }[keyof AdvancedPrefs];
}

/** A setting that is on or off, and kept. */
export function PrefButton({ pref, ...button }: PrefButtonProps) {
  const app = useAppWindow();
  const isOn = useSlice(advancedPrefs, prefs => prefs[pref]);
  // `pressed` and `onClick` follow the spread, so a caller can't override them.
  return <RibbonButton {...button} pressed={isOn} onClick={() => app.set(advancedPrefs, { [pref]: !isOn })} />;
}

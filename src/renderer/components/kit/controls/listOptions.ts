// Options for lists, made of what the core names and counts.
import { locale, t } from '../../../i18n';
import { optionsOf } from './fields';

/** From French names. */
export const translated = <Value extends string>(labels: Record<Value, string>) =>
  optionsOf(labels).map(({ value, label }) => ({ value, label: t(label) }));

export const numberText = (number: number) => number.toLocaleString(locale);

/** The present size is among them, at its place. */
export const pointOptions = (sizes: readonly number[], current: number) =>
  [...new Set([...sizes, current])].sort((a, b) => a - b).map(value => ({ value, label: `${numberText(value)} pt` }));

import { readStored, writeStored } from '../state/storage/storage';

export const THEMES = ['system', 'light', 'dark', 'red', 'blue', 'darkGray', 'lightGray'] as const;
export type Theme = (typeof THEMES)[number];

export const THEME_KEY = 'quorvin-pdf.theme';

export function loadTheme(): Theme {
  const stored = readStored(THEME_KEY);
  // Earlier versions had this theme in place of the red one.
  if (stored === 'violet') return 'red';
  return THEMES.find(theme => theme === stored) ?? 'system';
}

export const saveTheme = (theme: Theme) => writeStored(THEME_KEY, theme);

export const baseTheme = (theme: Theme) =>
  theme === 'system' ? 'system' : theme === 'dark' || theme === 'darkGray' ? 'dark' : 'light';

/** Sets the marks by which theme.css chooses its colours. */
export function applyTheme(theme: Theme) {
  const { dataset } = document.documentElement;
  const base = baseTheme(theme);
  if (base === 'system') delete dataset.theme;
  else dataset.theme = base;
  if (theme === base) delete dataset.palette;
  else dataset.palette = theme;
}

/*
 * Keeps the window's theme in a slice that loads and saves it through `look/theme`, and maps the
 * commands that choose a theme to its value.
 */
import type { CommandId } from '../../commands';
import { loadTheme, saveTheme, type Theme } from '../../look/theme';
import { storedSlice } from '../../window/slices';

export const THEME_COMMANDS = {
  themeSystem: 'system',
  themeLight: 'light',
  themeDark: 'dark',
  themeRed: 'red',
  themeBlue: 'blue',
  themeDarkGray: 'darkGray',
  themeLightGray: 'lightGray',
} satisfies { [Id in CommandId]?: Theme };

export const themeState = storedSlice(
  () => ({ theme: loadTheme() }),
  ({ theme }) => saveTheme(theme),
);

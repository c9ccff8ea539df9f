import { loadTheme, saveTheme } from '../look/theme';
import { storedSlice } from '../window/slices';

export const themeState = storedSlice(
  () => ({ theme: loadTheme() }),
  ({ theme }) => saveTheme(theme),
);

/*
 * Ties the theme in the window's state to what is on screen. A command, or a change of the stored
 * value, only sets that state; the watcher then calls show, which applies the theme to the
 * document and passes two of its colours to the platform.
 */
import { allOff } from '../../../shared/signal';
import { applyTheme, baseTheme, loadTheme, THEME_KEY, type Theme } from '../../look/theme';
import { THEME_COMMANDS, themeState } from '../../state/frame/themes';
import { onStored } from '../../state/storage/storage';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';

export const themesFeature: Feature = {
  commands: Object.fromEntries(
    Object.entries(THEME_COMMANDS).map(([id, theme]) => [id, (app: AppWindow) => app.set(themeState, { theme })]),
  ),

  start(app) {
    return allOff(
      watch(
        app,
        themeState,
        ({ theme }) => theme,
        theme => show(app, theme),
      ),
      onStored(THEME_KEY, () => app.set(themeState, { theme: loadTheme() })),
    );
  },
};

/** The window's own buttons are the system's, which is told the colours. These are the same in light and dark. */
function show(app: AppWindow, theme: Theme) {
  applyTheme(theme);
  // Read after applyTheme, so that the computed values are those of the new theme.
  const style = getComputedStyle(document.documentElement);
  const color = (name: string) => style.getPropertyValue(name).trim();
  app.platform.setTheme(baseTheme(theme), { background: color('--titlebar-bg'), text: color('--titlebar-text') });
}

import type { TitleColors } from '../../bridge/window';
import { parseColors } from '../startupPrefs';
import type { OpenWindows } from './records';

/** Until a theme has been chosen. */
export const DEFAULT_COLORS: TitleColors = { background: '#0d182c', text: '#ffffff' };

/** Every window takes the colours of the pages' theme; the next launch begins with them. */
export function setTitleColors(windows: OpenWindows, wished: unknown) {
  const colors = parseColors(wished);
  if (!colors) return;
  const { startupPrefs, safeMode, frames, colors: before } = windows;
  windows.colors = colors;
  for (const { win } of frames) win.setColors(colors.background, colors.text);

  const changed = colors.background !== before.background || colors.text !== before.text;
  if (safeMode || !(changed || !startupPrefs.read().couleurs)) return;
  try {
    startupPrefs.update({ couleurs: colors });
  } catch {
    // The next launch then begins with the colours of before.
  }
}

import type { Arrangement } from '../../bridge/tabs';
import type { View } from '../shell/shell';
import { COMFORTABLE_SIZE, MIN_SIZE, workAreaOf } from './placement';
import { type OpenWindows, ownerOf } from './records';
import { cascade, tile } from './tiling';

/** All windows on the screen of the page's window, which comes first. Too many to tile are cascaded. */
export async function arrangeWindows(windows: OpenWindows, page: View, mode: Arrangement) {
  const current = ownerOf(windows, page)?.frame ?? windows.frames[0];
  if (!current) return;
  const [screens, bounds] = await Promise.all([windows.shell.screens(), current.win.bounds()]);
  const area = workAreaOf(screens, bounds);
  const order = windows.frames.toSorted((a, b) => Number(b === current) - Number(a === current));

  // Two are worth comparing, however narrow they get.
  const minimum = order.length > 2 ? COMFORTABLE_SIZE : MIN_SIZE;
  const tiles = mode === 'cascade' ? null : tile(area, order.length, mode, minimum);
  const places = tiles ?? cascade(area, order.length);
  for (const [index, place] of places.entries()) order[index]?.win.place(place);
  if (!tiles) for (const { win } of order.toReversed()) win.raise();
}

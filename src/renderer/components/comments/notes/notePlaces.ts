import type { Point } from '../../../../core/geometry/geometry';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';

/** How the user has arranged the window of a note. */
export interface NoteWindowState {
  /** From its usual place, to the right and down as seen, in points: it stays where it is on the page at every zoom. */
  offset?: Point;
  /** In pixels. */
  size?: Point;
  folded?: boolean;
}

/** By the ids of the notes. They stay so while their pages are out of view. */
export const noteWindows = defineSlice({ windows: new Map() as ReadonlyMap<string, NoteWindowState> });

export function arrangeNoteWindow(app: AppWindow, id: string, change: NoteWindowState) {
  const { windows } = app.get(noteWindows);
  app.set(noteWindows, { windows: new Map(windows).set(id, { ...windows.get(id), ...change }) });
}

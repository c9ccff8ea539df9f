import type { KeyboardEvent } from 'react';
import type { AppWindow } from '../../window/appWindow';
import { arrowMove } from '../kit/arrowMove';
import type { PageFrame } from '../kit/pageFrame';
import { selectObjects } from './chosenObjects';
import { deleteObjects, moveObjects, regroup, restoreObject } from './editPageObjects';
import type { PlacedObject } from './placedObject';

interface Concerned {
  /** What the key acts on: what is selected, or the focused object alone. */
  chosen: readonly PlacedObject[];
  /** Of all that is selected. */
  keys: readonly string[];
  toggle(): void;
}

/** Of a frame that has the focus. Copy and cut are the window's. */
export function takeObjectKey(
  app: AppWindow,
  frame: PageFrame,
  press: KeyboardEvent,
  focused: PlacedObject,
  { chosen, keys, toggle }: Concerned,
): boolean {
  const { key, ctrlKey, altKey, shiftKey } = press;
  const pageId = frame.page.id;
  const concerned = { pageId, objects: chosen.map(({ object }) => object) };
  const move = arrowMove(frame, press);
  if (altKey) return false;
  if (ctrlKey) {
    if (key.toLowerCase() !== 'g') return false;
    regroup(app, pageId, keys, !shiftKey);
  } else if (move) moveObjects(app, concerned, move);
  else if (key === 'Delete' || key === 'Backspace') deleteObjects(app, concerned);
  else if (key === 'Enter' || key === ' ')
    if (focused.edit.deleted) restoreObject(app, pageId, focused.object);
    else toggle();
  else if (key === 'Escape' && keys.length) selectObjects(app, pageId, []);
  else return false;
  return true;
}

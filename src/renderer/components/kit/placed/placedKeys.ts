import type { KeyboardEvent, SyntheticEvent } from 'react';
import type { Point } from '../../../../core/geometry/geometry';
import { isSelectionInSight } from './inSight';
import { idAt, type PlacedThings, selectOne } from './placedEvents';

export interface PlacedKeys {
  /** What an arrow key moves by, in page space. */
  arrow(press: KeyboardEvent): Point | undefined;
  move(by: Point, ids: readonly string[]): unknown;
  remove(ids: readonly string[]): unknown;
  /** All other keys that mean something here; they come first. */
  take?(press: KeyboardEvent, focused?: string): boolean;
}

/** For a layer in which Tab selects what it reaches. */
export const selectFocused = (things: PlacedThings) => (event: SyntheticEvent<HTMLElement>) => {
  const id = idAt(event);
  if (id && (event.target as Element).matches(':focus-visible')) selectOne(things, id);
};

/** Keys act on what is selected, or else on what is seen to have the focus. The window gets all that is not taken. */
export function placedKeys(things: PlacedThings, { arrow, move, remove, take }: PlacedKeys) {
  function isTaken(press: KeyboardEvent) {
    const { key, altKey } = press;
    const focused = idAt(press);
    if (altKey) return false;
    if (take?.(press, focused)) return true;
    const selected = things.selected();
    const isFocused = focused && !selected.includes(focused) && (press.target as Element).matches(':focus-visible');
    const ids = isFocused ? [focused] : selected;
    const by = arrow(press);
    if (!ids.length || !isSelectionInSight(press.currentTarget)) return false;
    if (by) move(by, ids);
    else if (press.ctrlKey || press.metaKey) return false;
    else if (key === 'Delete' || key === 'Backspace') remove(ids);
    else if (key === 'Escape' && selected.length) things.select([]);
    else if (key === 'Enter' && ids.length === 1) things.open(ids[0] as string);
    else return false;
    return true;
  }
  return (press: KeyboardEvent) => {
    if (isTaken(press)) press.preventDefault();
  };
}

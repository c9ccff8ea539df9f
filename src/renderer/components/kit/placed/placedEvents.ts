import type { KeyboardEvent, MouseEvent, PointerEvent, SyntheticEvent } from 'react';
import type { Point } from '../../../../core/document/geometry';

/** The things of one kind on a page. Each has an element with its id as `data-key`, and perhaps handles in it. */
export interface PlacedThings {
  /** In the order in which they were chosen. Several events may come before the next drawing: it tells what holds now. */
  selected(): readonly string[];
  select(ids: readonly string[]): void;
  /** All that is selected together with one, itself last. */
  groupOf?(id: string): readonly string[];
  /** What follows a press on one that is selected by now. */
  drag(press: PlacedPress): void;
  /** A press beside them, where the layer has the pointer there too. */
  pressBeside?(press: PointerEvent<HTMLElement>): void;
  open(id: string): void;
  openMenu(menu: PlacedMenu): void;
}

export interface PlacedPress {
  press: globalThis.PointerEvent;
  /** The element that has the events. */
  layer: HTMLElement;
  id: string;
  /** The `data-handle` of what was pressed. */
  handle?: string;
  /** For a press that does not become a drag. */
  click(): void;
}

/** Where one was opened, and on what. */
export interface PlacedMenu {
  x: number;
  y: number;
  id?: string;
}

export interface PlacedKeys {
  /** What an arrow key moves by, in page space. */
  arrow(press: KeyboardEvent): Point | undefined;
  move(by: Point, ids: readonly string[]): unknown;
  remove(ids: readonly string[]): unknown;
  /** All other keys that mean something here; they come first. */
  take?(press: KeyboardEvent, focused?: string): boolean;
}

const thingAt = ({ target }: SyntheticEvent) =>
  target instanceof Element ? target.closest<HTMLElement>('[data-key]') : null;
const idAt = (event: SyntheticEvent) => thingAt(event)?.dataset.key;

export const isAdding = ({ shiftKey, ctrlKey, metaKey }: Pick<MouseEvent, 'shiftKey' | 'ctrlKey' | 'metaKey'>) =>
  shiftKey || ctrlKey || metaKey;

const groupOf = (things: PlacedThings, id: string) => things.groupOf?.(id) ?? [id];

function selectOne(things: PlacedThings, id: string) {
  if (!things.selected().includes(id)) things.select(groupOf(things, id));
}

export function toggle(things: PlacedThings, id: string) {
  const [before, group] = [things.selected(), groupOf(things, id)];
  const others = before.filter(other => !group.includes(other));
  things.select(before.includes(id) ? others : [...others, ...group]);
}

/** For the layer that holds their elements. */
export const placedEvents = (things: PlacedThings) => ({
  onPointerDown(event: PointerEvent<HTMLElement>) {
    const id = idAt(event);
    if (event.button !== 0) return;
    if (!id) return things.pressBeside?.(event);
    event.stopPropagation();
    const { handle } = (event.target as HTMLElement).dataset;
    const adds = !handle && isAdding(event);
    if (adds) toggle(things, id);
    else selectOne(things, id);
    if (!things.selected().includes(id)) return;
    things.drag({
      press: event.nativeEvent,
      layer: event.currentTarget,
      id,
      handle,
      // Of several the pressed one alone, since nothing was dragged.
      click: () => !adds && !handle && things.select(groupOf(things, id)),
    });
  },
  // The text below would be selected.
  onMouseDown(event: MouseEvent) {
    event.preventDefault();
    getSelection()?.removeAllRanges();
    const thing = thingAt(event);
    const focused = thing?.matches('[tabindex]') ? thing : thing?.querySelector<HTMLElement>('[tabindex]');
    focused?.focus({ preventScroll: true, focusVisible: false });
  },
  // The page below would be selected.
  onClick: (event: MouseEvent) => event.stopPropagation(),
  onDoubleClick(event: MouseEvent) {
    const id = idAt(event);
    if (id) things.open(id);
  },
  onContextMenu(event: MouseEvent) {
    const id = idAt(event);
    event.preventDefault();
    event.stopPropagation();
    if (id) selectOne(things, id);
    else things.select([]);
    things.openMenu({ x: event.clientX, y: event.clientY, id });
  },
});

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
    if (!ids.length) return false;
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

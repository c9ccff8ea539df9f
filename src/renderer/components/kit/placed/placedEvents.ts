import type { MouseEvent, PointerEvent, SyntheticEvent } from 'react';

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
  openMenu(menu: OpenedMenu): void;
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
export interface OpenedMenu {
  x: number;
  y: number;
  id?: string;
}

const thingAt = ({ target }: SyntheticEvent) =>
  target instanceof Element ? target.closest<HTMLElement>('[data-key]') : null;
export const idAt = (event: SyntheticEvent) => thingAt(event)?.dataset.key;

export const isAdding = ({ shiftKey, ctrlKey, metaKey }: Pick<MouseEvent, 'shiftKey' | 'ctrlKey' | 'metaKey'>) =>
  shiftKey || ctrlKey || metaKey;

export function focusThing(thing: HTMLElement | null | undefined) {
  const focused = thing?.matches('[tabindex]') ? thing : thing?.querySelector<HTMLElement>('[tabindex]');
  focused?.focus({ preventScroll: true, focusVisible: false });
}

const groupOf = (things: PlacedThings, id: string) => things.groupOf?.(id) ?? [id];

/** Selects a thing, with all that it goes together with. What is selected already stays so with the others. */
export function selectOne(things: PlacedThings, id: string) {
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
    focusThing(thingAt(event));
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

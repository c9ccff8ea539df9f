import type { WatchSettings } from '../../../../core/watchFolder/watchSettings';

export interface WatchFieldsProps {
  settings: WatchSettings;
  /** Whatever a control gives is read like stored settings: usual values go by themselves. */
  change(changed: Partial<Record<keyof WatchSettings, unknown>>): void;
}

/** A saved profile or sequence. */
export interface Named {
  id: string;
  name: string;
}

/** Whether an entry was chosen, and has been deleted since. */
export const isChoiceGone = (id: string | undefined, entries: readonly Named[] | undefined) =>
  !!id && !!entries && !entries.some(entry => entry.id === id);

/** The first entry stands for none. */
export const namedOptions = (none: string, entries: readonly Named[] = []) => [
  { value: undefined, label: none },
  ...entries.map(({ id, name }) => ({ value: id, label: name })),
];

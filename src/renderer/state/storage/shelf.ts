import { useSyncExternalStore } from 'react';
import { Signal } from '../../../shared/signal';
import { t } from '../../i18n';
import { onStored, readStoredJson, writeStoredJson } from './storage';

/**
 * Every tab writes into the same value, and follows the others: a change starts from what is stored now. `write` gives
 * what is stored of a value that is no JSON.
 */
export function storedValue<Value>(
  key: string,
  read: (stored: unknown) => Value,
  write: (value: Readonly<Value>) => unknown = value => value,
) {
  const changed = new Signal();
  let shown: { value: Value } | undefined;

  const load = () => read(readStoredJson(key));
  function renew() {
    shown = undefined;
    changed.emit();
  }
  onStored(key, renew);

  return {
    load,
    onChange: changed.on,
    /** For a component, which is drawn again when the value is another. */
    useValue: () => useSyncExternalStore(changed.on, () => (shown ??= { value: load() })).value,
    /** Fails with a sentence when the value can't be kept. */
    change(change: (value: Value) => Readonly<Value>) {
      // He must hear when what he has made would be gone at the next start.
      if (!writeStoredJson(key, write(change(load()))))
        throw new Error(
          t('Cela n’a pas pu être gardé : la place réservée aux réglages d’Ostrel PDF est pleine ou fermée.'),
        );
      renew();
    },
  };
}

/** A list of what the user has made. Damaged entries are left out. `complete` adds those that can't be missing. */
export function shelf<Entry>(
  key: string,
  readEntry: (stored: unknown) => Entry | undefined,
  complete = (entries: Entry[]) => entries,
) {
  const { useValue: useEntries, ...list } = storedValue(key, stored =>
    complete((Array.isArray(stored) ? stored : []).flatMap(entry => readEntry(entry) ?? [])),
  );
  return { ...list, useEntries };
}

export interface Named {
  name: string;
}

/** One whose entries go by their names, which differ. */
export function namedShelf<Entry extends Named>(key: string, readEntry: (stored: unknown) => Entry | undefined) {
  const list = shelf(key, readEntry, entries => [...new Map(entries.map(entry => [entry.name, entry])).values()]);
  return {
    ...list,
    /** In the place of one with its name, and last. */
    keep: (entry: Entry) => list.change(entries => [...entries.filter(({ name }) => name !== entry.name), entry]),
    remove: (removed: Named) => list.change(entries => entries.filter(({ name }) => name !== removed.name)),
  };
}

import { useSyncExternalStore } from 'react';
import { Signal } from '../../../shared/signal';
import { onStored, readStored, removeStored, writeStoredJson } from './storage';

/**
 * A stored record that also serves where there is no window. It follows the other tabs: since each writes it whole,
 * one that did not would undo their choices. A value that `isUsual` is not stored.
 */
export function pageSetting<Value>(
  key: string,
  parse: (stored?: string) => Value,
  isUsual?: (value: Value) => boolean,
) {
  const changed = new Signal();
  let value = parse(readStored(key));
  const get = () => value;
  function adopt(next: Value) {
    value = next;
    changed.emit();
  }
  onStored(key, () => adopt(parse(readStored(key))));

  return {
    get,
    onChange: changed.on,
    useValue: () => useSyncExternalStore(changed.on, get),
    /** Without `keep` it holds until the next one, as while the user still drags. */
    set(next: Value, keep = true) {
      if (keep && isUsual?.(next)) removeStored(key);
      else if (keep) writeStoredJson(key, next);
      adopt(next);
    },
    /** For a change of what the record stands for. */
    renew: () => adopt(structuredClone(value)),
  };
}

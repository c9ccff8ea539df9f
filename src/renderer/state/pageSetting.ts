import { useSyncExternalStore } from 'react';
import { Signal } from '../../shared/signal';
import { readStored, writeStoredJson } from './storage';

/**
 * A stored record that also serves where there is no window. It follows the other tabs: since each writes it whole,
 * one that did not would undo their choices.
 */
export function pageSetting<Value>(key: string, parse: (stored?: string) => Value) {
  const changed = new Signal();
  let value = parse(readStored(key));
  const get = () => value;
  function adopt(next: Value) {
    value = next;
    changed.emit();
  }
  addEventListener('storage', event => (event.key ?? key) === key && adopt(parse(readStored(key))));

  return {
    get,
    useValue: () => useSyncExternalStore(changed.on, get),
    set(next: Value) {
      writeStoredJson(key, next);
      adopt(next);
    },
    /** For a change of what the record stands for. */
    renew: () => adopt(structuredClone(value)),
  };
}

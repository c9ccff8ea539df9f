import { useSyncExternalStore } from 'react';
import { Signal } from '../../../shared/signal';
import { onStored, readStored, writeStored } from './storage';

/** A text of the user, whose field also shows what comes from another tab or with received settings. */
export function storedText(key: string, usual: string) {
  const changed = new Signal();
  /** Without room for it, it lasts as long as the page. */
  let unkept: string | undefined;
  const load = () => unkept ?? readStored(key) ?? usual;
  onStored(key, () => changed.emit());
  return {
    load,
    save(text: string) {
      unkept = writeStored(key, text) ? undefined : text;
      changed.emit();
    },
    useValue: () => useSyncExternalStore(changed.on, load),
  };
}

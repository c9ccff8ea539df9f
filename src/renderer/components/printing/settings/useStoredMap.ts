import { useState } from 'react';

type Entries<Value> = Iterable<readonly [name: string, value: Value]>;
export type EditMap<Value> = (change: (stored: ReadonlyMap<string, Value>) => Entries<Value>) => void;

/** What the user keeps under names. A change is stored at once, and leaves what another tab has stored meanwhile. */
export function useStoredMap<Value>(
  load: () => ReadonlyMap<string, Value>,
  save: (map: ReadonlyMap<string, Value>) => void,
) {
  const [map, setMap] = useState(load);
  const edit: EditMap<Value> = change => {
    const changed = new Map(change(load()));
    save(changed);
    setMap(changed);
  };
  return [map, edit] as const;
}

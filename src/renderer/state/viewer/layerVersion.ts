import { useSyncExternalStore } from 'react';
import { Signal } from '../../../shared/signal';

const changed = new Signal();
let version = 0;

/** After a layer of a document was shown or hidden: every page is drawn again. */
export function bumpLayers() {
  version++;
  changed.emit();
}

export const useLayersVersion = () => useSyncExternalStore(changed.on, () => version);

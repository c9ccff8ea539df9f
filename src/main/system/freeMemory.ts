import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

let collect: (() => void) | undefined;

/**
 * To be called when large byte arrays are no longer needed. The engine looks for garbage when new data comes, so an
 * idle core would keep hundreds of megabytes for hours.
 */
export function freeMemory() {
  if (!collect) {
    setFlagsFromString('--expose-gc');
    collect = runInNewContext('gc') as () => void;
  }
  collect();
}

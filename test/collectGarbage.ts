import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

/** What only weak references lead to is gone afterwards. */
export async function collectGarbage() {
  // Until the end of its turn, whoever has asked a weak reference keeps the thing.
  await new Promise(resolve => setTimeout(resolve));
  setFlagsFromString('--expose-gc');
  runInNewContext('gc')();
}

import { consume } from './focus';
import { type Typed, typeAgain } from './typeAgain';

/** What each has kept. */
const holders = new Set<Typed[]>();

/** Whether keys are kept for a dialog that is on its way. */
export const areKeysHeld = () => holders.size > 0;

/** Until `release` is called, nothing gets the keys; then they go to where the focus is, or to the dialog that has begun to come. */
export function holdKeys() {
  const held: Typed[] = [];
  const hold = (press: KeyboardEvent) => {
    const { key, ctrlKey, altKey, repeat } = press;
    consume(press);
    // With both, as with AltGr, one types signs.
    if (!repeat) held.push([...key].length === 1 && ctrlKey === altKey ? key : press);
  };
  addEventListener('keydown', hold, true);
  holders.add(held);
  function stop() {
    removeEventListener('keydown', hold, true);
    holders.delete(held);
  }

  async function release() {
    stop();
    const [next] = holders;
    if (next) return void next.unshift(...held.splice(0));
    for (const typed of held.splice(0)) {
      typeAgain(typed);
      // What has changed is drawn.
      await null;
    }
  }
  return { stop, release };
}

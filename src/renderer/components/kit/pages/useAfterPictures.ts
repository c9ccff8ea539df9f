import { startTransition, useEffect, useState } from 'react';
import { giveWay } from '../../../pdf/drawing/inTurn';
import { whenFound } from '../whenFound';

/**
 * Becomes true once the view that `isThere` has drawn what is seen of it: what lies over and beside the pages is made
 * only then.
 */
export function useAfterPictures(isThere: boolean): boolean {
  const [isDrawn, setDrawn] = useState(false);
  useEffect(() => {
    if (!isThere) return;
    const stop = whenFound(giveWay(), () => startTransition(() => setDrawn(true)));
    return () => {
      stop();
      setDrawn(false);
    };
  }, [isThere]);
  return isDrawn;
}

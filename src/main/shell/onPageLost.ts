import type { Off } from '../../shared/signal';
import type { View } from './shell';

/** For what a page has begun: one that loads again, or whose process has ended, knows nothing of it any more. */
export function onPageLost(page: View, lose: () => void): Off {
  const offs = [page.onClosed(lose), page.onGone(lose), page.onLoaded(lose)];
  return () => {
    for (const off of offs) off();
  };
}

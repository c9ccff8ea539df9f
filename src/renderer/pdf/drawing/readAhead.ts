import type { PageView } from '../editing/pageView';
import { enginePage } from '../opening/engine';
import { holdPage } from './holdPage';
import { walkPage } from './walkPage';

/** Has the engine read what a page draws, while the window gets ready for it. Nothing is drawn yet. */
export async function readAhead(view: PageView) {
  const release = holdPage(view);
  try {
    await walkPage(await enginePage(view.pdf, view.pageIndex), view);
  } finally {
    release();
  }
}

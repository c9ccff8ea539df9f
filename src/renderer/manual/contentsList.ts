import type { EngineDocument } from '../pdf/opening/engine';
import type { PDFLinkService } from '../pdf/opening/viewerLibrary';

type Bookmarks = Awaited<ReturnType<EngineDocument['getOutline']>>;

/** Links to the chapters and their sections. */
export function contentsList(bookmarks: Bookmarks, links: PDFLinkService, levels = 2): HTMLElement {
  const list = document.createElement('ul');
  for (const { title, dest, items } of bookmarks) {
    if (!dest) continue;
    const entry = document.createElement('li');
    const link = document.createElement('a');
    link.textContent = title;
    link.href = links.getDestinationHash(dest);
    link.onclick = () => void links.goToDestination(dest);
    entry.append(link);
    if (levels > 1 && items.length) entry.append(contentsList(items, links, levels - 1));
    list.append(entry);
  }
  return list;
}

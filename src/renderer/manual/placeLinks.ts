import { PDFLinkService } from '../pdf/opening/viewerLibrary';

type Destination = [page: { num: number }, kind: unknown, left: number, top: number];
interface Bookmark {
  dest: Destination;
  items: Bookmark[];
}

/** The viewer's own way also gives the focus to the whole page, which the browser then scrolls into view once more. */
export class PlaceLinks extends PDFLinkService {
  /** Where the reader was, as parts of the whole height: he may zoom in between. */
  private readonly past: number[] = [];
  private readonly undone: number[] = [];

  override async goToDestination(place: string | unknown[]) {
    const destArray = typeof place === 'string' ? await this.titleOf(place) : place;
    if (!destArray) return;
    const pageIndex = await this.pdfDocument.getPageIndex(destArray[0]);
    this.past.push(this.place);
    this.undone.length = 0;
    this.pdfViewer.scrollPageIntoView({ pageNumber: pageIndex + 1, destArray });
    // Else the title would touch the edge.
    this.pdfViewer.container.scrollBy(-16, -16);
    // Keys scroll on from here, and a screen reader reads on.
    const { div } = this.pdfViewer.getPageView(pageIndex);
    div.tabIndex = -1;
    div.focus({ preventScroll: true });
  }

  /** The browser that prints the manual sets a named place higher than its title, but bookmarks exactly at theirs. */
  private async titleOf(name: string) {
    const [named, chapters] = await Promise.all([this.pdfDocument.getDestination(name), this.pdfDocument.getOutline()]);
    if (!named) return null;
    const [page, , , top] = named;
    const titles: Destination[] = chapters
      .flatMap((chapter: Bookmark) => [chapter, ...chapter.items])
      .map(({ dest }: Bookmark) => dest);
    const below = titles.filter(title => title[0].num === page.num && title[3] <= top + 1);
    return below.reduce((first, title) => (title[3] > first[3] ? title : first), below[0] ?? named);
  }

  goBack = () => this.step(this.past, this.undone);
  goForward = () => this.step(this.undone, this.past);

  private step(from: number[], to: number[]) {
    const place = from.pop();
    if (place === undefined) return;
    to.push(this.place);
    const { container } = this.pdfViewer;
    container.scrollTop = place * container.scrollHeight;
  }

  private get place(): number {
    const { scrollTop, scrollHeight } = this.pdfViewer.container;
    return scrollTop / scrollHeight;
  }
}

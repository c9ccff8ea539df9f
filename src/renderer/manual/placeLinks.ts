import { PDFLinkService } from '../pdf/opening/viewerLibrary';

/** The viewer's own way also gives the focus to the whole page, which the browser then scrolls into view once more. */
export class PlaceLinks extends PDFLinkService {
  /** Where the reader was, as parts of the whole height: he may zoom in between. */
  private readonly past: number[] = [];
  private readonly undone: number[] = [];

  override async goToDestination(place: string | unknown[]) {
    const destArray = typeof place === 'string' ? await this.pdfDocument.getDestination(place) : place;
    if (!destArray) return;
    const pageIndex = await this.pdfDocument.getPageIndex(destArray[0]);
    this.past.push(this.place);
    this.undone.length = 0;
    this.pdfViewer.scrollPageIntoView({ pageNumber: pageIndex + 1, destArray });
    // Keys scroll on from here, and a screen reader reads on.
    const { div } = this.pdfViewer.getPageView(pageIndex);
    div.tabIndex = -1;
    div.focus({ preventScroll: true });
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

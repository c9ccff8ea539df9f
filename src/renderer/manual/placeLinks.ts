import { PDFLinkService } from '../pdf/opening/viewerLibrary';

/** The viewer's own way also gives the focus to the whole page, which the browser then scrolls into view once more. */
export class PlaceLinks extends PDFLinkService {
  override async goToDestination(place: string | unknown[]) {
    const destArray = typeof place === 'string' ? await this.pdfDocument.getDestination(place) : place;
    if (!destArray) return;
    const pageIndex = await this.pdfDocument.getPageIndex(destArray[0]);
    this.pdfViewer.scrollPageIntoView({ pageNumber: pageIndex + 1, destArray });
    // Keys scroll on from here, and a screen reader reads on.
    const { div } = this.pdfViewer.getPageView(pageIndex);
    div.tabIndex = -1;
    div.focus({ preventScroll: true });
  }
}

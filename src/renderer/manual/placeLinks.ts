import { PDFLinkService } from '../pdf/opening/viewerLibrary';

/** What the viewer itself does then gives the focus to the whole page, which the browser scrolls into view once more. */
export class PlaceLinks extends PDFLinkService {
  override async goToDestination(place: string | unknown[]) {
    const destArray = typeof place === 'string' ? await this.pdfDocument?.getDestination(place) : place;
    if (!destArray) return;
    const pageIndex = await this.pdfDocument?.getPageIndex(destArray[0]);
    this.pdfViewer?.scrollPageIntoView({ pageNumber: pageIndex + 1, destArray });
  }
}

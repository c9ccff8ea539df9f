import { enginePage, viewportOf } from '../engine';
import { AnnotationMode } from '../engineLibrary';
import type { PageView } from '../pageView';
import { contextOf, createCanvas } from './canvas';
import { holdPage } from './holdPage';

/** Has the engine read what a page draws, while the window gets ready for it. Nothing is drawn yet. */
export async function readAhead(view: PageView) {
  const release = holdPage(view);
  try {
    const page = await enginePage(view.pdf, view.pageIndex);
    await page.render({
      canvas: null,
      canvasContext: contextOf(createCanvas(1, 1)),
      viewport: viewportOf(page, 0.001, 0),
      // As it will be drawn: for another mode it would be read once more.
      annotationMode: AnnotationMode.ENABLE_STORAGE,
      optionalContentConfigPromise: view.contentConfig,
      operationsFilter: () => false,
    }).promise;
  } finally {
    release();
  }
}

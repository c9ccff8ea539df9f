import type { PageView } from '../editing/pageView';
import { type EnginePage, viewportOf } from '../opening/engine';
import { AnnotationMode } from '../opening/engineLibrary';
import { contextOf, createCanvas } from './canvas';
import type { OperationFilter } from './operationFilters';
import { passOverFrames } from './passOverFrames';

/** Has the engine read what a page draws, without drawing it. `visit` hears of each operation. */
export function walkPage(
  page: EnginePage,
  { contentConfig }: Pick<PageView, 'contentConfig'> = {},
  visit?: (...operation: Parameters<OperationFilter>) => void,
) {
  const task = page.render({
    canvas: null,
    canvasContext: contextOf(createCanvas(1, 1)),
    viewport: viewportOf(page, 0.001, 0),
    // As it will be drawn: for another mode it would be read once more.
    annotationMode: AnnotationMode.ENABLE_STORAGE,
    optionalContentConfigPromise: contentConfig,
    operationsFilter(index, list) {
      visit?.(index, list);
      return false;
    },
  });
  passOverFrames(task);
  return task.promise;
}

import type { PlainShape } from '../../../core/content/plainShapes';
import type { Rect } from '../../../core/geometry/geometry';
import type { CoveredText } from '../../../core/pageObjects/coveredTexts';
import type { PageObject } from '../../../core/pageObjects/pageObject';
import type { PrintedDrawing } from '../../../core/pageObjects/printedDrawings';
import type { DrawnTable } from '../../../core/tables/findDrawnTables';
import { t } from '../../i18n';
import { oncePerIndex } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { askReader } from './askReader';
import { tellTrouble } from './pageTrouble';

/** The own images and drawings of a page of a file, as that has them. A page that can't be read has none. */
export const pageObjects = oncePerIndex(readObjects);

/** What a page of a file draws besides its text. One that can't be read is told of where that text is asked for. */
export const pageDrawings = oncePerIndex((source: DocumentSource, pageIndex: number) =>
  askReader(source, pageIndex, (ask, page) => ask('drawings', page)).catch((): readonly PrintedDrawing[] => []),
);

export const pageCoveredTexts = oncePerIndex((source: DocumentSource, pageIndex: number) =>
  askReader(source, pageIndex, (ask, page) => ask('covered', page)).catch((): readonly CoveredText[] => []),
);

/** The page's tables that have rules, as the file has them. */
export const printedTables = oncePerIndex((source: DocumentSource, pageIndex: number) =>
  askReader(source, pageIndex, (ask, page) => ask('tables', page)).catch((): readonly DrawnTable[] => []),
);

/** The rules and fills that go with an erased zone of the page, as the file has them. */
export const shapesInZone = (source: DocumentSource, pageIndex: number, zone: Rect) =>
  askReader(source, pageIndex, (ask, page) => ask('shapesIn', page, zone)).catch((): readonly PlainShape[] => []);

async function readObjects(source: DocumentSource, pageIndex: number): Promise<readonly PageObject[]> {
  try {
    return await askReader(source, pageIndex, (ask, page) => ask('objects', page));
  } catch (error) {
    tellTrouble(error, source.id, pageIndex, page =>
      t('Les images de la page {page} ne peuvent pas être lues.', { page }),
    );
    return [];
  }
}

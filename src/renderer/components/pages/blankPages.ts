import { insertPages } from '../../../core/document/pageList';
import { insertionIndex, marginGuides, newPageSize } from '../../../core/geometry/pageFormats';
import { displaySize } from '../../../core/geometry/pageSize';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import type { NewPagesChoice } from '../../state/pages/pages';
import { selection, selectPages } from '../../state/selection';
import { writeStoredJson } from '../../state/storage/storage';
import { goTo, viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { openFiles } from '../files/opening/openDocuments';
import { positionsOf } from './arrangePages';
import { NEW_NAME, PENDING } from './newDocument';

const blankPdf = async ([width, height]: readonly [number, number], count: number) =>
  (await import('../../../core/pages/createBlankPdf')).createBlankPdf(width, height, count);

export const insertBlankPages = (app: AppWindow, { count, format, orientation, customMm, placement }: NewPagesChoice) =>
  app.run(t('pages blanches'), async () => {
    const { pages } = app.get(documentState);
    const selected = positionsOf(app, app.get(selection).pages);
    const index = insertionIndex(placement, selected, pages.length, app.get(viewPosition).current);
    const model = pages[placement === 'before' ? index : Math.max(index - 1, 0)];
    const size = model && sizeIn(app.doc.source(model.sourceId), model);
    const sides = newPageSize(format, orientation, { current: size && displaySize(size, 0), customMm });

    const { pages: added } = await app.doc.load([{ name: t('Page blanche'), bytes: await blankPdf(sides, count) }]);
    app.doc.update(pages => insertPages(pages, index, added));
    selectPages(app, added);
    setStatus(app, t('{length} page(s) blanche(s) insérée(s).', { length: added.length }));
    // Once the viewer has them.
    setTimeout(() => goTo(app, index));
  });

export const createDocument = (app: AppWindow, choice: NewPagesChoice) =>
  app.run(t('nouveau document'), async app => {
    const { count, format, orientation, customMm, margins, family, size, write } = choice;
    const sides = newPageSize(format === 'current' ? 'A4' : format, orientation, { customMm });
    const bytes = await blankPdf(sides, count);
    writeStoredJson(PENDING, { at: Date.now(), guides: marginGuides(sides, margins), family, size, write });
    await openFiles(app, [{ name: NEW_NAME, bytes }]);
  });

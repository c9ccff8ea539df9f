import { insertPages } from '../../../core/document/pageList';
import { displaySize } from '../../../core/document/pageSize';
import { insertionIndex, marginGuides, newPageSize } from '../../../core/pages/pageFormats';
import type { Guide } from '../../../core/viewer/viewAids';
import { isRecord, readFields } from '../../../shared/json';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import type { NewPagesChoice } from '../../state/pages/pages';
import { selection, selectPages } from '../../state/selection';
import { readStoredJson, removeStored, writeStoredJson } from '../../state/storage/storage';
import { chooseTool } from '../../state/tools';
import { textStyles } from '../../state/typing/textStyles';
import { placedGuides, viewAids } from '../../state/viewer/viewAids';
import { goTo, viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { openFiles } from '../files/opening/openDocuments';
import { positionsOf } from './arrangePages';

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

const NEW_NAME = `${t('Sans titre')}.pdf`;
/** What a new document brings to the tab that shows it, which may be another one. */
const PENDING = 'ostrel.nouveauDocument.enAttente';
const PENDING_MS = 60_000;

export const createDocument = (app: AppWindow, choice: NewPagesChoice) =>
  app.run(t('nouveau document'), async app => {
    const { count, format, orientation, customMm, margins, family, size, write } = choice;
    const sides = newPageSize(format === 'current' ? 'A4' : format, orientation, { customMm });
    const bytes = await blankPdf(sides, count);
    writeStoredJson(PENDING, { at: Date.now(), guides: marginGuides(sides, margins), family, size, write });
    await openFiles(app, [{ name: NEW_NAME, bytes }]);
  });

const isGuide = (value: unknown): value is Omit<Guide, 'id'> =>
  isRecord(value) && (value.axis === 'h' || value.axis === 'v') && Number.isFinite(value.pos);

export function takeOverNewDocument(app: AppWindow) {
  const { file } = app.get(documentState);
  if (file?.name !== NEW_NAME || file.location) return;
  const pending = readStoredJson(PENDING);
  removeStored(PENDING);
  if (!isRecord(pending) || !Array.isArray(pending.guides) || !(Date.now() - Number(pending.at) <= PENDING_MS)) return;
  app.set(placedGuides, {
    guides: pending.guides.filter(isGuide).map(({ axis, pos }, index) => ({ id: `marge${index}`, axis, pos })),
  });
  app.set(viewAids, { guides: true });
  const { next } = app.get(textStyles);
  app.set(textStyles, { next: { ...next, ...readFields(pending, { family: next.family, size: next.size }) } });
  if (pending.write === true) chooseTool(app, 'addText');
  setStatus(app, t('Nouveau document.'));
}

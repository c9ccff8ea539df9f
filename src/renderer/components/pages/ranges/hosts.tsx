import { pagesAt, rotatePages } from '../../../../core/document/pageList';
import { displaySize } from '../../../../core/document/pageSize';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/source';
import { documentState } from '../../../state/document';
import { pageDialogs } from '../../../state/pageDialogs';
import { selection } from '../../../state/selection';
import { usePageNumbering } from '../../../state/sourceLists';
import { setStatus } from '../../../state/status';
import { viewPosition } from '../../../state/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { useDialogWork } from '../../kit/useDialogWork';
import { moveSelectionTo, positionsOf } from '../arrangePages';
import { applyPageRange, replaceRange } from './applyPageRange';
import { MovePagesDialog } from './MovePagesDialog';
import { PageLabelsDialog } from './PageLabelsDialog';
import { PageRangeDialog } from './PageRangeDialog';
import { RotatePagesDialog } from './RotatePagesDialog';

const closing = (app: AppWindow) => () => app.set(pageDialogs, { open: null });

/** From 1, in the order of the document. */
const selectedNumbers = (app: AppWindow) => positionsOf(app, app.get(selection).pages).map(index => index + 1);

export function RotatePagesHost() {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  const close = closing(app);

  function isLandscape(number: number) {
    const page = pages[number - 1];
    const size = page && sizeIn(app.doc.source(page.sourceId), page);
    if (!size) return false;
    const { width, height } = displaySize(size, page.rotation);
    return width > height;
  }
  return (
    <RotatePagesDialog
      pageCount={pages.length}
      current={app.get(viewPosition).current + 1}
      selected={selectedNumbers(app)}
      landscape={isLandscape}
      onRotate={(numbers, angle) => {
        close();
        const ids = new Set(pagesAt(pages, numbers).map(({ id }) => id));
        app.doc.update(pages => rotatePages(pages, ids, angle));
        setStatus(app, t('{count} page(s) pivotée(s).', { count: numbers.length }));
      }}
      onClose={close}
    />
  );
}

export function PageRangeHost() {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  const close = closing(app);
  const work = useDialogWork(t('remplacement'), close);
  return (
    <PageRangeDialog
      pageCount={pages.length}
      work={work}
      onApply={(numbers, action, options) => {
        if (action === 'replace')
          return work.start((inner, signal) => replaceRange(inner, numbers, options.replaceRange, signal));
        close();
        return applyPageRange(app, numbers, action);
      }}
      onClose={close}
    />
  );
}

export function MovePagesHost() {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  return (
    <MovePagesDialog
      count={selectedNumbers(app).length}
      pageCount={pages.length}
      onMove={index => {
        moveSelectionTo(app, index);
        setStatus(app, t('Pages déplacées (Ctrl + Z pour annuler).'));
      }}
      onClose={closing(app)}
    />
  );
}

export function PageLabelsHost() {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  const { ranges } = usePageNumbering();
  if (!ranges) return null;
  return (
    <PageLabelsDialog
      pages={pages}
      ranges={ranges}
      currentPage={app.get(viewPosition).current + 1}
      selected={selectedNumbers(app)}
      initialScope={app.get(pageDialogs).open === 'numberSelection' ? 'selection' : 'all'}
      onApply={pageLabels => app.doc.updateExtras(extras => ({ ...extras, pageLabels }))}
      onClose={closing(app)}
    />
  );
}

/*
 * Feeds the page range dialogs from the window's state and turns their answers into changes of the
 * document. The dialogs speak in page numbers from 1, while the state holds page ids and a view
 * position from 0, so the conversions happen here. Rotating and the immediate range actions close
 * their dialog first; a replacement runs as dialog work and leaves it open meanwhile.
 */
import { pagesAt, rotatePages } from '../../../../core/document/pageList';
import { displaySize } from '../../../../core/geometry/pageSize';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import { usePageNumbering } from '../../../state/document/sourceLists';
import { setStatus } from '../../../state/frame/status';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import { selection } from '../../../state/selection';
import { viewPosition } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { useDialogWork } from '../../kit/dialogs/useDialogWork';
import type { PageDialogProps } from '../../kit/dialogs/whileOpen';
import { moveSelectionTo, numbersOf } from '../arrangePages';
import { applyPageRange, replaceRange } from './applyPageRange';
import { MovePagesDialog } from './MovePagesDialog';
import { PageLabelsDialog } from './PageLabelsDialog';
import { PageRangeDialog } from './PageRangeDialog';
import { RotatePagesDialog } from './RotatePagesDialog';

/**
 * Read with app.get at the moment of the call, not through a hook.
 */
const selectedNumbers = (app: AppWindow) => numbersOf(app, app.get(selection).pages);

export function RotatePagesHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);

  // Judges a page as it is seen, with its rotation applied: 600 × 400 turned by 90 is seen as 400
  // × 600 and is not landscape. A square page, an unknown number or a page without a known size
  // gives false as well.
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
        onClose();
        // Ids rather than numbers, because the update works on the pages as they are by then,
        // which need not be the list of this render.
        const ids = new Set(pagesAt(pages, numbers).map(({ id }) => id));
        app.doc.update(pages => rotatePages(pages, ids, angle));
        setStatus(app, t('{count} page(s) pivotée(s).', { count: numbers.length }));
      }}
      onClose={onClose}
    />
  );
}

export function PageRangeHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  const work = useDialogWork(t('remplacement'), onClose);
  return (
    <PageRangeDialog
      pageCount={pages.length}
      work={work}
      onApply={(numbers, action, options) => {
        // A replacement waits for the file picker and for loading, and can be cancelled or fail,
        // so the dialog stays to show that. Its `inner` window and `signal` come from the work,
        // not from this component.
        if (action === 'replace')
          return work.start((inner, signal) => replaceRange(inner, numbers, options.replaceRange, signal));
        // Must come before the action: 'extract' opens its own dialog through the same
        // `pageDialogs` slice, which a later close could undo.
        onClose();
        return applyPageRange(app, numbers, action);
      }}
      onClose={onClose}
    />
  );
}

export function MovePagesHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  return (
    <MovePagesDialog
      count={selectedNumbers(app).length}
      pageCount={pages.length}
      onMove={index => {
        // The message appears only if moveSelectionTo reports a move.
        if (moveSelectionTo(app, index)) setStatus(app, t('Pages déplacées (Ctrl + Z pour annuler).'));
      }}
      onClose={onClose}
    />
  );
}

/**
 * Serves two openings: 'numberSelection' starts with the selected pages as scope, 'numberAll' with
 * the whole document. Applying changes only `pageLabels` in the extras; the pages and the other
 * extras stay as they are.
 */
export function PageLabelsHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { pages } = useSlice(documentState);
  const { ranges } = usePageNumbering();
  // Nothing is drawn while there are no ranges to start from. An empty list would pass, as it is
  // not falsy.
  if (!ranges) return null;
  return (
    <PageLabelsDialog
      pages={pages}
      ranges={ranges}
      currentPage={app.get(viewPosition).current + 1}
      selected={selectedNumbers(app)}
      initialScope={app.get(pageDialogs).open === 'numberSelection' ? 'selection' : 'all'}
      onApply={pageLabels => app.doc.updateExtras(extras => ({ ...extras, pageLabels }))}
      onPrinted={() => {
        onClose();
        app.command('headerFooter');
      }}
      onClose={onClose}
    />
  );
}

/*
 * Feeds the mail dialog from the window's state and turns its answer into a call of `sendByMail`.
 * One `work` object is shared by the dialog and the sending.
 */
import { t } from '../../i18n';
import { documentState, documentTitle, pageCounts } from '../../state/document/document';
import { pagesChosen, selection } from '../../state/selection';
import { viewPosition } from '../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { useDialogWork } from '../kit/dialogs/useDialogWork';
import type { PageDialogProps } from '../kit/dialogs/whileOpen';
import { SendMailDialog } from './SendMailDialog';
import { sendByMail } from './sendByMail';

export default function SendMailHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { pages, dirty } = useSlice(documentState);
  const { redactedPages } = useSlice(pageCounts);
  const selected = pagesChosen(useSlice(selection));
  const work = useDialogWork(t('envoi'), onClose);
  // The viewer counts pages from 0 and the dialog from 1, hence the added ones. Selected ids
  // become numbers by a walk through the page list, so [a, b, c] with c and a selected gives [1,
  // 3].
  return (
    <SendMailDialog
      title={app.get(documentTitle)}
      pageCount={pages.length}
      currentPage={app.get(viewPosition).current + 1}
      selectedPages={pages.flatMap(({ id }, index) => (selected.has(id) ? index + 1 : []))}
      dirty={dirty}
      redactedPages={redactedPages}
      work={work}
      onSend={choice => sendByMail(app, choice, work)}
      onClose={onClose}
    />
  );
}

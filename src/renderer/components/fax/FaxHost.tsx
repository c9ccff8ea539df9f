import { t } from '../../i18n';
import { authorState } from '../../state/comments/author';
import { documentTitle } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { useAppWindow, useSlice } from '../../window/hooks';
import { useDialogWork } from '../kit/dialogs/useDialogWork';
import type { PageDialogProps } from '../kit/dialogs/whileOpen';
import { FaxDialog } from './FaxDialog';
import { sendFax } from './sendFax';

export default function FaxHost({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const { printing, modificationDenied } = useSlice(authorRights);
  const work = useDialogWork(t('fax'), onClose);
  return (
    <FaxDialog
      documentName={app.get(documentTitle)}
      author={useSlice(authorState).author}
      mayPrint={printing}
      mayChange={!modificationDenied}
      work={work}
      onSend={choice => sendFax(app, choice, work)}
      onClose={onClose}
    />
  );
}

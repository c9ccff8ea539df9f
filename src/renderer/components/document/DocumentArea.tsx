import './DocumentArea.css';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { documentState, hasDoc } from '../../state/document';
import { busy, statusLine } from '../../state/status';
import { useSlice } from '../../window/hooks';
import { ViewerHost } from '../viewer/ViewerHost';

export function DocumentArea() {
  // Another document starts with a view of its own, without the history of the last.
  const edition = useSlice(documentState, state => state.edition);
  return useSlice(hasDoc) ? <ViewerHost key={edition} /> : <NoDocument />;
}

/** It repeats the status bar, which tells why a file did not open. */
function NoDocument() {
  const line = useSlice(statusLine);
  return (
    <div className="no-document">
      <Icon name="pdfFile" />
      {!useSlice(busy) && <p>{t('Aucun document ouvert.')}</p>}
      <p className="hint">{line}</p>
    </div>
  );
}

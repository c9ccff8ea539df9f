/*
 * Connects the dialog to the open document: the mode and the present header and footer decide what
 * it starts with, and `setHeaderFooter` takes what it applies. Closing sets the mode to null in
 * the window's state.
 */
import { withBates } from '../../../../core/decorations/bates';
import { t } from '../../../i18n';
import { type HeaderFooterMode, headerFooterDialog } from '../../../state/decorations/headerFooterDialog';
import { documentState } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { useDocumentPages } from '../useDocumentPages';
import { HeaderFooterDialog } from './HeaderFooterDialog';
import { setHeaderFooter } from './setHeaderFooter';

/**
 * The modes without an entry, 'edit' and 'bates', leave the title to the dialog.
 */
const TITLES: { [Mode in HeaderFooterMode]?: string } = {
  add: t('Ajouter un en-tête et un pied de page'),
  update: t('Mettre à jour l’en-tête et le pied de page'),
};
const REPLACES = t('Le document a déjà un en-tête et un pied de page : ils seront remplacés par ceux-ci.');

/** The dialog, for the document. */
export default function HeaderFooterHost({ mode }: { mode: HeaderFooterMode }) {
  const app = useAppWindow();
  // Adding passes null instead of this, so the dialog starts from the defaults with no remove
  // button; if something is present, a note says it will be replaced.
  const present = useSlice(documentState, ({ extras }) => extras.headerFooter);
  return (
    <HeaderFooterDialog
      title={TITLES[mode]}
      note={mode === 'add' && present ? REPLACES : undefined}
      value={mode === 'add' ? null : mode === 'bates' ? withBates(present) : present}
      preview={useDocumentPages('headerFooter')}
      onApply={settings => setHeaderFooter(app, settings)}
      onClose={() => app.set(headerFooterDialog, { mode: null })}
    />
  );
}

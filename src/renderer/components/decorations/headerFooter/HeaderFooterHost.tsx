import { withBates } from '../../../../core/decorations/bates';
import type { HeaderFooterSettings } from '../../../../core/decorations/headerFooter';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document';
import { type HeaderFooterMode, headerFooterDialog } from '../../../state/headerFooterDialog';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { HeaderFooterDialog } from './HeaderFooterDialog';
import { setHeaderFooter } from './setHeaderFooter';

/** The dialog, for the document. */
export default function HeaderFooterHost({ mode }: { mode: HeaderFooterMode }) {
  const app = useAppWindow();
  const present = useSlice(documentState, ({ extras }) => extras.headerFooter);
  return (
    <HeaderFooterDialog
      {...FRAMES[mode]?.(present)}
      value={mode === 'add' ? null : mode === 'bates' ? withBates(present) : present}
      onApply={settings => setHeaderFooter(app, settings)}
      onClose={() => app.set(headerFooterDialog, { mode: null })}
    />
  );
}

const FRAMES: {
  [Mode in HeaderFooterMode]?: (present: HeaderFooterSettings | null) => { title: string; note?: string };
} = {
  add: present => ({
    title: t('Ajouter un en-tête et un pied de page'),
    ...(present && {
      note: t('Le document a déjà un en-tête et un pied de page : ils seront remplacés par ceux-ci.'),
    }),
  }),
  update: () => ({ title: t('Mettre à jour l’en-tête et le pied de page') }),
};

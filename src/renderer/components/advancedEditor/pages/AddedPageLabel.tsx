import './pages.css';
import { t } from '../../../i18n';
import { additions } from '../../../state/advancedEditor/editorUi';
import { useSlice } from '../../../window/hooks';

/** Above a page that the document doesn't have yet. */
export function AddedPageLabel({ pageId }: { pageId: string }) {
  const added = useSlice(additions, ({ pages }) => pages.find(({ id }) => id === pageId));
  if (!added) return null;
  return <p className="added-page-label">{added.section ? t('Page ajoutée — nouvelle section') : t('Page ajoutée')}</p>;
}

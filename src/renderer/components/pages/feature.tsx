import { t } from '../../i18n';
import { pagesUi } from '../../state/pages/pages';
import { selection } from '../../state/selection';
import { setSessionChoice } from '../../state/storage/sessionChoices';
import type { Feature } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { pick } from '../../window/pick';
import { watch } from '../../window/slices';
import { lastOpening } from '../files/opening/openDocuments';
import { lateDialog } from '../kit/dialogs/lateDialog';
import {
  askDeletePages,
  duplicateSelection,
  numbersOf,
  removePages,
  rotateSelection,
  SKIP_DELETE_QUESTION,
} from './arrangePages';
import { hasNewDocument } from './newDocument';

const DeletePagesDialog = lateDialog(() => import('./DeletePagesDialog'));
const NewPages = lateDialog(() => import('./NewPagesHost'));
const PageProperties = lateDialog(async () => ({ default: (await import('./PagePropertiesHost')).PagePropertiesHost }));

const NewPagesHost = () => useSlice(pagesUi, ui => !!ui.newPages) && <NewPages />;
const PagePropertiesHost = () => useSlice(pagesUi, ui => !!ui.properties) && <PageProperties />;

function DeletePagesHost() {
  const app = useAppWindow();
  const ids = useSlice(pagesUi, ui => ui.deleting);
  if (!ids) return null;
  const close = () => app.set(pagesUi, { deleting: null });
  return (
    <DeletePagesDialog
      numbers={numbersOf(app, ids)}
      onConfirm={stopAsking => {
        close();
        if (stopAsking) setSessionChoice(SKIP_DELETE_QUESTION);
        removePages(app, ids);
      }}
      onCancel={close}
    />
  );
}

export const pagesFeature: Feature = {
  commands: {
    new: app => app.set(pagesUi, { newPages: 'document' }),
    insertBlank: app => app.set(pagesUi, { newPages: 'insert' }),
    rotateLeft: app => rotateSelection(app, -90),
    rotateRight: app => rotateSelection(app, 90),
    rotate180: app => rotateSelection(app, 180),
    duplicate: duplicateSelection,
    async replacePages(app) {
      const files = await pick(app).pdfs(t('PDF dont les pages remplacent la sélection'), true);
      await (await import('./replacePages')).replacePages(app, files);
    },
  },
  deletions: {
    pages: {
      description: t('Supprimer les pages sélectionnées.'),
      run: app => askDeletePages(app, app.get(selection).pages),
    },
  },
  dialogs: { newPages: NewPagesHost, deletePages: DeletePagesHost, pageProperties: PagePropertiesHost },
  start: app =>
    watch(
      app,
      lastOpening,
      opening => opening,
      async () => hasNewDocument(app) && (await import('./takeOverNewDocument')).takeOverNewDocument(app),
    ),
};

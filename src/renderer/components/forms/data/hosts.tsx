/*
 * Connects two form-data dialogs to the window's state: each host reads what its dialog shows and
 * hands the choice on to exportForm or collectForms. Closing either one writes formDataUi, which
 * clears exported or sets collecting to false.
 */
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { formDataUi } from '../../../state/forms/formData';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { collectForms, formsOfFolder } from './collectForms';
import { FormCollectDialog } from './FormCollectDialog';
import { FormDataExportDialog } from './FormDataExportDialog';
import { exportForm } from './formDataActions';

export function FormDataExportHost() {
  const app = useAppWindow();
  const { exported } = useSlice(formDataUi);
  return (
    <FormDataExportDialog
      fieldCount={exported?.fieldCount ?? 0}
      redactedCount={exported?.redactedCount ?? 0}
      onExport={format => exportForm(app, format)}
      onClose={() => app.set(formDataUi, { exported: null })}
    />
  );
}

export function FormCollectHost() {
  const app = useAppWindow();
  // The open document is offered only with a name and a location that ends in .pdf, in any letter
  // case: "/a/Form.PDF" passes. Without a file both are undefined, and so is current.
  const { name, location } = app.get(documentState).file ?? {};
  return (
    <FormCollectDialog
      current={name && location && /\.pdf$/i.test(location) ? { name, location } : undefined}
      pickFiles={async () => {
        const filters = [{ name: 'PDF', extensions: ['pdf'] }];
        return { files: await app.platform.batch.pickFiles(t('Formulaires remplis'), filters) };
      }}
      pickFolder={withSubfolders => formsOfFolder(app, withSubfolders)}
      onExport={choice => collectForms(app, choice)}
      onClose={() => app.set(formDataUi, { collecting: false })}
    />
  );
}

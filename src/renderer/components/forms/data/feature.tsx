/*
 * Ties the commands for form data to their actions and shows the two dialogs when the `formDataUi`
 * slice calls for them. Actions and dialogs are imported on demand.
 */
import { formDataUi } from '../../../state/forms/formData';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

/**
 * Both dialogs come from this one module, and the engine keeps a loaded module, so the second
 * dialog needs no further fetch.
 */
const hosts = () => import('./hosts');
/**
 * Wraps the named export as `default`, the shape that a module with one component would have.
 */
const ExportHost = lateDialog(async () => ({ default: (await hosts()).FormDataExportHost }));
const CollectHost = lateDialog(async () => ({ default: (await hosts()).FormCollectHost }));
const actions = () => import('./formDataActions');

export const formDataFeature: Feature = {
  commands: {
    exportFormData: async app => (await actions()).chooseExport(app),
    importFormData: async app => (await actions()).importForm(app),
    collectFormData: app => app.set(formDataUi, { collecting: true }),
  },
  dialogs: {
    // `exported` holds the counts for the dialog, and null keeps it closed.
    formDataExport: () => useSlice(formDataUi).exported !== null && <ExportHost />,
    formCollect: () => useSlice(formDataUi).collecting && <CollectHost />,
  },
};

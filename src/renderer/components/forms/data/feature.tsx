import { lazy } from 'react';
import { formDataUi } from '../../../state/forms/formData';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';

const hosts = () => import('./hosts');
const ExportHost = lazy(async () => ({ default: (await hosts()).FormDataExportHost }));
const CollectHost = lazy(async () => ({ default: (await hosts()).FormCollectHost }));
const actions = () => import('./formDataActions');

export const formDataFeature: Feature = {
  commands: {
    exportFormData: async app => (await actions()).chooseExport(app),
    importFormData: async app => (await actions()).importForm(app),
    collectFormData: app => app.set(formDataUi, { collecting: true }),
  },
  dialogs: {
    formDataExport: () => useSlice(formDataUi).exported !== null && <ExportHost />,
    formCollect: () => useSlice(formDataUi).collecting && <CollectHost />,
  },
};

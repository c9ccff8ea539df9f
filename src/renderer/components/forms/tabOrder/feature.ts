import { lazy } from 'react';
import { fieldEditing } from '../../../state/forms/fieldUi';
import { togglePanel } from '../../../state/frame/panels';
import { setStatus } from '../../../state/frame/status';
import { toolSettings } from '../../../state/tools';
import type { Feature } from '../../../window/feature';
import { derive, watch } from '../../../window/slices';

/** What changes the order is loaded at its first use. */
const changes = () => import('./changeTabOrder');

export const tabOrderFeature: Feature = {
  commands: { toggleFields: app => togglePanel(app, 'fields') },
  panels: { fields: lazy(() => import('./FieldsPanel')) },
  ribbon: derive(
    app => [app, !!app.get(fieldEditing).picked],
    (app, tabPicking) => ({
      setFieldTabOrder: async order => (await changes()).setFieldTabOrder(app, order),
      tabPicking,
      startTabPicking: async () =>
        tabPicking ? app.set(fieldEditing, { picked: null }) : (await changes()).startTabPicking(app),
    }),
  ),
  start: app =>
    watch(
      app,
      toolSettings,
      ({ tool }) => tool === 'fieldEdit',
      isEditing => {
        if (isEditing || !app.get(fieldEditing).picked) return;
        app.set(fieldEditing, { picked: null });
        // The message asked for the next field.
        setStatus(app, '');
      },
    ),
};

import { lazy } from 'react';
import { allOff } from '../../../../shared/signal';
import type { LayerProps } from '../../../layers';
import { useFormWidgets, widgetLooks } from '../../../state/changedWidgets';
import { documentState } from '../../../state/document';
import { formFilling } from '../../../state/formFilling';
import { forms, readForms } from '../../../state/forms';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { watch } from '../../../window/slices';

const loadLayer = () => import('./FormLayer');
const FormLayer = lazy(loadLayer);

/** Nothing is loaded for a page without fields. */
const FillingLayer = (layer: LayerProps) => useFormWidgets(layer.page) && <FormLayer {...layer} />;

/** After the page's picture, to which the reading of the forms gives way. */
async function loadFilling(app: AppWindow) {
  await readForms(app);
  if (!app.get(forms).read.size) return;
  const [{ takeAnswer }, { rememberAnswer }] = await Promise.all([
    import('./takeAnswer'),
    import('../../../state/autoFill'),
    loadLayer(),
  ]);
  app.set(formFilling, { take: takeAnswer, remember: rememberAnswer });
}

export const formFillingFeature: Feature = {
  layers: { form: FillingLayer },
  start: app =>
    allOff(
      watch(
        app,
        documentState,
        ({ sources, arriving }) => (arriving ? null : sources),
        // Also without fields: the forms of the last document go.
        sources => void (sources && loadFilling(app).catch(console.error)),
      ),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => {
          app.set(forms, { shown: new Map() });
          app.set(widgetLooks, { speaking: new Set(), drawn: new Set() });
          app.set(formFilling, { focused: null, sought: null, typed: null, refused: [], told: null });
        },
      ),
    ),
};

import { lazy } from 'react';
import { allOff } from '../../../../shared/signal';
import { widgetLooks } from '../../../state/changedWidgets';
import { documentState } from '../../../state/document';
import { formFilling } from '../../../state/formFilling';
import { forms, readForms } from '../../../state/forms';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { watch } from '../../../window/slices';

const loadLayer = () => import('./FormLayer');

async function loadFilling(app: AppWindow) {
  const [{ takeAnswer }, { rememberAnswer }] = await Promise.all([
    import('./takeAnswer'),
    import('../../../state/autoFill'),
    loadLayer(),
  ]);
  app.set(formFilling, { take: takeAnswer, remember: rememberAnswer });
}

export const formFillingFeature: Feature = {
  layers: { form: lazy(loadLayer) },
  start: app =>
    allOff(
      watch(
        app,
        documentState,
        ({ sources, arriving }) => (arriving ? null : sources),
        sources => {
          if (!sources) return;
          if (sources.some(({ fieldCount }) => fieldCount)) void loadFilling(app);
          // Also without fields: the forms of the last document go.
          readForms(app).catch(console.error);
        },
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

import { lazy } from 'react';
import { allOff } from '../../../../shared/signal';
import type { LayerProps } from '../../../layers';
import { giveWay } from '../../../pdf/drawing/inTurn';
import { documentState } from '../../../state/document/document';
import { useFormWidgets, widgetLooks } from '../../../state/forms/changedWidgets';
import { answerTyping, formFilling } from '../../../state/forms/formFilling';
import { forms, hasForm, readForms } from '../../../state/forms/forms';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { watch } from '../../../window/slices';
import { keepEarlyInput } from './earlyInput';

const loadLayer = () => import('./FormLayer');
const FormLayer = lazy(loadLayer);

/** Nothing is loaded for a page without fields. */
const FillingLayer = (layer: LayerProps) => useFormWidgets(layer.page) && <FormLayer {...layer} />;

/** After the page's picture, to which both give way. */
const loadFilling = (app: AppWindow) => Promise.all([readForms(app), loadModules(app)]);

/** At the same time as the forms are read: each takes a second and more on a busy computer. */
async function loadModules(app: AppWindow) {
  if (!app.get(documentState).sources.some(hasForm)) return;
  await giveWay();
  const [{ takeAnswer }, { rememberAnswer }] = await Promise.all([
    import('./takeAnswer'),
    import('../../../state/forms/autoFill'),
    loadLayer(),
  ]);
  app.set(formFilling, { take: takeAnswer, remember: rememberAnswer });
}

export const formFillingFeature: Feature = {
  layers: { form: FillingLayer },
  typing: answerTyping,
  start: app =>
    allOff(
      keepEarlyInput(app),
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
          app.set(formFilling, { focused: null, clicked: null, sought: null, typed: null, refused: [], told: null });
        },
      ),
    ),
};

import { lazy } from 'react';
import { allOff } from '../../../../shared/signal';
import type { LayerProps } from '../../../layers';
import { giveWay } from '../../../pdf/drawing/inTurn';
import { documentState } from '../../../state/document/document';
import { widgetLooks } from '../../../state/forms/changedWidgets';
import { answerTyping, formFilling } from '../../../state/forms/formFilling';
import { forms, hasForm, readForms } from '../../../state/forms/forms';
import { useFormWidgets } from '../../../state/forms/formWidgets';
import { toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { derive, during, watch } from '../../../window/slices';
import { keepEarlyInput } from './earlyInput';

const loadLayer = () => import('./FormLayer');
const FormLayer = lazy(loadLayer);

/** Nothing is loaded for a page without fields. While they are edited, none can be filled in. */
function FillingLayer(layer: LayerProps) {
  const isEditing = useSlice(toolSettings, ({ tool }) => tool === 'fieldEdit');
  return useFormWidgets(layer.page) && !isEditing && <FormLayer {...layer} />;
}

/** The document has fields, or is about to get some. */
const needsFields = derive(
  ({ get }) => [get(documentState).sources, get(documentState).pages, get(toolSettings).tool],
  (sources, pages, tool) =>
    sources.some(hasForm) || pages.some(({ fields }) => fields.length) || tool.startsWith('field'),
);

/** At the same time as the forms are read: each takes a second and more on a busy computer. */
async function loadModules(app: AppWindow, signal: AbortSignal) {
  // The page's picture comes first.
  await giveWay();
  const [
    records,
    { takeAnswer },
    { rememberAnswer },
    { keepPlaces },
    { speakSums },
    { keepLetters },
    { followFirstTab },
  ] = await Promise.all([
    import('../../../../core/forms/fields/joinRecords'),
    import('./takeAnswer'),
    import('../../../state/forms/autoFill'),
    import('../../../state/forms/keepPlaces'),
    import('./speakSums'),
    import('./keepLetters'),
    import('./fieldKeys'),
    loadLayer(),
  ]);
  app.set(forms, { records });
  app.set(formFilling, { take: takeAnswer, remember: rememberAnswer });
  if (signal.aborted) return;
  signal.addEventListener('abort', keepPlaces(app));
  speakSums(app, signal);
  keepLetters(signal);
  followFirstTab(app, signal);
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
        // Also done without fields: the forms of the last document go.
        sources => void (sources && readForms(app).catch(console.error)),
      ),
      during(
        app,
        needsFields,
        needed => needed,
        (_, signal) => void loadModules(app, signal).catch(console.error),
      ),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => {
          app.set(forms, { shown: new Map() });
          app.set(widgetLooks, { speaking: new Set(), drawn: new Set(), later: null });
          app.set(formFilling, { focused: null, clicked: null, sought: null, typed: null, refused: [], told: null });
        },
      ),
    ),
};

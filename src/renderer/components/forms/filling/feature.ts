import { lazy } from 'react';
import { allOff } from '../../../../shared/signal';
import { documentState } from '../../../state/document';
import { forms, readForms } from '../../../state/forms';
import type { Feature } from '../../../window/feature';
import { watch } from '../../../window/slices';

const loadLayer = () => import('./FormLayer');

export const formFillingFeature: Feature = {
  layers: { form: lazy(loadLayer) },
  start: app =>
    allOff(
      watch(
        app,
        documentState,
        ({ sources, arriving }) => (arriving ? null : sources),
        sources => {
          if (!sources?.some(({ fieldCount }) => fieldCount)) return;
          void loadLayer();
          readForms(app).catch(console.error);
        },
      ),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => app.set(forms, { shown: new Map() }),
      ),
    ),
};

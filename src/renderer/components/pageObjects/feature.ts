import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { selection } from '../../state/selection';
import { toolSettings } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { ObjectEditHost } from './ObjectEditHost';
import { PropertiesHost } from './properties/PropertiesHost';

/** What reads and writes them is loaded at its first use. */
const edits = () => import('./chosenObjects');

const deselect = (app: AppWindow) => app.get(selection).pageObjects && app.set(selection, { pageObjects: null });

export const pageObjectsFeature: Feature = {
  tools: ['editObject'],
  layers: { objectEdit: ObjectEditHost },
  dialogs: { objectProperties: PropertiesHost },
  clipboards: {
    pageObjects(app, action) {
      if (action === 'paste' || !app.get(selection).pageObjects) return false;
      void edits().then(({ copyChosen }) => copyChosen(app, action === 'cut'));
      return true;
    },
  },
  deletions: {
    pageObjects: {
      description: t('Supprimer les images et dessins sélectionnés.'),
      run: async app => (await edits()).deleteChosen(app),
    },
  },
  start: app =>
    allOff(
      watch(
        app,
        toolSettings,
        ({ tool }) => tool,
        () => deselect(app),
      ),
      // In another file the same names are those of other objects.
      watch(
        app,
        documentState,
        ({ sources }) => sources,
        () => deselect(app),
      ),
    ),
};

import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { selection } from '../../state/selection';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { ObjectEditHost } from './ObjectEditHost';
import { PropertiesHost } from './properties/PropertiesHost';

/** What reads and writes them is loaded at its first use. */
const edits = () => import('./chosenObjects');

export const pageObjectsFeature: Feature = {
  tools: ['editObject'],
  layers: { objectEdit: ObjectEditHost },
  dialogs: { objectProperties: PropertiesHost },
  clipboards: {
    pageObjects(app, action) {
      const { pageObjects } = app.get(selection);
      if (action === 'paste' || !pageObjects) return false;
      return edits().then(({ copyChosen }) => copyChosen(app, pageObjects, action === 'cut'));
    },
  },
  deletions: {
    pageObjects: {
      description: t('Supprimer les images et dessins sélectionnés.'),
      async run(app) {
        const { pageObjects } = app.get(selection);
        if (pageObjects) await (await edits()).deleteChosen(app, pageObjects);
      },
    },
  },
  start: app =>
    // In another file the same names are those of other objects.
    watch(
      app,
      documentState,
      // The same files are told anew when more becomes known of them.
      ({ sources }) => String(sources.map(({ id }) => id)),
      () => app.get(selection).pageObjects && app.set(selection, { pageObjects: null }),
    ),
};

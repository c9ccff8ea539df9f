import { t } from '../../i18n';
import { setStatus } from '../../state/frame/status';
import { searchFor } from '../../state/search/search';
import type { Feature } from '../../window/feature';
import { SearchHighlightLayer } from './SearchHighlightLayer';
import { SearchPanel } from './SearchPanel';

export const searchFeature: Feature = {
  commands: {
    find: app => searchFor(app),
    searchRedact(app) {
      searchFor(app, undefined, true);
      setStatus(
        app,
        t(
          'Rechercher et caviarder : tapez le mot à noircir, ou cochez des modèles (téléphones, e-mails, IBAN, n° de sécurité sociale), puis « Caviarder les occurrences ».',
        ),
      );
    },
  },
  layers: { searchHighlight: SearchHighlightLayer },
  // Not loaded on demand: what is typed right after Ctrl+F would be lost.
  panels: { search: SearchPanel },
};

import { t } from '../../i18n';
import { setStatus } from '../../state/frame/status';
import { searchFor, searchState } from '../../state/search/search';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { stepResult } from './runSearch';
import { SearchHighlightLayer } from './SearchHighlightLayer';
import { SearchPanel } from './SearchPanel';

/** F3 goes on to the next result from anywhere, with Shift to the one before; without results it asks for a text. */
function takeStepKey(app: AppWindow, press: KeyboardEvent) {
  const { key, shiftKey, ctrlKey, altKey, defaultPrevented } = press;
  if (key !== 'F3' || ctrlKey || altKey || defaultPrevented) return;
  press.preventDefault();
  if (app.get(searchState).results.length) stepResult(app, shiftKey ? -1 : 1);
  else app.command('find');
}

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
  start(app) {
    const listening = new AbortController();
    addEventListener('keydown', press => takeStepKey(app, press), { signal: listening.signal });
    return () => listening.abort();
  },
};
